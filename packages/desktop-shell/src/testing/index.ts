/** Exports for tests with real windows. */
export type { MessageBoxOptions } from "../dialogs/dialogs.ts";
export { ensureDisplay } from "../engine/ensureDisplay.ts";
export { findBrowser } from "../engine/findBrowser.ts";
export type { Bounds } from "../window/fitToScreen.ts";
export { browseToCallback } from "./browseToCallback.ts";
export { findWindows } from "./findWindows.ts";
export { findWindowProblem, prepareDesktop, prepareWindows, userEnvironment } from "./prepareWindows.ts";
export { shareRendererProcess } from "./shareRendererProcess.ts";
export { simulateSecondLaunch } from "./simulateSecondLaunch.ts";
export { type ServiceFault, TestAccountService } from "./TestAccountService.ts";
export { TestCounter } from "./TestCounter.ts";
export { temporaryFolder } from "./temporaryFolder.ts";
export { trustTestServers } from "./trustTestServers.ts";
export { waitForKeyboard } from "./waitForKeyboard.ts";
