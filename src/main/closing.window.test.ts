/*
 * Checks that saving waits for a paste that is still reading the clipboard, and that closing
 * during such a paste warns instead of losing it. The clipboard's read is slowed down so that the
 * next key or the closing comes first; the same steps run once for a document and once for a
 * workbook.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { findWindowProblem, waitForKeyboard } from "@zorvy/desktop-shell/testing";
import { strFromU8, unzipSync } from "fflate";
import { assert, describe, expect, test } from "vitest";
import { DrivenApplication } from "./testing/index.ts";

/** Reading the clipboard takes a while, as with a long text. */
const SLOW_CLIPBOARD = `(async () => {
  await navigator.clipboard.writeText("pasted");
  const { clipboard } = navigator;
  const read = clipboard.read.bind(clipboard);
  clipboard.read = async (options) => {
    await new Promise((resolve) => setTimeout(resolve, 500));
    return read(options);
  };
})()`;

describe.skipIf(findWindowProblem())("a window with an unfinished change", () => {
  test.each([
    ["DOC", "docx"],
    ["XLS", "xlsx"],
  ] as const)("saves the change, and asks about it before closing (%s)", async (kind, extension) => {
    const application = await DrivenApplication.start();
    const window = await application.create(kind);
    const path = join(application.folder, `slow.${extension}`);
    assert((await application.saveAs(window, path)).ok);
    // Counts the word in all unpacked parts of the file, whichever part holds the text: two pieces
    // around one "pasted" give 1.
    const pastedTexts = () => {
      const parts = Object.values(unzipSync(readFileSync(path))).map((part) => strFromU8(part));
      return parts.join().split("pasted").length - 1;
    };
    expect(pastedTexts()).toBe(0);
    // Only the renderer with the focus may read the clipboard.
    await waitForKeyboard(window.window);
    await window.evaluate(SLOW_CLIPBOARD);
    await window.press("Mod+KeyV", "Mod+KeyS");
    await expect.poll(pastedTexts).toBe(1);
    await expect.poll(() => window.window.title()).toBe("slow");
    await window.press("Mod+KeyV");
    window.window.close();
    // `splice(0)` empties the list at each poll, so the matching message must come alone.
    await expect.poll(() => application.errors.splice(0)).toEqual([expect.stringContaining("потеряются")]);
    expect(window.window.isDestroyed()).toBe(false);
    await window.close();
  });
});
