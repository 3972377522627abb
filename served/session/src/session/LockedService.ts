import { toastStore } from "@zorvy/design-system/core";
import {
  DeadlockReason,
  lazyComponent,
  openDialog,
  sessionMessages,
  showSaveChangesWarning,
} from "@zorvy/editor-shared";
import { type NetworkError, PersistentNetworkError, pollingIntervals, RequestErrorCode } from "@zorvy/session-client";
import { Initable, logger, reaction, service } from "@zorvy/signals";
import { startTimer } from "@zorvy/utils";
import { editingSession } from "./EditingSession.ts";
import { hasUnsentChanges } from "./hasUnsentChanges.ts";
import { networkStatusService } from "./NetworkStatusService.ts";
import { sessionAppStore } from "./SessionAppStore.ts";

const { t } = sessionMessages;
const NOTICE_TIMEOUT = 10_000;
const OFFLINE_NOTICE = "offline-warning-toast";
const ONLINE_NOTICE = "offline-success-toast";

const EditorSwitchedDialog = lazyComponent(() => import("./EditorSwitchedDialog.tsx"), "EditorSwitchedDialog");

/**
 * Blocks the exchange of edits while the web page has no network or the session has ended, and permanently when the
 * document can't be kept in sync with the other users. It also notifies the user.
 */
export class LockedService extends Initable {
  #offlineSince = 0;
  #isJoining = false;
  #joinedAt = Number.NEGATIVE_INFINITY;
  #stopTimer: (() => void) | undefined;

  override init(): void {
    super.init();
    reaction(
      () => networkStatusService.isOnline,
      (isOnline) => (isOnline ? this.#finishOffline() : this.#enterOffline()),
      { fireImmediately: true },
    );
    // The push channel is usually the first to notice that the network is lost.
    reaction(
      () => editingSession.push.isConnected,
      (isConnected) => {
        if (!isConnected) void networkStatusService.checkNetwork();
      },
    );
    this.onDestroy(() => this.#stopTimer?.());
    if (editingSession.store.isSessionInitialized) {
      sessionAppStore.finishLocked();
      this.#checkLater();
    } else void this.attemptToReconnectApp();
  }

  /** Stops the exchange of edits permanently. Only the first reason counts. */
  deadlockApp(reason: DeadlockReason): void {
    if (!sessionAppStore.enterDeadlocked(reason) && !sessionAppStore.isDeadlocked) return;
    this.#stopTimer?.();
    logger.error("app is deadlocked", "network", { additional: { reason: DeadlockReason[reason] } });
    if (sessionAppStore.deadlockReason === DeadlockReason.TOGGLE_EDITOR) void this.#tellOfOtherEditor();
    const id = "save-changes-error-toast";
    if (!sessionAppStore.isCriticalDeadlock || sessionAppStore.isStopped || toastStore.has(id)) return;
    toastStore.create({
      id,
      feedback: "warning",
      title: t("errorTitle"),
      children: t("errorContent"),
      timeout: NOTICE_TIMEOUT,
    });
  }

  /** Joins the session again, or the session that has replaced it. */
  async attemptToReconnectApp(): Promise<void> {
    sessionAppStore.enterLocked();
    if (sessionAppStore.restrictions || this.#isJoining) return;
    // Don't rejoin immediately if the previous attempt has only just succeeded: the session would probably be lost
    // again.
    if (Date.now() - this.#joinedAt < pollingIntervals.reconnectPolling) return this.#joinLater();
    this.#isJoining = true;
    try {
      await editingSession.reconnect();
      this.#joinedAt = Date.now();
      sessionAppStore.finishLocked();
      this.#checkLater();
    } catch (error) {
      logger.error("Error in reconnect request", "network", { error });
      if (isInOtherEditor(error)) return this.deadlockApp(DeadlockReason.TOGGLE_EDITOR);
      if (!sessionAppStore.isDocumentLoaded && isFinal(error)) return this.deadlockApp(DeadlockReason.AUTHORIZATION);
      if (hasUnsentChanges()) showSaveChangesWarning();
      if (isWithoutAnswer(error)) void networkStatusService.checkNetwork();
      this.#joinLater();
    } finally {
      this.#isJoining = false;
    }
  }

  /** The other editor can only be reached by reloading the web page. */
  async #tellOfOtherEditor(): Promise<void> {
    try {
      await openDialog(EditorSwitchedDialog, {}, { closable: false, modalProps: { width: 480, size: "md" } });
    } catch (error) {
      logger.error("Unable to say that the editor was switched", "ui", { error });
    }
  }

  #enterOffline(): void {
    if (sessionAppStore.enterOffline()) {
      this.#offlineSince = Date.now();
      logger.info("offline: entered", "offline", { additional: { count: editingSession.sync?.unconfirmedSize } });
      // The channel can seem connected long after the network is lost.
      editingSession.push.disconnect();
    }
    toastStore.close(ONLINE_NOTICE);
    this.#tell(OFFLINE_NOTICE, "warning", t("offlineWarningTitle"));
  }

  #finishOffline(): void {
    if (!sessionAppStore.finishOffline()) return;
    const { isOfflineEditor } = sessionAppStore;
    const count = editingSession.sync?.unconfirmedSize;
    if (count) logger.info("Will send offline edits cause online", "offline", { additional: { count } });
    const additional = { count, durationMs: Date.now() - this.#offlineSince, isOfflineEditor };
    logger.info("offline: exited", "offline", { additional });
    toastStore.close(OFFLINE_NOTICE);
    this.#tell(ONLINE_NOTICE, "success", t("onlineTitle"));
    editingSession.push.connect();
    void this.tryToUnlockApp();
  }

  #tell(id: string, feedback: "warning" | "success", title: string): void {
    if (!sessionAppStore.isDraftMode) toastStore.create({ id, feedback, title, timeout: NOTICE_TIMEOUT });
  }

  async tryToUnlockApp(): Promise<void> {
    if (sessionAppStore.restrictions) return;
    if (sessionAppStore.lifecyclePhase === "locked") return this.attemptToReconnectApp();
    try {
      await editingSession.client.session.ping(editingSession.requestPath);
      this.#checkLater();
    } catch (error) {
      // Whatever error the server returns, only a reconnect shows whether the session can continue.
      if (!isWithoutAnswer(error)) return this.attemptToReconnectApp();
      void networkStatusService.checkNetwork();
      this.#checkLater();
    }
  }

  #joinLater(): void {
    this.#startTimer(() => this.attemptToReconnectApp(), pollingIntervals.reconnectPolling);
  }

  #checkLater(): void {
    this.#startTimer(() => this.tryToUnlockApp(), pollingIntervals.pingPolling);
  }

  #startTimer(work: () => unknown, delay: number): void {
    this.#stopTimer?.();
    this.#stopTimer = startTimer(work, delay);
  }
}

export const lockedService = service(LockedService);

/** Whether the server no longer knows this web page. */
function isFinal(error: unknown): boolean {
  return error instanceof PersistentNetworkError && !isWithoutAnswer(error);
}

/** Whether the document was opened in another editor, which accepts no edits from this one. */
function isInOtherEditor(error: unknown): boolean {
  return Object((error as NetworkError).body).reason === DeadlockReason[DeadlockReason.TOGGLE_EDITOR];
}

function isWithoutAnswer(error: unknown): boolean {
  return (error as NetworkError).status === RequestErrorCode.eClient;
}
