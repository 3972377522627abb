/** What replaces the page where there is none, in tests, benchmarks and scripts; and what tests watch. */

export { LayoutTextMeasurer } from "../text/LayoutTextMeasurer.ts";
export { FileRuler } from "./FileRuler.ts";
export { readFontFile } from "./readFontFile.ts";
export { readPdf, readPdfTexts } from "./readPdf.ts";
