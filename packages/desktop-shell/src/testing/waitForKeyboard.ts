import { execFile } from "node:child_process";
import { promisify } from "node:util";
import { expect } from "vitest";
import type { Window } from "../window/Window.ts";

/** A key that no page handles. */
const KEY = "Pause";

/**
 * Waits until a window receives real keys. Earlier ones are lost or go to a closing window, even if the page and the
 * display already report that this window has the focus.
 */
export async function waitForKeyboard({ page }: Window): Promise<void> {
  await page.mainFrame.evaluate(`addEventListener("keydown", (event) => {
    if (event.key !== "${KEY}") return;
    event.stopImmediatePropagation();
    globalThis.hearsKeys = true;
  }, true); 0`);
  const tryKey = async () => {
    await promisify(execFile)("xdotool", ["key", KEY]);
    return page.mainFrame.evaluate("!!globalThis.hearsKeys");
  };
  await expect.poll(tryKey).toBe(true);
}
