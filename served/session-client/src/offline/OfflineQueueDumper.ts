import { Initable, reaction } from "@zorvy/signals";
import { assert, VError } from "@zorvy/utils";
import type { OfflineDb } from "./OfflineDb.ts";
import type { OfflinePage, UnsentEdits } from "./OfflinePage.ts";
import type { OfflineQueue, OfflineRecord } from "./OfflineRecord.ts";
import type { StableTabIdService } from "./StableTabIdService.ts";

export class OfflineQueuePublicationError extends VError {
  override name = "OfflineQueuePublicationError";
}

/** Writes the unsent edits into the page's offline record whenever they change. */
export class OfflineQueueDumper extends Initable {
  #isSuspended = false;
  #isPublishing = false;
  #writing: Promise<void> | undefined;
  /** Something has changed while nothing could be written. */
  #isBehind = false;
  /** The record has edits of this page. */
  #hasStored = false;

  constructor(
    private readonly page: OfflinePage,
    private readonly edits: UnsentEdits,
    private readonly db: OfflineDb,
    private readonly tab: StableTabIdService,
  ) {
    super();
  }

  override init(): void {
    super.init();
    this.onDestroy(this.edits.onChange(() => this.dump()));
    reaction(
      () => [this.page.session?.timeline, this.page.snapshot?.index, this.page.snapshot?.bundleId].join(),
      () => this.dump(),
    );
  }

  /** Until that has ended, the last edits are only in this page. */
  get isWriting(): boolean {
    return this.#writing !== undefined;
  }

  /**
   * Writes the queue as soon as the change is complete: in a hidden page, any timer may come a second too late. It
   * doesn't wait for the writing before, as a busy page hears only late that this has ended.
   */
  dump(): void {
    this.#isBehind = true;
    queueMicrotask(() => this.#catchUp());
  }

  /** Resolves when the edits of this moment are stored, or can't be. */
  async flush(): Promise<void> {
    this.#isBehind = true;
    this.#catchUp();
    await this.#writing;
  }

  /** Returns nothing until the page has an id and a session. */
  buildRecord(queue?: OfflineQueue): OfflineRecord | undefined {
    const { session, snapshot, isOfflineEditor } = this.page;
    const { stableTabId } = this.tab;
    if (!session || !stableTabId) return undefined;
    return {
      stableTabId,
      documentId: session.resourceUrl,
      origin: "offline",
      sessionId: session.sessionId,
      timeline: session.timeline,
      lastBundleId: this.edits.lastBundleId,
      snapshotSessionId: snapshot?.sessionId,
      snapshotIndex: snapshot?.index ?? 0,
      snapshotBundleId: snapshot?.bundleId ?? 0,
      ts: Date.now(),
      offlineEditor: isOfflineEditor === true,
      queue: queue ?? this.edits.captureQueue(),
    };
  }

  /** Leaves the record as it is, until its edits are back in the document. */
  suspendDumps(): void {
    this.#isSuspended = true;
  }

  resumeDumps(): void {
    this.#isSuspended = false;
    this.#catchUp();
  }

  /**
   * Writes a queue that isn't the page's own yet, on top of a given record if there is one, and in the place of what
   * closed tabs have left. The page's own is written again when the function that this returns is called.
   */
  async persistPreparedQueue(
    queue: OfflineQueue,
    base?: OfflineRecord,
    replacedTabIds?: readonly string[],
  ): Promise<() => void> {
    assert(!this.#isPublishing, "Another offline queue publication is in progress");
    assert(!this.page.isViewMode, "Cannot persist a draft queue");
    assert(!this.#isSuspended || base, "Cannot overwrite an unrestored offline queue");
    const record = base ? { ...base, queue } : this.buildRecord(queue);
    assert(record, "Offline queue publication requires its server session");

    this.#isPublishing = this.#hasStored = true;
    const release = () => {
      this.#isPublishing = false;
      this.#catchUp();
    };
    if (await this.db.commitQueue(record, replacedTabIds)) return release;
    release();
    throw new OfflineQueuePublicationError("The offline queue could not be stored");
  }

  #catchUp(): void {
    if (this.#isSuspended || this.#isPublishing || !this.#isBehind) return;
    // A user who has changed to viewing may still have edits on their way.
    const record = this.page.isViewMode && !this.#hasStored ? undefined : this.buildRecord();
    // To capture the last letter has changed the queue once more.
    this.#isBehind = false;
    if (!record) return;
    this.#hasStored = record.queue.length > 0;
    const writing = this.db.commitQueue(record).then(() => {
      if (this.#writing === writing) this.#writing = undefined;
    });
    this.#writing = writing;
  }
}
