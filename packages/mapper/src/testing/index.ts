/** Helpers that replace the renderer in tests, benchmarks and scripts. */

export { floatingPicture, toEmus } from "./floatXml.ts";
export { layOut, paragraph, run, section, toTwips } from "./layOut.ts";
