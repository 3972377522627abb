/** Helpers for the tests of other packages. */

export { readShownText } from "./readShownText.ts";
