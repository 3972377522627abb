import { execFile } from "node:child_process";
import { promisify } from "node:util";
import { expect } from "vitest";
import type { Window } from "../window/Window.ts";

/** No page does anything with this key. */
const KEY = "Pause";

/**
 * Waits until a window hears real keys. Earlier ones are lost, or go to a window that is just closing, although both
 * the page and the display may already say that this one has the focus.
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
