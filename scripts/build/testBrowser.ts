import type { TestProject } from "vitest/node";
import { findBrowser } from "../../packages/desktop-shell/src/engine/findBrowser.ts";
import { addBrowserFlags } from "../../packages/desktop-shell/src/testing/addBrowserFlags.ts";

/**
 * Disables the optimising compilers in the browsers of all tests. Their pages run for only seconds, so optimising would
 * take a quarter of the processor time and save less.
 */
export default function disableOptimizingCompilers(project: TestProject): void {
  // Each project calls this, but once is enough. On Windows, the browser can't be wrapped in a script.
  if (project.isRootProject() && process.platform !== "win32" && findBrowser()) {
    addBrowserFlags([], { "--js-flags": "--max-opt=1 --no-wasm-tier-up " });
  }
}
