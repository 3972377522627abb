/** For tests that drive real windows. */
export { prepareWindows, whyNoWindows } from "./prepareWindows.ts";
