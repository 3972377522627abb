import { basename } from "node:path";
import { DocumentKind } from "@zorvy/constants";
import { splitExtension } from "@zorvy/utils";

const DOCX_TYPE = "application/vnd.openxmlformats-officedocument.wordprocessingml.document";
const XLSX_TYPE = "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet";

const extensions: Readonly<Record<string, { kind: DocumentKind; mimeType: string }>> = {
  docx: { kind: DocumentKind.DOC, mimeType: DOCX_TYPE },
  doc: { kind: DocumentKind.DOC, mimeType: "application/msword" },
  xlsx: { kind: DocumentKind.XLS, mimeType: XLSX_TYPE },
  xls: { kind: DocumentKind.XLS, mimeType: "application/vnd.ms-excel" },
};

/** What an extension without its dot says about a file; nothing where it isn't a document's. */
export function getFileKind(extension: string): DocumentKind | undefined {
  return extensions[extension.toLowerCase()]?.kind;
}

/** The media type for an extension, or the usual one of the kind. */
export function getMimeType(extension: string, kind: DocumentKind): string {
  return extensions[extension.toLowerCase()]?.mimeType ?? (kind === DocumentKind.DOC ? DOCX_TYPE : XLSX_TYPE);
}

/** A path's name with its extension, the extension without its dot, and the kind that it stands for. */
export function pathInfo(path: string): { name: string; ext: string; kind: DocumentKind | undefined } {
  const name = basename(path);
  const ext = splitExtension(name).ext.slice(1);
  return { name, ext, kind: getFileKind(ext) };
}
