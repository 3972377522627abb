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

/** Returns the document kind for an extension without its dot, or `undefined` for other files. */
export function getFileKind(extension: string): DocumentKind | undefined {
  return kinds[extension.toLowerCase()];
}

/** Returns the media type for an extension, or the default one for the document kind. */
export function getMimeType(extension: string, kind: DocumentKind): string {
  const usual = kind === DocumentKind.DOC ? "docx" : "xlsx";
  return oldTypes[extension] ?? documentTypes[extension] ?? documentTypes[usual]!;
}

/** Returns a path's file name with its extension, the extension without its dot, and the document kind. */
export function pathInfo(path: string): { name: string; ext: string; kind: DocumentKind | undefined } {
  const name = basename(path);
  const ext = splitExtension(name).ext.slice(1);
  return { name, ext, kind: getFileKind(ext) };
}
