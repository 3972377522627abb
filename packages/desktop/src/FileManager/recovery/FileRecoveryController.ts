import {
  type CapturedSnapshot,
  ChannelTimeoutError,
  type EditorWindowChannels,
  type RecoveryStatus,
  SAVE_HAS_PRIORITY,
  type SavedFile,
} from "@zorvy/desktop-ipc";
import { type FileErrorCode, FileOperationError, type FileResult } from "@zorvy/files";
import { Initable, logger, reaction } from "@zorvy/signals";
import { err, ok, startTimer, toError, withResolvers } from "@zorvy/utils";
import { autoRecoverManager, type RecoveryCopyOwner } from "../../AutoRecoverManager/AutoRecoverManager.ts";
import {
  formatOfKind,
  type RecoveryCopy,
  type RecoverySource,
  recoveryKey,
} from "../../AutoRecoverManager/RecoveryCopy.ts";
import { SerialOperationQueue } from "../../SerialOperationQueue.ts";
import type { ConvertedDocument } from "../conversion/ConvertedDocument.ts";
import type { State } from "../State.ts";

/** Delay between a change and its recovery copy. */
const DELAY_MS = 2000;
/**
 * Delay before the first copy of a document. On a busy machine, capturing takes most of the two seconds after which it
 * must exist.
 */
const FIRST_DELAY_MS = 500;
/** Longest pause between two copies that were written quickly. Small copies have a shorter one. */
const MAX_PAUSE_MS = 4000;
/** Bytes of a copy for each millisecond of the pause after it, which keeps the load on the disk low. */
const BYTES_PER_MS = 350;
/** Part of the time that writing may take. It makes the pauses longer on a slow machine or disk. */
const WRITING_SHARE = 0.25;
/** Delay between a failed copy and the next attempt, unless a change starts it earlier. */
const RETRY_DELAY_MS = 60_000;

const FAILURES: Readonly<Partial<Record<FileErrorCode, RecoveryStatus["kind"]>>> = {
  DISK_FULL: "disk-full",
  DISK_QUOTA_EXCEEDED: "disk-full",
  PERMISSION_DENIED_WRITE: "access-denied",
  PERMISSION_DENIED_READ: "access-denied",
};

/** The window whose work is protected. */
export interface ProtectedWindow {
  state: State;
  document: Pick<ConvertedDocument, "checkCopy" | "writeCopy" | "takeCopyAsSaved">;
  api: Pick<EditorWindowChannels, "CaptureRecoverySnapshot" | "RecoveryStatusChanged">;
  focus(): void;
  /** Called when the document gets its first recovery copy. */
  onCopied(): void;
}

/**
 * Writes recovery copies of a window's unsaved work, seconds after a change and during pauses in typing, and removes
 * them when the work is saved or discarded. If the window is lost in any other way, its copies stay. Saves and copies
 * never run at the same time.
 */
export class FileRecoveryController extends Initable implements RecoveryCopyOwner {
  status: RecoveryStatus = { revision: 0, kind: "ready" };
  readonly #window: ProtectedWindow;
  readonly #state: State;
  readonly #queue = new SerialOperationQueue();
  /** The latest key is last. There are several only after the document has moved to another file. */
  readonly #ownedKeys = new Set<string>();
  /** Whether the renderer has a document that can be captured. */
  #isReady = false;
  #isBusy = false;
  /** The time of the oldest change that isn't in a copy yet. */
  #changedAt: number | undefined;
  #restsUntil = 0;
  #retryAt = 0;
  #stopTimer = () => {};
  #abortCapture = () => {};
  #stopWriting = () => {};
  /** The copy that `onCopied` was last called for. */
  #announcedKey: string | undefined;
  #releasePending = () => {};

  constructor(window: ProtectedWindow) {
    super();
    this.#window = window;
    this.#state = window.state;
  }

