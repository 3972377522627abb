/** For tests that drive real windows. */
export { findBrowser } from "../engine/findBrowser.ts";
export { prepareDesktop, prepareWindows, userEnvironment, whyNoWindows } from "./prepareWindows.ts";
export { startAgain } from "./startAgain.ts";
export { TestCounter } from "./TestCounter.ts";
export { temporaryFolder } from "./temporaryFolder.ts";
