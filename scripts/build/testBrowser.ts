import { findBrowser } from "../../packages/desktop-shell/src/engine/findBrowser.ts";
import { wrapBrowser } from "../../packages/desktop-shell/src/testing/wrapBrowser.ts";

/**
 * Keeps the browsers of all tests from compiling scripts for speed. They run for seconds, and that would take a quarter of the
 * processor time of their pages and save less.
 */
export default function spareCompilers(): void {
  // On Windows a wrapper is no program.
  if (process.platform !== "win32" && findBrowser()) {
    wrapBrowser([], { "--js-flags": " --max-opt=1 --no-wasm-tier-up" });
  }
}
