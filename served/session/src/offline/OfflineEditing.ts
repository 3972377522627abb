import { DeadlockReason } from "@zorvy/editor-shared";
import {
  OfflineCoordinator,
  OfflineDb,
  type OfflineDocument,
  type OfflinePage,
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

/** A storage that doesn't answer for so long may not keep edits from the server. */
const STORING_TIMEOUT = 2000;

/** Deadlocks after which the edits of this page can't be added to the document in any way. */
const UNMERGEABLE = new Set<DeadlockReason | null>([
  DeadlockReason.INCONSISTENT_HISTORY,
  DeadlockReason.VERSION,
  DeadlockReason.INCONSISTENCY,
  DeadlockReason.PENDING_MISMATCHED,
]);

/**
 * Keeps what the user writes in this browser until the server has it, and lets one page of a document go on without a
 * network.
 */
export class OfflineEditing extends Initable implements OfflinePage, UnsentEdits {
  @observable.ref accessor #document: OfflineDocument | undefined;
  #snapshot: SessionInfo | undefined;
  /**
   * Under what the edits are kept. It is there with the page's first place in the session, as the user is known by
   * that.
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

  /** The next page must not come to the same end. */
  async #setAside(): Promise<void> {
    await this.keepUnsent();
    this.#dumper.suspendDumps();
    const record = await this.#db.getDocument(this.#tab.stableTabId, this.#documentId);
    if (record) await this.#recovery.setAside(record);
  }

  /**
   * Returns from which snapshot the document has to be loaded: the session's last one, unless unsent edits rest on an
   * older state.
   */
  async chooseSnapshot(latest: SessionInfo): Promise<SessionInfo> {
    this.#snapshot = (await this.#recovery.findOlderSnapshot(latest)) ?? latest;
    return this.#snapshot;
  }

  /**
   * Puts back what closed pages haven't sent, into a document that has everything up to the cursor. Returns what it has
   * then. From now on its unsent edits are kept.
   */
  async join(document: OfflineDocument, cursor: SyncCursor): Promise<SyncCursor> {
    // What is put back is unsent, also in a page where the user only views.
    this.#document = document;
    return this.#recovery.restore(document, cursor);
  }

  /** Resolves when the edits of this moment are stored, or can't be. */
  async keepUnsent(): Promise<void> {
    const isLate = () => new VError("The offline storage doesn't answer");
    await withTimeout(this.#dumper.flush(), STORING_TIMEOUT, isLate).catch((error) => {
      logger.error("queue dump failed", "offline", { error });
    });
  }

  get session() {
    const cursor = editingSession.sync?.cursor;
    // A draft isn't part of the document. Without an address, nobody would know where the edits belong.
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
        // The user may have been faster.
        listener();
      },
    );
  }

  /**
   * Something would be lost with this page, since the browser stores nothing, can't tell of which document, or is still
   * at it. Or the others would wait for it until the user comes back, though the server is about to have it.
   */
  get #isUnsafe(): boolean {
    const isStored = !this.#db.isStorageLost && this.#documentId !== "" && !this.#dumper.isWriting;
    const isAwaited = sessionAppStore.canSendBundles && !editingSession.sync?.isRefused;
    return (!isStored || isAwaited) && !!this.#document?.unconfirmedSize && !sessionAppStore.isDraftMode;
  }
}

export const offlineEditing = service(OfflineEditing);
