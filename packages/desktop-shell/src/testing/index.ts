/** Exports for tests with real windows. */
export type { MessageBoxOptions } from "../dialogs/dialogs.ts";
export { ensureDisplay } from "../engine/ensureDisplay.ts";
export { findBrowser } from "../engine/findBrowser.ts";
export type { Bounds } from "../window/fitScreen.ts";
export { browseToCallback } from "./browseToCallback.ts";
export { keepPagesTogether } from "./keepPagesTogether.ts";
export { prepareDesktop, prepareWindows, userEnvironment, whyNoWindows } from "./prepareWindows.ts";
export { startAgain } from "./startAgain.ts";
export { type Fault, TestAccountService } from "./TestAccountService.ts";
export { TestCounter } from "./TestCounter.ts";
export { temporaryFolder } from "./temporaryFolder.ts";
export { trustInWindows } from "./trustInWindows.ts";
export { waitForKeyboard } from "./waitForKeyboard.ts";
