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
import { hasUnsent } from "./hasUnsent.ts";
import { networkStatusService } from "./NetworkStatusService.ts";
import { sessionAppStore } from "./SessionAppStore.ts";

const { t } = sessionMessages;
const NOTICE_TIMEOUT = 10_000;
const OFFLINE_NOTICE = "offline-warning-toast";
const ONLINE_NOTICE = "offline-success-toast";

const EditorSwitchedDialog = lazyComponent(() => import("./EditorSwitchedDialog.tsx"), "EditorSwitchedDialog");

/**
 * Holds the page back while it can't talk with its session: without a network, when the session has ended, and for good
 * when the document can't be kept equal with that of the others. It also tells the user.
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
    // This is where a lost connection shows first.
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

  /** The document can't go on with this session. The first reason stays. */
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

  /** Takes the page's place in the session anew, or asks for a place in the one that has followed. */
  async attemptToReconnectApp(): Promise<void> {
    sessionAppStore.enterLocked();
    if (sessionAppStore.restrictions || this.#isJoining) return;
    // A place that is lost at once would be lost again.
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
      if (hasUnsent()) showSaveChangesWarning();
      if (isWithoutAnswer(error)) void networkStatusService.checkNetwork();
      this.#joinLater();
    } finally {
      this.#isJoining = false;
    }
  }

  /** Only a new page leads there. */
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
      // It can seem to be alive long after the network has gone.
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

  /** Asks whether the page still has its place, and takes it anew if not. */
  async tryToUnlockApp(): Promise<void> {
    if (sessionAppStore.restrictions) return;
    if (sessionAppStore.lifecyclePhase === "locked") return this.attemptToReconnectApp();
    try {
      await editingSession.client.session.ping(editingSession.requestPath);
      this.#checkLater();
    } catch (error) {
      // Whatever the server says against the page, only a new place shows whether they can go on.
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

/** The server no longer knows the page. */
function isFinal(error: unknown): boolean {
  return error instanceof PersistentNetworkError && !isWithoutAnswer(error);
}

/** The document has gone on in another editor, which takes no edits of this one. */
function isInOtherEditor(error: unknown): boolean {
  return Object((error as NetworkError).body).reason === DeadlockReason[DeadlockReason.TOGGLE_EDITOR];
}

function isWithoutAnswer(error: unknown): boolean {
  return (error as NetworkError).status === RequestErrorCode.eClient;
}
