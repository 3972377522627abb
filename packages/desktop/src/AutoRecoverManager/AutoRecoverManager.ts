import { randomUUID } from "node:crypto";
import { basename, join } from "node:path";
import type { RecoverableDraft } from "@zorvy/desktop-ipc";
import { app } from "@zorvy/desktop-shell";
import { FileOperationError, type FileResult } from "@zorvy/files";
import { event, logger, observable, service } from "@zorvy/signals";
import { err, ok } from "@zorvy/utils";
import { KeyedOperationQueue, SerialOperationQueue } from "../SerialOperationQueue.ts";
import {
  isDraftKey,
  isRecoveryCopySaved,
  type RecoveryCopy,
  recoveryKey,
  resolveRecoverySource,
} from "./RecoveryCopy.ts";
import { type CheckPackage, RecoveryStore } from "./RecoveryStore.ts";
import { recoveredFileName } from "./recoveredFileName.ts";

/** The window that writes a recovery copy. */
export interface RecoveryCopyOwner {
  focus(): void;
  /** Whether the window was opened from the copy with this key. */
  isRestored(key: string): boolean;
  /** Runs `move`, which moves the copy, when no copy is being written. */
  runBetweenCopies<Result>(move: () => Promise<Result>): Promise<Result>;
}

const DEFAULT_INTERVAL_MS = 10 * 60 * 1000;

/**
 * Tracks which window owns which recovery copy, and which copies can be offered: all except those that open windows
 * write of their own work. A copy is therefore offered as soon as its window closes without removing it, for whatever
 * reason.
 */
export class AutoRecoverManager {
  /** The longest delay between a change and its recovery copy. Open windows apply a new value immediately. */
  @observable.ref accessor intervalMs = Number(process.env.ZORVY_RECOVERY_SECONDS) * 1000 || DEFAULT_INTERVAL_MS;
  readonly store = new RecoveryStore(join(app.path("userData"), "AutoRecover"));
  /** Fired when the copies that can be offered may have changed. */
  readonly onChanged = event();
  /** Fired when a key no longer has a copy. `successor` is the new copy if it was moved. */
  readonly onGone = event<{ key: string; successor?: RecoveryCopy }>();
  readonly #owners = new Map<string, RecoveryCopyOwner>();
  readonly #protections = new Set<{ key: string }>();
  readonly #operations = new KeyedOperationQueue();
  /** A move locks two keys. Running one move at a time prevents deadlocks. */
  readonly #moves = new SerialOperationQueue();

