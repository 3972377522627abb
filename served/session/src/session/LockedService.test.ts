/*
 * Tests how `LockedService` reacts to failed requests, with the session and network status
 * replaced by mocks. The first test calls a reconnect directly and looks at the toasts; the second
 * lets the service's own timer send a ping and counts which recovery step follows.
 */
import { toastStore } from "@zorvy/design-system/core";
import { AppLoadingState, appStore } from "@zorvy/editor-shared";
import { assetManager } from "@zorvy/graphics";
import { NetworkError, PersistentNetworkError, pollingIntervals, TransientNetworkError } from "@zorvy/session-client";
import { logger, service } from "@zorvy/signals";
import { expect, it, onTestFinished, vi } from "vitest";
import { editingSession } from "./EditingSession.ts";
import { lockedService } from "./LockedService.ts";
import { networkStatusService } from "./NetworkStatusService.ts";
import { SessionAppStore, sessionAppStore } from "./SessionAppStore.ts";

it.each([
  [0, []],
  [1, ["Не удаётся сохранить файл"]],
])("with %s unsent edits, a failed reconnect shows the notices %j", async (unconfirmedSize, titles) => {
  onTestFinished(() => service.destroy());
  vi.spyOn(logger, "error").mockReturnValue();
  service.override(appStore, SessionAppStore);
  // Nothing is unsent among the assets, so `unconfirmedSize` alone decides whether the warning
  // appears.
  service.mock(assetManager, { hasUnsent: false } as object);
  // A plain `NetworkError` isn't a `PersistentNetworkError`, and this one names no other editor,
  // so neither deadlock applies and the code gets as far as the check for unsent edits.
  const reconnect = () => Promise.reject(new NetworkError("No", { status: 500 }));
  const joined = { store: { isSessionInitialized: true }, push: { isConnected: true } };
  service.mock(editingSession, { ...joined, sync: { unconfirmedSize }, reconnect } as object);
  service.mock(networkStatusService, { isOnline: true });
  sessionAppStore.appLoadingState = AppLoadingState.Complete;
  await lockedService.attemptToReconnectApp();
  expect(toastStore.toasts.map(({ title }) => title)).toEqual(titles);
});

// The counts are calls of `reconnect` and `checkNetwork`. 404 and 503 are both answers, so each
// gives [1, 0]; the error without a status counts as no answer and gives [0, 1].
it.each([
  ["a persistent error", new PersistentNetworkError("Gone", { status: 404 }), [1, 0]],
  ["a temporary error", new TransientNetworkError("Busy", { status: 503 }), [1, 0]],
  ["no response", new PersistentNetworkError("Lost"), [0, 1]],
])(
  "a ping that fails with %s causes a reconnect if the server responded, and otherwise a check of the network",
  async (_, error, counts) => {
    vi.useFakeTimers({ now: 1e9 });
    onTestFinished(() => {
      service.destroy();
      vi.useRealTimers();
    });
    service.override(appStore, SessionAppStore);
    const [reconnect, checkNetwork] = [vi.fn(async () => {}), vi.fn(async () => {})];
    const client = { session: { ping: () => Promise.reject(error) } };
    service.mock(editingSession, {
      store: { isSessionInitialized: true },
      push: { isConnected: true, connect() {} },
      requestPath: "",
      client,
      reconnect,
    } as object);
    service.mock(networkStatusService, { isOnline: true, checkNetwork });
    service.instantiate(lockedService);
    // The session is initialized, so `init` schedules a ping after `pingPolling`; advancing by
    // exactly that delay runs it once.
    await vi.advanceTimersByTimeAsync(pollingIntervals.pingPolling);
    expect([reconnect.mock.calls.length, checkNetwork.mock.calls.length]).toEqual(counts);
  },
);
