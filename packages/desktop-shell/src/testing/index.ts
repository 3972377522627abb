/** For tests that drive real windows. */
export { prepareDesktop, prepareWindows, whyNoWindows } from "./prepareWindows.ts";
