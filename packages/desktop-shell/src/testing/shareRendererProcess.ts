import { findBrowser } from "../engine/findBrowser.ts";
import { addBrowserFlags } from "./addBrowserFlags.ts";

let isDone = false;

/**
 * Makes the windows of applications that are started from now on share one renderer process. Otherwise, each window
 * would start a process and compile the same scripts again, which takes longer than most tests. Not for tests that end
 * such a process.
 */
export function shareRendererProcess(): void {
  if (isDone || !findBrowser()) return;
  addBrowserFlags(["--process-per-site"]);
  isDone = true;
}
