/** Replacements for the renderer's services in tests, benchmarks and scripts. */

export { LayoutTextMeasurer } from "../text/LayoutTextMeasurer.ts";
export { FileRuler } from "./FileRuler.ts";
export { readFontFile } from "./readFontFile.ts";
export { readPdf, readPdfTexts } from "./readPdf.ts";
