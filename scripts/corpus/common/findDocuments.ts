import { readdirSync } from "node:fs";

/** Returns the names of a folder's documents: all, or those that contain one of the wanted words. */
export function findDocuments(folder: string, wanted: readonly string[], kinds = /\.docx$/i): string[] {
  return readdirSync(folder).filter(
    (name) => kinds.test(name) && (!wanted.length || wanted.some((word) => name.includes(word))),
  );
}
