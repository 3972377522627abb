/** Helpers for the tests of other packages. */

export { readPaintedText } from "./readPaintedText.ts";
