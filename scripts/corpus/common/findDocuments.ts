import { readdirSync } from "node:fs";

/** The names of a folder's text documents: all, or those that contain one of the wanted words. */
export function findDocuments(folder: string, wanted: readonly string[]): string[] {
  return readdirSync(folder).filter(
    (name) => /\.docx$/i.test(name) && (!wanted.length || wanted.some((word) => name.includes(word))),
  );
}
