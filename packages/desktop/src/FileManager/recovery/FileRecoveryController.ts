import {
  type CapturedSnapshot,
  ChannelTimeoutError,
  type EditorWindowChannels,
  type RecoveryStatus,
} from "@zorvy/desktop-ipc";
import { system } from "@zorvy/desktop-shell";
import { type FileErrorCode, FileOperationError, type FileResult } from "@zorvy/files";
import { Initable, logger, reaction } from "@zorvy/signals";
import { err, ok, startTimer, toError, withResolvers } from "@zorvy/utils";
import { autoRecoverManager, type CopyOwner } from "../../AutoRecoverManager/AutoRecoverManager.ts";
import {
  formatOfKind,
  type RecoveryCopy,
  type RecoverySource,
  recoveryKey,
  resolveRecoverySource,
} from "../../AutoRecoverManager/RecoveryCopy.ts";
import { SerialOperationQueue } from "../../SerialOperationQueue.ts";
import type { ConvertedDocument } from "../conversion/ConvertedDocument.ts";
import type { State } from "../State.ts";

const RETRY_DELAY_MS = 60_000;

const FAILURES: Readonly<Partial<Record<FileErrorCode, RecoveryStatus["kind"]>>> = {
  DISK_FULL: "disk-full",
  DISK_QUOTA_EXCEEDED: "disk-full",
  PERMISSION_DENIED_WRITE: "access-denied",
  PERMISSION_DENIED_READ: "access-denied",
};

/** The window whose work is copied. */
export interface ProtectedWindow {
  state: State;
  document: Pick<ConvertedDocument, "checkCopy" | "writeCopy" | "takeAsSaved">;
  api: Pick<EditorWindowChannels, "CaptureRecoverySnapshot" | "RecoveryStatusChanged">;
  focus(): void;
  /** Called after every copy that was written. */
  onCopied(): void;
}

/**
 * Copies the unsaved work of a window aside at intervals, and removes the copies when the work is saved or given up.
 * Those of a window that goes in any other way stay. Saves and copies never run at the same time.
 */