  claim(key: string, owner: RecoveryCopyOwner): void {
    if (this.#owners.get(key) === owner) return;
    this.#owners.set(key, owner);
    this.onChanged.fire();
  }

  release(key: string, owner: RecoveryCopyOwner): void {
    if (this.#owners.get(key) !== owner) return;
    this.#owners.delete(key);
    this.onChanged.fire();
  }

  /** Keeps a copy from expiring while the user decides about it. Returns the function that ends the protection. */
  protect(key: string): () => void {
    const protection = { key };
    this.#protections.add(protection);
    return () => this.#protections.delete(protection);
  }

  /** Returns the copy of a file if it can be offered. */
  async findFileCopy(path: string): Promise<FileResult<RecoveryCopy | undefined>> {
    const found = await this.store.summary(recoveryKey(await resolveRecoverySource(path)));
    return found.ok && found.payload && !this.#isOnOffer(found.payload.key) ? ok(undefined) : found;
  }

  /**
   * Returns the copies that the user hasn't been offered yet, latest first, except those whose changes are already in
   * their file.
   */
  async listNew(): Promise<RecoveryCopy[]> {
    const copies = (await this.store.list(report)).filter(
      ({ key, metadata }) => metadata.offeredAt === undefined && this.#isOnOffer(key) && !this.#isProtected(key),
    );
    const areOutdated = await Promise.all(copies.map(isRecoveryCopySaved));
    return copies.filter((_, index) => !areOutdated[index]).sort((a, b) => b.metadata.createdAt - a.metadata.createdAt);
  }

  /** Returns the copies of documents without a file that can be offered, latest first. */
  async listDrafts(): Promise<RecoverableDraft[]> {
    const copies = await this.store.list(report);
    return copies
      .filter(({ key, metadata: { source } }) => isDraftKey(key) && this.#isOnOffer(key) && !("originalPath" in source))
      .map(({ key, metadata: { displayName, format, createdAt } }) => {
        return { key, displayName: recoveredFileName(displayName), format, createdAt, isOpen: this.#owners.has(key) };
      })
      .sort((a, b) => b.createdAt - a.createdAt);
  }

  /** Returns the copy of a key after checking that its package is valid. */
  async readCopy(key: string, check: CheckPackage): Promise<FileResult<RecoveryCopy | undefined>> {
    const read = await this.store.read(key, check);
    if (!read.ok) report(read.error);
    if (read.ok ? !read.payload : read.error.isDamage()) this.#tellGone(key);
    return read;
  }

  /** Opens a copy in a new window with `open`. If a window already shows the copy, brings it to the front instead. */
  restoreCopy(key: string, open: (copy: RecoveryCopy) => Promise<boolean>): Promise<FileResult<boolean>> {
    return this.#operations.run(key, async () => {
      const owner = this.#owners.get(key);
      owner?.focus();
      if (owner) return ok(true);
      const release = this.protect(key);
      try {
        // The copy may have expired since it was offered.
        const found = await this.store.summary(key, { allowExpired: true });
        if (!found.ok) return found;
        if (!found.payload) return err(new FileOperationError("FILE_NOT_FOUND"));
        const isOpen = await open(found.payload);
        // The user will save or discard the copy. If the application ends before that, the next start must offer it
        // again.
        const withdrawn = isOpen ? await this.store.withdrawOffer(key) : ok();
        if (!withdrawn.ok) report(withdrawn.error);
        return ok(isOpen);
      } finally {
        release();
      }
    });
  }

  /** Removes a copy, unless another window than `owner` owns it. */
  async removeCopy(key: string, owner: RecoveryCopyOwner | undefined): Promise<FileResult> {
    const removed = await this.store.remove(key, () => (this.#owners.get(key) ?? owner) === owner);
    if (!removed.ok) return removed;
    if (removed.payload) this.#tellGone(key);
    return ok();
  }

  /**
   * Removes the copy of a document that the user continues without it. If a window shows the copy, the copy becomes a
   * draft instead, because the document's next copy would replace it.
   */
  declineCopy(key: string): Promise<FileResult> {
    return this.#operations.run(key, async () => {
      const owner = this.#owners.get(key);
      if (!owner) return this.removeCopy(key, undefined);
      return owner.runBetweenCopies(() => this.#moves.run(() => this.#makeDraft(key)));
    });
  }

  /** Removes a draft, even if it is open. */
  discardDraft(key: string): Promise<FileResult> {
    return this.#operations.run(key, async () => {
      if (!isDraftKey(key) || !this.#isOnOffer(key)) return err(new FileOperationError("FILE_NOT_FOUND"));
      return this.removeCopy(key, this.#owners.get(key));
    });
  }

  /**
   * Moves the copy of a file to its new path. Without `newPath`, the copy becomes a draft, as no file refers to it any
   * more.
   */
  moveFileCopy(path: string, newPath?: string): Promise<void> {
    return this.#moves.run(async () => {
      const key = recoveryKey(await resolveRecoverySource(path));
      if (!newPath) return void (await this.#makeDraft(key));
      const source = await resolveRecoverySource(newPath);
      const newKey = recoveryKey(source);
      const own = await this.store.summary(key);
      if (newKey === key || !own.ok || !own.payload) return;
      // A previous file of the same name may have left a copy, which must not be lost.
      if ((await this.#makeDraft(newKey)).ok) await this.#move(key, { source, displayName: basename(newPath) });
    });
  }

  cleanup(): Promise<void> {
    return this.store.cleanup((key) => this.#owners.has(key) || this.#isProtected(key), report);
  }

  #makeDraft(key: string): Promise<FileResult> {
    return this.#move(key, { source: { kind: "draft", resourceId: randomUUID() } });
  }

  async #move(key: string, changes: Parameters<RecoveryStore["move"]>[1]): Promise<FileResult> {
    const moved = await this.store.move(key, changes);
    if (!moved.ok) {
      report(moved.error);
      return moved;
    }
    if (moved.payload) this.#tellGone(key, moved.payload);
    return ok();
  }

  #isProtected(key: string): boolean {
    return [...this.#protections].some((protection) => protection.key === key);
  }

  #isOnOffer(key: string): boolean {
    return this.#owners.get(key)?.isRestored(key) ?? true;
  }

  #tellGone(key: string, successor?: RecoveryCopy): void {
    this.onGone.fire({ key, successor });
    this.onChanged.fire();
  }
}

export const autoRecoverManager = service(AutoRecoverManager);

function report(error: FileOperationError): void {
  logger.error("Recovery storage operation failed", "desktop", { error });
}
