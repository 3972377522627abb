import { findBrowser } from "../engine/findBrowser.ts";
import { wrapBrowser } from "./wrapBrowser.ts";

let isDone = false;

/**
 * Lets all windows of an application that starts from now on share one process for their pages. Each would otherwise
 * start a process and compile the same scripts anew, which takes longer than most tests. Not for tests in which such a
 * process is lost.
 */
export function keepPagesTogether(): void {
  if (isDone || !findBrowser()) return;
  wrapBrowser(["--process-per-site"]);
  isDone = true;
}
