import { readFile } from "node:fs/promises";
import type { FontFile } from "../fonts/faces/fontFiles.ts";

/** Reads a shipped font without a renderer: `new PdfFile({ readFont: readFontFile })`. */
export function readFontFile({ path }: FontFile): Promise<Uint8Array> {
  return readFile(path);
}
