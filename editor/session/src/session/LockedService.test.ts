/*
 * Checks that a failed reconnect alarms the user only when edits are still unsent. The services
 * around the locked one are replaced by small mocks: online, already joined, and with a server
 * that answers 500. The number of unconfirmed edits is all that differs between the cases.
 */
import { toastStore } from "@zorvy/design-system/core";
import { AppLoadingState, appStore } from "@zorvy/editor-shared";
import { assetManager } from "@zorvy/graphics";
import { NetworkError } from "@zorvy/session-client";
import { logger, service } from "@zorvy/signals";
import { expect, it, onTestFinished, vi } from "vitest";
import { editingSession } from "./EditingSession.ts";
import { lockedService } from "./LockedService.ts";
import { networkStatusService } from "./NetworkStatusService.ts";
import { SessionAppStore, sessionAppStore } from "./SessionAppStore.ts";

// Without unsent edits no toast may appear; with one, exactly this title.
it.each([
  [0, []],
  [1, ["Не удаётся сохранить файл"]],
])("a page that doesn't get back into its session with %s unsent edits says %j", async (unconfirmedSize, titles) => {
  onTestFinished(() => service.destroy());
  vi.spyOn(logger, "error").mockReturnValue();
  service.override(appStore, SessionAppStore);
  // Keeps assets out of the count, so that `unconfirmedSize` alone decides.
  service.mock(assetManager, { hasUnsent: false } as object);
  const reconnect = () => Promise.reject(new NetworkError("No", { status: 500 }));
  const joined = { store: { isSessionInitialized: true }, push: { isConnected: true } };
  service.mock(editingSession, { ...joined, sync: { unconfirmedSize }, reconnect } as object);
  service.mock(networkStatusService, { isOnline: true });
  sessionAppStore.appLoadingState = AppLoadingState.Complete;
  await lockedService.attemptToReconnectApp();
  expect(toastStore.toasts.map(({ title }) => title)).toEqual(titles);
});
