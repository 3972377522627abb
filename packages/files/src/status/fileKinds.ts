import { basename } from "node:path";
import { DocumentKind } from "@zorvy/constants";
import { splitExtension } from "@zorvy/utils";

const kinds: Readonly<Record<string, DocumentKind>> = {
  docx: DocumentKind.DOC,
  doc: DocumentKind.DOC,
  xlsx: DocumentKind.XLS,
  xls: DocumentKind.XLS,
};

/** What an extension without its dot says about a file; nothing where it isn't a document's. */
export function getFileKind(extension: string): DocumentKind | undefined {
  return kinds[extension.toLowerCase()];
}

/** A path's name with its extension, the extension without its dot, and the kind that it stands for. */
export function pathInfo(path: string): { name: string; ext: string; kind: DocumentKind | undefined } {
  const name = basename(path);
  const ext = splitExtension(name).ext.slice(1);
  return { name, ext, kind: getFileKind(ext) };
}
