/** What replaces the page where there is none: in tests, benchmarks and scripts. */

export { emus, floatingPicture } from "./floatXml.ts";
export { layOut, paragraph, run, section, twips } from "./layOut.ts";
