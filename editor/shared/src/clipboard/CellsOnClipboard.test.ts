// @vitest-environment happy-dom
import { service } from "@zorvy/signals";
import { expect, onTestFinished, test, vi } from "vitest";
import { cellsOnClipboard } from "./CellsOnClipboard.ts";

test.each([
  ["stay when the browser tells of their own copy", ["1"], "", true],
  ["stay when it tells of two copies right after each other", ["1", "2"], "<table data-copy=abc>", true],
  ["are gone when something else has been copied", ["1", "2"], "<p>other", false],
])("cells %s", async (_, changes, html, isThere) => {
  const clipboard = Object.assign(new EventTarget(), {
    read: async () => [{ types: ["text/html"], getType: async () => new Blob([html]) }],
  });
  vi.stubGlobal("navigator", { clipboard, permissions: { query: async () => ({ state: "granted" }) } });
  onTestFinished(() => {
    service.destroy();
    vi.unstubAllGlobals();
  });
  cellsOnClipboard.set({ token: "abc", isCut: false });
  for (const changeId of changes) clipboard.dispatchEvent(Object.assign(new Event("clipboardchange"), { changeId }));
  if (isThere) await expect.poll(() => cellsOnClipboard.copy?.changeId).toBe(changes.at(-1));
  else await expect.poll(() => cellsOnClipboard.copy).toBe(undefined);
});
