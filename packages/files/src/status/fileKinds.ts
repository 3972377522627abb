import { basename } from "node:path";
import { DocumentKind, documentTypes } from "@zorvy/constants";
import { splitExtension } from "@zorvy/utils";

const kinds: Readonly<Record<string, DocumentKind>> = {
  docx: DocumentKind.DOC,
  doc: DocumentKind.DOC,
  xlsx: DocumentKind.XLS,
  xls: DocumentKind.XLS,
};

const oldTypes: Readonly<Record<string, string>> = {
  doc: "application/msword",
  xls: "application/vnd.ms-excel",
};

/** What an extension without its dot says about a file; nothing where it isn't a document's. */
export function getFileKind(extension: string): DocumentKind | undefined {
  return kinds[extension.toLowerCase()];
}

/** The media type of an extension, or else of what its document usually has. */
export function getMimeType(extension: string, kind: DocumentKind): string {
  const usual = kind === DocumentKind.DOC ? "docx" : "xlsx";
  return oldTypes[extension] ?? documentTypes[extension] ?? documentTypes[usual]!;
}

/** A path's name with its extension, the extension without its dot, and the kind that it stands for. */
export function pathInfo(path: string): { name: string; ext: string; kind: DocumentKind | undefined } {
  const name = basename(path);
  const ext = splitExtension(name).ext.slice(1);
  return { name, ext, kind: getFileKind(ext) };
}
