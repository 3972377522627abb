// @vitest-environment happy-dom
import { service } from "@zorvy/signals";
import { expect, onTestFinished, test, vi } from "vitest";
import { cellsOnClipboard } from "./CellsOnClipboard.ts";

// The columns are the reported change ids, the HTML on the clipboard and whether the cells remain.
// The first change is taken for the copy itself without reading the clipboard, so the HTML matters
// only from the second one on.
test.each([
  ["stay on the clipboard when the browser reports their own copy", ["1"], "", true],
  [
    "stay on the clipboard when the browser reports two copies in quick succession",
    ["1", "2"],
    "<table data-copy=abc>",
    true,
  ],
  ["aren't on the clipboard any more when something else has been copied", ["1", "2"], "<p>other", false],
])("copied cells %s", async (_, changes, html, isThere) => {
  const clipboard = Object.assign(new EventTarget(), {
    read: async () => [{ types: ["text/html"], getType: async () => new Blob([html]) }],
  });
  // Has to be in place before the store is first used, because its `init` subscribes to the
  // clipboard. Without the granted permission, a second change would discard the cells unread.
  vi.stubGlobal("navigator", { clipboard, permissions: { query: async () => ({ state: "granted" }) } });
  onTestFinished(() => {
    service.destroy();
    vi.unstubAllGlobals();
  });
  cellsOnClipboard.set({ token: "abc", isCut: false });
  for (const changeId of changes) clipboard.dispatchEvent(Object.assign(new Event("clipboardchange"), { changeId }));
  // Checking a second change reads the clipboard asynchronously, so the result is polled.
  if (isThere) await expect.poll(() => cellsOnClipboard.copy?.changeId).toBe(changes.at(-1));
  else await expect.poll(() => cellsOnClipboard.copy).toBe(undefined);
});
