import { Initable, reaction } from "@zorvy/signals";
import { assert, VError } from "@zorvy/utils";
import type { OfflineDb } from "./OfflineDb.ts";
import type { OfflinePageState, UnsentEdits } from "./OfflinePageState.ts";
import type { OfflineQueue, OfflineRecord } from "./OfflineRecord.ts";
import type { StableTabIdService } from "./StableTabIdService.ts";

export class OfflineQueuePublicationError extends VError {
  override name = "OfflineQueuePublicationError";
}

/** Stores the unsent edits in the web page's offline record whenever they change. */
export class OfflineQueueDumper extends Initable {
  #isSuspended = false;
  #isPublishing = false;
  #writing: Promise<void> | undefined;
  /** Whether there are changes that haven't been written yet. */
  #isBehind = false;
  /** Whether the record contains edits of this web page. */
  #hasStored = false;

  constructor(
    private readonly page: OfflinePageState,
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

  /** Whether the latest edits are still being stored. */
  get isWriting(): boolean {
    return this.#writing !== undefined;
  }

  /**
   * Writes the queue right after the change, without a timer, which can be a second late in a hidden tab. Doesn't wait
   * for the previous write either, because a busy web page is notified late of its end.
   */
  dump(): void {
    this.#isBehind = true;
    queueMicrotask(() => this.#catchUp());
  }

  /** Resolves when the current edits are stored, or storing them has failed. */
  async flush(): Promise<void> {
    this.#isBehind = true;
    this.#catchUp();
    await this.#writing;
  }

  /** Returns `undefined` until the web page has an id and a session. */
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

  /** Stops writing until the stored edits have been restored in the document. */
  suspendDumps(): void {
    this.#isSuspended = true;
  }

  resumeDumps(): void {
    this.#isSuspended = false;
    this.#catchUp();
  }

  /**
   * Stores a queue that isn't the web page's own yet, in `base` if it is set, and deletes the records of
   * `replacedTabIds`. The returned function resumes writing the web page's own queue.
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
    // After switching to viewing, there may still be unsent edits.
    const record = this.page.isViewMode && !this.#hasStored ? undefined : this.buildRecord();
    // Reset after the capture, which may have changed the queue once more.
    this.#isBehind = false;
    if (!record) return;
    this.#hasStored = record.queue.length > 0;
    const writing = this.db.commitQueue(record).then(() => {
      if (this.#writing === writing) this.#writing = undefined;
    });
    this.#writing = writing;
  }
}
