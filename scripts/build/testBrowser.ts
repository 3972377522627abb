import type { TestProject } from "vitest/node";
import { findBrowser } from "../../packages/desktop-shell/src/engine/findBrowser.ts";
import { wrapBrowser } from "../../packages/desktop-shell/src/testing/wrapBrowser.ts";

/**
 * Keeps the browsers of all tests from compiling scripts for speed. They run for seconds, and that would take a quarter
 * of the processor time of their pages and save less.
 */
export default function spareCompilers(project: TestProject): void {
  // Each project runs this for all of them. On Windows a wrapper is no program.
  if (project.isRootProject() && process.platform !== "win32" && findBrowser()) {
    wrapBrowser([], { "--js-flags": "--max-opt=1 --no-wasm-tier-up " });
  }
}
