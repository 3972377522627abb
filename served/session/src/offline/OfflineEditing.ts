import { DeadlockReason } from "@zorvy/editor-shared";
import {
  OfflineCoordinator,
  OfflineDb,
  type OfflineDocument,
  type OfflinePageState,
  type OfflineQueue,
  OfflineQueueDumper,
  type SessionInfo,
  StableTabIdService,
  type SyncCursor,
  TabLivenessService,
  type UnsentEdits,
} from "@zorvy/session-client";
import { Initable, logger, observable, runInAction, service, when } from "@zorvy/signals";
import { VError, withTimeout } from "@zorvy/utils";
import { askBeforeLeaving } from "../session/askBeforeLeaving.ts";
import { editingSession } from "../session/EditingSession.ts";
import { sessionAppStore } from "../session/SessionAppStore.ts";
import { OfflineRecovery } from "./OfflineRecovery.ts";

/** If storing takes longer than this, the edits are sent to the server without waiting for it. */
const STORING_TIMEOUT = 2000;

/** Deadlocks after which the edits of this web page can't be merged into the document. */
const UNMERGEABLE = new Set<DeadlockReason | null>([
  DeadlockReason.INCONSISTENT_HISTORY,
  DeadlockReason.VERSION,
  DeadlockReason.INCONSISTENCY,
  DeadlockReason.PENDING_MISMATCHED,
]);

/**
 * Stores the user's edits in this browser until the server has them, and lets one web page of a document be edited
 * offline.
 */
export class OfflineEditing extends Initable implements OfflinePageState, UnsentEdits {
  @observable.ref accessor #document: OfflineDocument | undefined;
  #snapshot: SessionInfo | undefined;
  /**
   * The key under which the edits are stored. It is set when the web page joins the session, because it includes the
   * user.
   */
  #documentId = "";
  readonly #tab = new StableTabIdService();
  readonly #db = new OfflineDb();
  readonly #liveness = new TabLivenessService();
  readonly #dumper = new OfflineQueueDumper(this, this, this.#db, this.#tab);
  readonly #coordinator = new OfflineCoordinator(this, this.#db, this.#dumper, this.#tab, this.#liveness);
  readonly #recovery = new OfflineRecovery(this.#db, this.#tab, this.#liveness, this.#dumper);

  override init(): void {
    super.init();
    for (const part of [this.#tab, this.#db, this.#recovery, this.#dumper, this.#coordinator]) {
      part.runInit();
      this.onDestroy(part);
    }
    when(
      () => editingSession.store.isSessionInitialized,
      () => {
        this.#documentId = editingSession.unsentKey;
        void this.#recovery.claim(this.#documentId);
      },
    );
    this.onDestroy(sessionAppStore.registerReadonlyDependency("offline-recovery", () => this.#recovery.isPending));
    const hurry = () => editingSession.sync?.hurry();
    addEventListener("pagehide", hurry);
    this.onDestroy(() => removeEventListener("pagehide", hurry));
    this.onDestroy(
      askBeforeLeaving(() => {
        hurry();
        return this.#isUnsafe;
      }),
    );
    when(
      () => UNMERGEABLE.has(sessionAppStore.deadlockReason) && !!this.#document?.unconfirmedSize,
      () => void this.#setAside(),
    );
  }

  /** Sets the edits aside, so that they don't stop the next web page as well. */
  async #setAside(): Promise<void> {
    await this.keepUnsent();
    this.#dumper.suspendDumps();
    const record = await this.#db.getDocument(this.#tab.stableTabId, this.#documentId);
    if (record) await this.#recovery.setAside(record);
  }

  /**
   * Returns the snapshot from which to load the document: the session's latest, or an older one if unsent edits are
   * based on that.
   */
  async chooseSnapshot(latest: SessionInfo): Promise<SessionInfo> {
    this.#snapshot = (await this.#recovery.findOlderSnapshot(latest)) ?? latest;
    return this.#snapshot;
  }

  /**
   * Restores the unsent edits of closed web pages in a document that includes all edits up to `cursor`. Returns the
   * document's new cursor. From then on, unsent edits of this web page are stored.
   */
  async join(document: OfflineDocument, cursor: SyncCursor): Promise<SyncCursor> {
    // Set first, because the restored edits have to be stored even if the document is open for viewing.
    this.#document = document;
    return this.#recovery.restore(document, cursor);
  }

  /** Resolves when the current edits are stored, or storing them has failed. */
  async keepUnsent(): Promise<void> {
    const isLate = () => new VError("The offline storage doesn't answer");
    await withTimeout(this.#dumper.flush(), STORING_TIMEOUT, isLate).catch((error) => {
      logger.error("queue dump failed", "offline", { error });
    });
  }

  get session() {
    const cursor = editingSession.sync?.cursor;
    // Edits of a draft don't belong to the document. Without a document id, they couldn't be found again.
    if (!this.#document || !cursor || !this.#documentId || sessionAppStore.isDraftMode) return undefined;
    return { resourceUrl: this.#documentId, ...cursor };
  }

  get snapshot() {
    if (!this.#snapshot) return undefined;
    const { currentSnapshotSessionId, currentSnapshotIndex = 0, currentSnapshotBundleId = 0 } = this.#snapshot;
    return {
      sessionId: currentSnapshotSessionId,
      index: currentSnapshotIndex,
      bundleId: currentSnapshotBundleId,
    };
  }

  get isOnline(): boolean {
    return !sessionAppStore.isOffline;
  }

  get isViewMode(): boolean {
    return sessionAppStore.isViewMode && !this.#document?.unconfirmedSize;
  }

  get isOfflineEditor(): boolean | undefined {
    return sessionAppStore.isOfflineEditor;
  }

  setOfflineEditor(isOfflineEditor: boolean | undefined): void {
    runInAction(() => {
      sessionAppStore.isOfflineEditor = isOfflineEditor;
    });
  }

  get lastBundleId(): number | undefined {
    return editingSession.sync?.cursor?.lastBundleId;
  }

  captureQueue(): OfflineQueue {
    return this.#document?.captureQueue() ?? [];
  }

  onChange(listener: () => void): () => void {
    return when(
      () => editingSession.sync !== undefined,
      () => {
        this.onDestroy(editingSession.sync!.onUnsentChange(listener));
        // The user may have made edits before the session was ready.
        listener();
      },
    );
  }

  /**
   * Whether closing the web page would lose edits, because the browser hasn't stored them or can't assign them to a
   * document; or would delay them for other users, although the server could accept them now.
   */
  get #isUnsafe(): boolean {
    const isStored = !this.#db.isStorageLost && this.#documentId !== "" && !this.#dumper.isWriting;
    const isAwaited = sessionAppStore.canSendBundles && !editingSession.sync?.isRefused;
    return (!isStored || isAwaited) && !!this.#document?.unconfirmedSize && !sessionAppStore.isDraftMode;
  }
}

export const offlineEditing = service(OfflineEditing);
