// @vitest-environment happy-dom
import { bindTable, type FeatureFlags, featureFlagsChannels } from "@zorvy/desktop-ipc";
import { logger } from "@zorvy/signals";
import { err, ok } from "@zorvy/utils";
import { expect, onTestFinished, test, vi } from "vitest";
import { DesktopFeatureFlagsStore } from "./DesktopFeatureFlagsStore.ts";

// Plays the main process through a fake adapter: a start snapshot, pushed snapshots and a refused
// change. The flags must follow the newest valid revision only.
test("an editor uses the feature flags of the main process, and reports invalid ones", async () => {
  onTestFinished(() => {
    vi.restoreAllMocks();
    vi.unstubAllGlobals();
  });
  const log = vi.spyOn(logger, "error").mockImplementation(() => {});
  // " A " is trimmed to "A", and "B C" is dropped because a flag can't contain a blank.
  vi.stubGlobal("rendererStateBootstrap", { "feature-flags": { flags: [" A ", "B C"], revision: 1 } });
  let push!: (snapshot: unknown) => unknown;
  const ask = vi.fn();
  // `handle` keeps the store's handler, so that the test can push snapshots itself.
  const adapter: any = { ask, handle: (_: string, handler: typeof push) => (push = handler) };
  ask.mockResolvedValueOnce(ok<FeatureFlags>({ flags: ["A"], revision: 1 }));
  const store = new DesktopFeatureFlagsStore(bindTable(featureFlagsChannels(), adapter));
  store.runInit();
  expect([...store.flagSet]).toEqual(["A"]);

  // Revision 3 wins. The next snapshot has no revision, counts as 0 and is ignored, yet is still
  // answered with ok. The answer to the connection, with revision 1, arrives later and is ignored
  // as well.
  expect(push({ flags: ["D"], revision: 3 })).toEqual(ok());
  expect(push({ flags: ["old"] })).toEqual(ok());
  expect(push({ flags: [1], revision: 4 })).toEqual(err("invalid-snapshot"));
  expect([...store.flagSet]).toEqual(["D"]);

  ask.mockResolvedValueOnce(err("unavailable"));
  store.toggleFlag("D");
  expect(ask).toHaveBeenLastCalledWith("feature-flags:change", { flag: "D", enabled: false });
  // The refusal arrives asynchronously, hence the polling.
  await expect
    .poll(() => log.mock.calls.map(([text, , options]) => [text, options?.additional]))
    .toEqual([
      ["Feature-flags IPC failed", { operation: "snapshot" }],
      ["Feature-flags IPC failed", { operation: "change" }],
    ]);
  // "D" stays on, since a toggle changes nothing until it is confirmed.
  expect([...store.flagSet]).toEqual(["D"]);
});
