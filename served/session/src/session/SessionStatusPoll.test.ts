/*
 * Runs the real poll on fake time against a mocked session whose push channel stays connected, and
 * counts the calls of `catchUp`. Setting `lastFailure` is the only change between the two counts.
 */
import { appStore } from "@zorvy/editor-shared";
import { service } from "@zorvy/signals";
import { afterEach, expect, it, vi } from "vitest";
import { editingSession } from "./EditingSession.ts";
import { SessionAppStore, sessionAppStore } from "./SessionAppStore.ts";
import { sessionStatusPoll } from "./SessionStatusPoll.ts";

const MINUTE = 60_000;

afterEach(() => {
  service.destroy();
  vi.useRealTimers();
});

it("after a failure, missed edits are polled for even if the push channel is connected", async () => {
  vi.useFakeTimers();
  service.override(appStore, SessionAppStore);
  const sync = { lastFailure: undefined as Error | undefined, catchUp: vi.fn() };
  const session = {
    pollStatusSync: async () => ({ info: { timeline: 1 } }),
    pollPermissionsSync: async () => ({}),
  };
  service.mock(editingSession, {
    ...{ sync, store: { sessionId: "session" }, push: { isConnected: true }, client: { session } },
    setPermissions() {},
  } as object);
  // Set before the poll is instantiated, whose immediate reaction then starts it.
  sessionAppStore.lifecyclePhase = "sync";
  service.instantiate(sessionStatusPoll);
  // The extra half minute keeps both checks, at 2.5 and 4.5 minutes, away from whole minutes.
  await vi.advanceTimersByTimeAsync(2.5 * MINUTE);
  expect(sync.catchUp).toHaveBeenCalledTimes(1);
  sync.lastFailure = new Error("No answer");
  await vi.advanceTimersByTimeAsync(2 * MINUTE);
  // Two more calls in two minutes, although `isConnected` is still `true`.
  expect(sync.catchUp).toHaveBeenCalledTimes(3);
});
