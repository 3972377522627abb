import { expect } from "vitest";
import type { Window } from "../window/Window.ts";

/**
 * Waits until a window has the keyboard. Real keys that come before are lost, or go to a window that is just closing:
 * the display names the one in front earlier than it hands over the keys.
 */
export async function waitForKeyboard({ page }: Window): Promise<void> {
  await expect.poll(() => page.mainFrame.evaluate("document.hasFocus()")).toBe(true);
}
