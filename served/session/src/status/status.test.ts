/*
 * Tests the choice of the saving status, its smoothing in the header and the log of stuck edits,
 * all on fake time. Tests set `sync.unconfirmedSize` to stand for unsent edits; as `sync` is
 * observable, this alone sets off the reactions of both services. What the reporter logs is
 * collected in `lines`.
 */
import { AppLoadingState, appStore } from "@zorvy/editor-shared";
import { assetManager } from "@zorvy/graphics";
import { logger, observable, service } from "@zorvy/signals";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { editingSession } from "../session/EditingSession.ts";
import { networkStatusService } from "../session/NetworkStatusService.ts";
import { SessionAppStore, sessionAppStore } from "../session/SessionAppStore.ts";
import { syncIndicator } from "./SyncIndicator.ts";
import { chooseSyncStatus } from "./SyncStatus.ts";
import { syncStuckReporter } from "./SyncStuckReporter.ts";

const MINUTE = 60_000;
let sync: { unconfirmedSize: number };
let lines: unknown[];

beforeEach(() => {
  vi.useFakeTimers();
  service.override(appStore, SessionAppStore);
  sync = observable({ unconfirmedSize: 0 });
  service.mock(editingSession, { sync, push: { isConnected: true } } as object);
  service.mock(networkStatusService, { isOnline: true });
  service.mock(assetManager, { hasUnsent: false } as object);
  // With these two values and nothing unsent, the status starts at "success", so a test changes
  // just what it is about.
  sessionAppStore.lifecyclePhase = "online";
  sessionAppStore.appLoadingState = AppLoadingState.Complete;
  lines = [];
  for (const level of ["info", "warn"] as const) {
    vi.spyOn(logger, level).mockImplementation((message, _, options) => {
      // Warnings carry minutes and the recovery carries seconds, so one number per line is enough.
      const { stuckMinutes, stuckSeconds } = options!.additional as Record<string, number>;
      lines.push([message, stuckMinutes ?? stuckSeconds]);
    });
  }
  // Comes last, because `init` reads the mocked stores at once and may start timers, which must be
  // fake ones.
  service.instantiate(syncStuckReporter, syncIndicator);
});
afterEach(() => {
  service.destroy();
  // Destroying the services must stop their timers. This has to be checked before the real timers
  // return.
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
  vi.restoreAllMocks();
});

// Most rows set two competing flags, and the more serious one must win.
it.each([
  [{ isCriticalDeadlock: true, isOffline: true }, "error"],
  [{ isOffline: true, isDocumentLoaded: false }, "offline"],
  [{ isDocumentLoaded: false, isSyncing: true }, "loading"],
  [{ isSyncing: true, isSuccessAfterOffline: true }, "saving"],
  [{ isSuccessAfterOffline: true }, "successAfterOffline"],
  [{}, "success"],
])("for the flags %j, the status is %s", (flags, status) => {
  const usual = { isCriticalDeadlock: false, isOffline: false, isDocumentLoaded: true, isSyncing: false };
  expect(chooseSyncStatus({ ...usual, ...flags })).toBe(status);
});

it("unsent edits are logged at increasing intervals, and their recovery once", () => {
  sync.unconfirmedSize = 1;
  vi.advanceTimersByTime(25 * MINUTE);
  sync.unconfirmedSize = 0;
  // After 10 the interval is 10 minutes, so the next report after 20 would come at 30, later than
  // the 25 minutes that pass. These are 1500 seconds.
  expect(lines).toEqual([...[1, 2, 5, 10, 20].map((minute) => ["Sync is stuck", minute]), ["Sync recovered", 1500]]);
});

// 50 seconds is below the minimum of one minute. After 90 seconds the length would suffice, but
// the status is then "offline", not "success".
it.each([
  ["after 50 seconds", 50_000, () => (sync.unconfirmedSize = 0)],
  ["because the network is lost", 90_000, () => sessionAppStore.enterOffline()],
])("no recovery is logged if the problem ends %s", (_, duration, end) => {
  sync.unconfirmedSize = 1;
  vi.advanceTimersByTime(duration);
  lines = [];
  end();
  // Long enough for further reports to appear if the timer were still running.
  vi.advanceTimersByTime(30 * MINUTE);
  expect(lines).toEqual([]);
});

it('the header shows "saving" immediately after an edit, and "saved" only after a pause', () => {
  const shown = () => syncIndicator.status;
  // The gaps of 100 ms are shorter than the pause of 700 ms, and each new edit cancels the pause
  // that is running.
  for (let key = 0; key < 5; key++) {
    sync.unconfirmedSize = 1;
    expect(shown()).toBe("saving");
    vi.advanceTimersByTime(100);
    sync.unconfirmedSize = 0;
    vi.advanceTimersByTime(100);
    expect(shown()).toBe("saving");
  }
  vi.advanceTimersByTime(1000);
  expect(shown()).toBe("success");
  sessionAppStore.enterOffline();
  sync.unconfirmedSize = 1;
  expect(shown()).toBe("offline");
  sessionAppStore.finishOffline();
  expect(shown()).toBe("saving");
  sync.unconfirmedSize = 0;
  // The pause ends after 700 ms, and the message about the time offline then stays for 5000 ms. It
  // is therefore visible at 1000 ms and gone at 6000 ms.
  vi.advanceTimersByTime(1000);
  expect(shown()).toBe("successAfterOffline");
  vi.advanceTimersByTime(5000);
  expect(shown()).toBe("success");
});
