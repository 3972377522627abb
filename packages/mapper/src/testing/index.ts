/** Helpers that replace the renderer in tests, benchmarks and scripts. */

export { emus, floatingPicture } from "./floatXml.ts";
export { layOut, paragraph, run, section, twips } from "./layOut.ts";