export class FileRecoveryController extends Initable implements CopyOwner {
  status: RecoveryStatus = { revision: 0, kind: "ready" };
  readonly #window: ProtectedWindow;
  readonly #state: State;
  readonly #queue = new SerialOperationQueue();
  /** The latest comes last. There are more than one only after the document has changed its file. */
  readonly #ownedKeys = new Set<string>();
  /** Whether the page has a document to hand over. */
  #isReady = false;
  #isPaused = false;
  #isBusy = false;
  /** By the time of day, which goes on while the machine sleeps. */
  #nextDue = 0;
  #stopTimer = () => {};
  #abortCapture = () => {};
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
      () => autoRecoverManager.intervalMs,
      (interval) => this.#schedule(interval),
    );
    this.onDestroy(system.on("resume", () => this.#arm()));
    this.onDestroy(() => {
      this.pause();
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

  /** The page has its document. Only the first call for a page counts. */
  start(): void {
    if (this.#isReady) return;
    this.#isReady = true;
    this.#schedule(autoRecoverManager.intervalMs);
  }

  pause(): void {
    this.#isPaused = true;
    this.#stopTimer();
    this.#abortCapture();
  }

  resume(): void {
    this.#isPaused = false;
    this.#arm();
  }

  /** Looks into the package of a copy. One that is damaged is gone afterwards. */
  readCopy(key: string): Promise<FileResult<RecoveryCopy | undefined>> {
    return autoRecoverManager.readCopy(key, (path) => this.#window.document.checkCopy(path));
  }

  /**
   * Another page takes the place of a lost one, whose work is now in the copy alone. A window that was opened from its
   * copy shows the latest; any other shows what was saved, and offers the copy.
   */
  rendererReloaded(): Promise<void> {
    this.#isReady = false;
    this.#abortCapture();
    return this.#queue.run(async () => {
      const state = this.#state;
      const key = [...this.#ownedKeys].at(-1);
      const found = key ? await autoRecoverManager.store.summary(key) : undefined;
      const copy = found?.ok ? found.payload : undefined;
      if (state.restored) {
        if (copy) await this.#window.document.takeAsSaved(copy.path);
        state.restored = copy ?? state.restored;
        state.changeVersion = 0;
        return;
      }
      this.#releaseAll();
      if (copy && !this.destroyed) this.#setPending(copy);
    });
  }

  /** Runs a save. It waits for a copy that is being written, but not for a page that waits for a pause in typing. */
  save<Outcome extends { type: string }>(run: () => Promise<Outcome>): Promise<Outcome> {
    this.#abortCapture();
    return this.#queue.run(async () => {
      const outcome = await run();
      // What a crash has once left of the file that was written is outdated too.
      if (outcome.type === "saved") await this.#retire([...this.#ownedKeys, recoveryKey(await this.#source())]);
      return outcome;
    });
  }

  /** Waits for a copy that is being written, which would otherwise stay under the old name or be taken for a stranger's. */
  followRename(path: string, newPath: string): Promise<void> {
    return this.#queue.run(() => autoRecoverManager.moveFileCopy(path, newPath));
  }

  /** The user keeps the saved file. Returns whether the copy is gone. */
  discardPending(): Promise<boolean> {
    const pending = this.#state.pendingRecovery;
    return this.#retire(pending ? [pending.key] : []);
  }

  /** The user gives up the work of the window. */
  async discardOnClose(): Promise<void> {
    this.#isReady = false;
    await this.#queue.run(() => this.#retire([...this.#ownedKeys]));
  }

  #schedule(delay: number): void {
    this.#nextDue = Date.now() + delay;
    this.#arm();
  }

  #arm(): void {
    this.#stopTimer();
    if (this.#mayCapture && !this.#isBusy) this.#stopTimer = startTimer(() => this.#tick(), this.#nextDue - Date.now());
  }

  get #mayCapture(): boolean {
    return this.#isReady && !this.#isPaused && !this.destroyed;
  }

  async #tick(): Promise<void> {
    this.#isBusy = true;
    const isDone = await this.#queue.run(async () => {
      this.#nextDue = Date.now() + autoRecoverManager.intervalMs;
      const copied = await this.#copy();
      if (!copied.ok) this.#reportError(copied.error);
      else if (copied.payload) this.#publish("ready");
      return copied.ok && copied.payload;
    });
    this.#isBusy = false;
    if (isDone) this.#arm();
    else this.#schedule(Math.min(RETRY_DELAY_MS, autoRecoverManager.intervalMs));
  }

  /** Writes a copy, if there is anything to copy. Returns false when something else came between. */
  async #copy(): Promise<FileResult<boolean>> {
    const { state, document } = this.#window;
    if (!this.#mayCapture) return ok(false);
    if (!state.isDirty || state.pendingRecovery || state.isUnchangedRecovery) return ok(true);
    const createdAt = Date.now();
    const captured = await this.#capture();
    if (!captured) return ok(false);
    if (!captured.ok) return captured;
    const capturedAt = Date.now();

    const source = await this.#source();
    if (this.destroyed) return ok(false);
    const key = recoveryKey(source);
    const format = formatOfKind[state.kind];
    const displayName = state.restored?.metadata.displayName ?? state.filename;
    this.#claim(key);
    const written = await autoRecoverManager.store.write(
      { version: 1, source, format, displayName, createdAt },
      (path) => document.checkCopy(path),
      (path, options) => document.writeCopy(path, captured.payload, options),
    );
    if (!written.ok) return written;
    const additional = { captureMs: capturedAt - createdAt, writeMs: Date.now() - capturedAt, format };
    logger.info("Recovery copy written", "desktop", { additional });
    this.#window.onCopied();
    if (this.isRestored(key)) autoRecoverManager.onChanged.fire();
    const earlier = [...this.#ownedKeys].filter((owned) => owned !== key);
    // The file may have been renamed meanwhile, and this very copy with it.
    if (this.#ownedKeys.has(key) && earlier.length) await this.#retire(earlier);
    return ok(true);
  }

  /** Asks the page for its document. Returns nothing when nobody waits for that any longer. */
  #capture(): Promise<FileResult<CapturedSnapshot> | undefined> {
    const { promise, resolve } = withResolvers<FileResult<CapturedSnapshot> | undefined>();
    const fail = (code: FileErrorCode, reason?: string) =>
      resolve(err(new FileOperationError(code, { metadata: { reason } })));
    this.#abortCapture = () => resolve(undefined);
    this.#window.api.CaptureRecoverySnapshot.ask().then(
      (answer) => (answer.ok ? resolve(answer) : fail("READ_ERROR", answer.error)),
      (error) => fail(error instanceof ChannelTimeoutError ? "TIMEOUT" : "READ_ERROR", toError(error).message),
    );
    return promise.finally(() => {
      // It would keep the whole document in memory.
      this.#abortCapture = () => {};
    });
  }

  async #source(): Promise<RecoverySource> {
    const { restored, isBlank, documentId, path } = this.#state;
    if (restored) return restored.metadata.source;
    return isBlank ? { kind: "draft", resourceId: documentId } : resolveRecoverySource(path);
  }

  /** Removes copies, and returns whether all are gone. */
  async #retire(keys: string[]): Promise<boolean> {
    const outcomes = await Promise.all(keys.map((key) => autoRecoverManager.removeCopy(key, this)));
    const failure = outcomes.find((outcome) => !outcome.ok);
    if (failure) this.#reportError(failure.error);
    else this.#publish("ready");
    return !failure;
  }

  /** A copy was removed or moved, by this window or by somebody else. */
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

  #publish(kind: RecoveryStatus["kind"]): void {
    if (kind === "ready" && this.status.kind === kind) return;
    this.status = { kind, revision: this.status.revision + 1 };
    this.#window.api.RecoveryStatusChanged.ask(this.status).catch(() => {});
  }
}
