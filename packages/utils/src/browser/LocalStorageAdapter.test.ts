// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { localStorageAdapter } from "./LocalStorageAdapter.ts";

test("renderers share stored strings, and setting an item returns false if the storage is full or missing", () => {
  // The checks of length and index below need a storage without other items.
  localStorage.clear();
  const heard: (string | null)[] = [];
  const stop = localStorageAdapter.subscribe((key) => heard.push(key));
  expect(localStorageAdapter.setItem("a", "1")).toBe(true);
  localStorageAdapter.updateItem("a", (text) => `${text}2`);
  expect([localStorageAdapter.length, localStorageAdapter.key(0), localStorageAdapter.getItem("a")]).toEqual([
    1,
    "a",
    "12",
  ]);
  localStorageAdapter.updateItem("a", () => null);
  expect([localStorageAdapter.length, localStorageAdapter.key(0), localStorageAdapter.getItem("a")]).toEqual([
    0,
    null,
    null,
  ]);

  // Browsers send this event only to other documents, so the test plays the other renderer by
  // dispatching it.
  dispatchEvent(new StorageEvent("storage", { key: "b" }));
  stop();
  dispatchEvent(new StorageEvent("storage", { key: "c" }));
  // The changes to "a" came from this renderer and "c" followed `stop`, so neither is heard.
  expect(heard).toEqual(["b"]);

  const refuse = () => {
    throw new DOMException("", "QuotaExceededError");
  };
  // No `getItem` is needed here, as a throwing `setItem` returns false before the value is read
  // back.
  vi.stubGlobal("localStorage", { setItem: refuse });
  expect(localStorageAdapter.setItem("a", "1")).toBe(false);
  vi.unstubAllGlobals();
});
