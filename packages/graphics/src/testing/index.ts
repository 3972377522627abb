/** What replaces the page where there is none: in tests, benchmarks and scripts. */

export { FileRuler } from "./FileRuler.ts";
export { readFontFile } from "./readFontFile.ts";
