import { readFile } from "node:fs/promises";
import type { FontFile } from "../fonts/faces/fontFiles.ts";

/** Reads a font that ships where there is no page to fetch it: `new PdfFile({ readFont: readFontFile })`. */
export function readFontFile({ path }: FontFile): Promise<Uint8Array> {
  return readFile(path);
}
