// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { pageStorage } from "./LocalStorageAdapter.ts";

test("renderers share stored strings, and setting an item returns false if the storage is full or missing", () => {
  localStorage.clear();
  const heard: (string | null)[] = [];
  const stop = pageStorage.subscribe((key) => heard.push(key));
  expect(pageStorage.setItem("a", "1")).toBe(true);
  pageStorage.updateItem("a", (text) => `${text}2`);
  expect([pageStorage.length, pageStorage.key(0), pageStorage.getItem("a")]).toEqual([1, "a", "12"]);
  pageStorage.updateItem("a", () => null);
  expect([pageStorage.length, pageStorage.key(0), pageStorage.getItem("a")]).toEqual([0, null, null]);

  dispatchEvent(new StorageEvent("storage", { key: "b" }));
  stop();
  dispatchEvent(new StorageEvent("storage", { key: "c" }));
  expect(heard).toEqual(["b"]);

  const refuse = () => {
    throw new DOMException("", "QuotaExceededError");
  };
  vi.stubGlobal("localStorage", { setItem: refuse });
  expect(pageStorage.setItem("a", "1")).toBe(false);
  vi.unstubAllGlobals();
});