  override init(): void {
    super.init();
    const { restored, pendingRecovery } = this.#state;
    if (restored) this.#claim(restored.key);
    this.#setPending(pendingRecovery);
    autoRecoverManager.onGone(({ key, successor }) => this.#follow(key, successor));
    reaction(
      () => this.#state.isDirty && this.#state.changeVersion,
      () => this.#noteChange(),
    );
    reaction(
      () => this.#state.unsentComments,
      () => this.#noteChange(),
    );
    reaction(
      () => autoRecoverManager.intervalMs,
      () => {
        this.#retryAt = 0;
        this.#rest(0);
      },
    );
    this.onDestroy(() => {
      this.#stopTimer();
      this.#abortCapture();
      this.#releasePending();
      this.#releaseAll();
    });
  }

  focus(): void {
    this.#window.focus();
  }

  isRestored(key: string): boolean {
    return this.#state.restored?.key === key;
  }

  runBetweenCopies<Result>(move: () => Promise<Result>): Promise<Result> {
    return this.#queue.run(move);
  }

  /** Called when the renderer has loaded its document. Further calls for the same renderer have no effect. */
  start(): void {
    if (this.#isReady) return;
    this.#isReady = true;
    const { pendingRecovery } = this.#state;
    if (pendingRecovery) void autoRecoverManager.store.noteOffer(pendingRecovery.key);
    this.#arm();
  }

  /** The renderer has no document to capture until the next call of `start`. */
  stop(): void {
    this.#isReady = false;
    this.#abortCapture();
  }

  /** Writes a copy of all changes now, without waiting for a pause in typing. */
  async copyNow(): Promise<void> {
    this.#abortCapture();
    await this.#attempt({ isUrgent: true });
  }

  /** Waits for a copy that is being written. The renderer is gone, so no other will follow. */
  async finish(): Promise<void> {
    this.stop();
    await this.#queue.flush();
  }

  /** Reads a copy and checks its package. A damaged copy is removed. */
  readCopy(key: string): Promise<FileResult<RecoveryCopy | undefined>> {
    return autoRecoverManager.readCopy(key, (path) => this.#window.document.checkCopy(path));
  }

  /**
   * Prepares the replacement of a lost renderer, whose unsaved work is only in the recovery copy. A window that was
   * opened from a copy shows the latest copy. Any other window shows the saved version and offers the copy. A running
   * save is completed first.
   */
  async rendererReloaded(saving: Promise<unknown> | undefined): Promise<void> {
    this.stop();
    await saving?.catch(() => {});
    return this.#queue.run(async () => {
      const state = this.#state;
      const key = [...this.#ownedKeys].at(-1);
      const found = key ? await autoRecoverManager.store.summary(key) : undefined;
      const copy = found?.ok ? found.payload : undefined;
      if (state.restored) {
        if (copy) await this.#window.document.takeCopyAsSaved(copy.path);
        state.restored = copy ?? state.restored;
        state.changeVersion = 0;
        return;
      }
      this.#releaseAll();
      if (copy && !this.destroyed) this.#setPending(copy);
    });
  }

  /**
   * Runs a save. It includes everything that a copy would, so an unfinished copy is cancelled, and written again if the
   * save fails.
   */
  save<Outcome extends { type: string }>(run: () => Promise<Outcome>): Promise<Outcome> {
    this.#abortCapture();
    this.#stopWriting();
    return this.#queue.run(async () => {
      const outcome = await run();
      if (outcome.type === "saved") {
        // The written file may also have a copy that a crash left behind.
        await this.#retire([...this.#ownedKeys, recoveryKey(await this.#source())]);
        this.#changedAt = undefined;
      }
      // Changes made during the save aren't in a copy, and after a failed save, neither are the earlier ones.
      this.#restsUntil = 0;
      this.#noteChange();
      return outcome;
    });
  }

  /**
   * Waits for a copy that is being written. Otherwise, it would keep the old name or be taken for that of another
   * document.
   */
  followRename(path: string, newPath: string): Promise<void> {
    return this.#queue.run(() => autoRecoverManager.moveFileCopy(path, newPath));
  }

  /**
   * Removes the pending copy after the user has chosen the saved file. If a window shows the copy, both stay. Returns
   * whether that succeeded.
   */
  async discardPending(): Promise<boolean> {
    const pending = this.#state.pendingRecovery;
    const declined = pending ? await autoRecoverManager.declineCopy(pending.key) : ok();
    if (!declined.ok) {
      this.#reportError(declined.error);
      return false;
    }
    this.#forgetFailure();
    this.#setPending(undefined);
    return true;
  }

  /** Removes the copies of a window that closes without saving. */
  async discardOnClose(): Promise<void> {
    this.stop();
    await this.#queue.run(() => this.#retire([...this.#ownedKeys]));
  }

