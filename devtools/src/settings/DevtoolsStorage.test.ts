/*
 * Checks that the storage ignores a write, and that a subscriber hears of changes under the fixed
 * key only until it unsubscribes.
 */
import { expect, test, vi } from "vitest";
import { DevtoolsStorage } from "./DevtoolsStorage.ts";

test("it is always empty, and notifies of changed settings", () => {
  const storage = new DevtoolsStorage();
  const listener = vi.fn();
  const stop = storage.subscribe(listener);
  storage.setItem();
  expect([storage.length, storage.getItem(), storage.key()]).toEqual([0, null, null]);
  storage.notify();
  stop();
  storage.notify();
  expect(listener.mock.calls).toEqual([["zrv-devtools"]]);
});
