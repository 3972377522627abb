// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { afterEach, expect, test, vi } from "vitest";
import { SnapshotStorage } from "./SnapshotStorage.ts";

const KEY = "zrv-document-snapshot";
const OLD_KEY = "zrv-snapshot";
const main = { "word/document.xml": { t_: "w:document" } };
const storage = new SnapshotStorage(KEY, OLD_KEY);

// Both tests share one storage. The second needs it empty, since `getItem` turns to the old key
// only if nothing is stored under the new one.
afterEach(() => storage.removeItem());

test.each([
  ["a snapshot", { "main.json": main, "namespaces.json": {} }, { "main.json": main, "namespaces.json": {} }],
  ["its main file", main, { "main.json": main }],
  ["the JSON string of either", JSON.stringify(main), { "main.json": main }],
])("the snapshot storage accepts %s", async (_, given, kept) => {
  await storage.setItem(given);
  expect(await storage.getItem()).toEqual(kept);
  // A storage with another key uses the same store but must not see this snapshot.
  expect(await new SnapshotStorage("zrv-spreadsheet-snapshot").getItem()).toBeNull();
});

test("the snapshot of an earlier version is moved to the new storage, unless it is damaged", async () => {
  const complain = vi.spyOn(console, "error").mockReturnValue();
  // This is incomplete JSON, so `JSON.parse` in `readSnapshot` throws before anything is stored or
  // removed. That is why `getItem` gives null and the old text stays.
  localStorage.setItem(OLD_KEY, "{");
  expect([await storage.getItem(), localStorage.getItem(OLD_KEY)]).toEqual([null, "{"]);
  expect(complain).toHaveBeenCalledWith("Error setting item in IndexedDB:", expect.any(SyntaxError));
  localStorage.setItem(OLD_KEY, JSON.stringify(main));
  expect([await storage.getItem(), localStorage.getItem(OLD_KEY)]).toEqual([{ "main.json": main }, null]);
});