  #noteChange(): void {
    // If all changes were undone, the copy still has them, and is outdated.
    const isOutdated = this.#hasWork || this.#ownedKeys.size > 0;
    this.#changedAt = isOutdated ? (this.#changedAt ?? performance.now()) : undefined;
    // A failed copy doesn't matter once there are no changes.
    if (!isOutdated) this.#forgetFailure();
    this.#retryAt = 0;
    this.#arm();
  }

  #rest(delay: number): void {
    this.#restsUntil = performance.now() + Math.min(delay, autoRecoverManager.intervalMs);
    this.#arm();
  }

  #arm(): void {
    this.#stopTimer();
    if (!this.#mayCapture || this.#isBusy || this.#changedAt === undefined) return;
    const { intervalMs } = autoRecoverManager;
    const delay = this.#ownedKeys.size ? DELAY_MS : FIRST_DELAY_MS;
    const dueAt = Math.max(this.#changedAt + Math.min(delay, intervalMs), this.#restsUntil, this.#retryAt);
    this.#stopTimer = startTimer(() => this.#tick(intervalMs), dueAt - performance.now());
  }

  /** Whether there is work that only the renderer has. */
  get #hasWork(): boolean {
    return this.#state.isDirty || this.#state.hasUnsentComment;
  }

  get #mayCapture(): boolean {
    return this.#isReady && !this.destroyed;
  }

  async #tick(longestWait: number): Promise<void> {
    this.#isBusy = true;
    const isUrgent = !this.#ownedKeys.size || performance.now() - this.#changedAt! >= longestWait;
    const rest = await this.#attempt({ isUrgent });
    this.#isBusy = false;
    this.#rest(rest);
  }

  /** Writes a copy if there are changes. Returns the minimum pause before the next one. */
  #attempt(options: { isUrgent: boolean }): Promise<number> {
    return this.#queue.run(async () => {
      const copied = await this.#copy(options);
      if (copied.ok) return copied.payload ?? MAX_PAUSE_MS;
      this.#reportError(copied.error);
      this.#retryAt = performance.now() + Math.min(RETRY_DELAY_MS, autoRecoverManager.intervalMs);
      return MAX_PAUSE_MS;
    });
  }

  /** Returns how long to wait before the next copy, or `undefined` if none was written. */
  async #copy({ isUrgent }: { isUrgent: boolean }): Promise<FileResult<number | undefined>> {
    const { state, document } = this.#window;
    if (!this.#mayCapture) return ok();
    if (!this.#hasWork || state.pendingRecovery || state.isUnchangedRecovery) this.#changedAt = undefined;
    if (!this.#hasWork) await this.#retire([...this.#ownedKeys]);
    if (this.#changedAt === undefined) return ok();
    const { changeVersion, unsentComments } = state;
    const [createdAt, start] = [Date.now(), performance.now()];
    const captured = await this.#capture(isUrgent);
    if (!captured) return ok();
    // The changes were undone, or the renderer has only now reported that a save included all of them.
    if (!this.#hasWork) return ok();
    if (!captured.ok) return captured;
    const capturedAt = performance.now();

    const source = await this.#source();
    if (this.destroyed) return ok();
    const key = recoveryKey(source);
    const format = formatOfKind[state.kind];
    const displayName = state.restored?.metadata.displayName ?? state.filename;
    const fileDigest = state.restored ? state.restored.metadata.fileDigest : state.contents?.digest;
    this.#claim(key);
    const stop = new AbortController();
    this.#stopWriting = () => stop.abort();
    let saved: FileResult<SavedFile> | undefined;
    const written = await autoRecoverManager.store.write(
      { version: 1, source, format, displayName, createdAt, fileDigest, unsentComments: [...unsentComments] },
      (path) => document.checkCopy(path),
      async (path, options) => (saved = await document.writeCopy(path, captured.payload, options, stop.signal)),
    );
    if (!written.ok) return stop.signal.aborted ? ok() : written;
    this.#publish("ready");
    // Changes made during the capture may be missing.
    const isWhole = state.changeVersion === changeVersion && state.unsentComments === unsentComments;
    this.#changedAt = isWhole ? undefined : performance.now();
    const writeMs = performance.now() - capturedAt;
    const { buildMs = 0, bytesWritten: bytes = 0 } = saved?.ok ? saved.payload : {};
    const additional = { captureMs: capturedAt - start, buildMs, writeMs: writeMs - buildMs, bytes, format };
    logger.info("Recovery copy written", "desktop", { additional });
    if (this.#announcedKey !== key) this.#window.onCopied();
    this.#announcedKey = key;
    if (this.isRestored(key)) autoRecoverManager.onChanged.fire();
    const earlier = [...this.#ownedKeys].filter((owned) => owned !== key);
    // The file, and its copy with it, may have been renamed in the meantime.
    if (this.#ownedKeys.has(key) && earlier.length) await this.#retire(earlier);
    return ok(Math.max(Math.min(MAX_PAUSE_MS, bytes / BYTES_PER_MS), writeMs / WRITING_SHARE));
  }

  /**
   * Captures the document in the renderer. Returns `undefined` if a save has already captured it, or if the capture was
   * aborted.
   */
  #capture(isUrgent: boolean): Promise<FileResult<CapturedSnapshot> | undefined> {
    const { promise, resolve } = withResolvers<FileResult<CapturedSnapshot> | undefined>();
    const fail = (code: FileErrorCode, reason?: string) =>
      resolve(err(new FileOperationError(code, { metadata: { reason } })));
    this.#abortCapture = () => resolve(undefined);
    this.#window.api.CaptureRecoverySnapshot.ask(isUrgent).then(
      (answer) => {
        if (answer.ok) resolve(answer);
        else if (answer.error === SAVE_HAS_PRIORITY) resolve(undefined);
        else fail("READ_ERROR", answer.error);
      },
      (error) => fail(error instanceof ChannelTimeoutError ? "TIMEOUT" : "READ_ERROR", toError(error).message),
    );
    return promise.finally(() => {
      // The closure would keep the whole document in memory.
      this.#abortCapture = () => {};
    });
  }

  async #source(): Promise<RecoverySource> {
    const { restored, isBlank, documentId, fileKey } = this.#state;
    if (restored) return restored.metadata.source;
    return isBlank ? { kind: "draft", resourceId: documentId } : { kind: "file", path: await fileKey };
  }

  /** Removes copies. Returns whether all were removed. */
  async #retire(keys: string[]): Promise<boolean> {
    const outcomes = await Promise.all(keys.map((key) => autoRecoverManager.removeCopy(key, this)));
    const failure = outcomes.find((outcome) => !outcome.ok);
    if (failure) this.#reportError(failure.error);
    else this.#forgetFailure();
    return !failure;
  }

  /** Updates the state when this or another window has removed or moved a copy. */
  #follow(key: string, successor: RecoveryCopy | undefined): void {
    const state = this.#state;
    if (state.pendingRecovery?.key === key) this.#setPending(successor);
    if (successor && this.isRestored(key)) state.restored = successor;
    if (!this.#ownedKeys.delete(key)) return;
    autoRecoverManager.release(key, this);
    if (successor) this.#claim(successor.key);
  }

  #setPending(copy: RecoveryCopy | undefined): void {
    this.#releasePending();
    if (copy) this.#releasePending = autoRecoverManager.protect(copy.key);
    this.#state.pendingRecovery = copy;
  }

  #claim(key: string): void {
    this.#ownedKeys.add(key);
    autoRecoverManager.claim(key, this);
  }

  #releaseAll(): void {
    for (const key of this.#ownedKeys) autoRecoverManager.release(key, this);
    this.#ownedKeys.clear();
  }

  #reportError(error: FileOperationError): void {
    if (this.destroyed) return;
    logger.error("Recovery copy failed", "desktop", { error });
    this.#publish(FAILURES[error.code] ?? "error");
  }

  /**
   * Called only after the copies were changed successfully: a disk that refused one copy usually refuses the next, too.
   */
  #forgetFailure(): void {
    if (this.status.kind === "error") this.#publish("ready");
  }

  #publish(kind: RecoveryStatus["kind"]): void {
    if (kind === "ready" && this.status.kind === kind) return;
    this.status = { kind, revision: this.status.revision + 1 };
    this.#window.api.RecoveryStatusChanged.ask(this.status).catch(() => {});
  }
}
