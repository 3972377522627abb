import { randomUUID } from "node:crypto";
import { basename, join } from "node:path";
import type { RecoverableDraft } from "@zorvy/desktop-ipc";
import { app } from "@zorvy/desktop-shell";
import { FileOperationError, type FileResult } from "@zorvy/files";
import { event, logger, observable, service } from "@zorvy/signals";
import { err, ok } from "@zorvy/utils";
import { KeyedOperationQueue, SerialOperationQueue } from "../SerialOperationQueue.ts";
import { isDraftKey, isOutdatedByFile, type RecoveryCopy, recoveryKey, resolveRecoverySource } from "./RecoveryCopy.ts";
import { type CheckPackage, RecoveryStore } from "./RecoveryStore.ts";
import { recoveredFileName } from "./recoveredFileName.ts";

/** The window that writes a copy. */
export interface CopyOwner {
  focus(): void;
  /** Whether the window was opened from the copy with this key. */
  isRestored(key: string): boolean;
}

const DEFAULT_INTERVAL_MS = 10 * 60 * 1000;

/**
 * Knows which window a recovery copy belongs to, and which copies are on offer: all but those that a window writes of
 * the work that it shows. So a copy is on offer as soon as its window has gone without taking it along, however that
 * came.
 */
export class AutoRecoverManager {
  /** The longest time that a change may wait for its copy. Windows follow a new value at once. */
  @observable.ref accessor intervalMs = Number(process.env.ZORVY_RECOVERY_SECONDS) * 1000 || DEFAULT_INTERVAL_MS;
  readonly store = new RecoveryStore(join(app.path("userData"), "AutoRecover"));
  /** Something about the copies on offer may have changed. */
  readonly onChanged = event();
  /** A key has no copy any more. The successor is what has become of it, if it was moved. */
  readonly onGone = event<{ key: string; successor?: RecoveryCopy }>();
  readonly #owners = new Map<string, CopyOwner>();
  readonly #protections = new Set<{ key: string }>();
  readonly #operations = new KeyedOperationQueue();
  /** A move needs two keys, and two moves must not wait for each other. */
  readonly #moves = new SerialOperationQueue();

  claim(key: string, owner: CopyOwner): void {
    if (this.#owners.get(key) === owner) return;
    this.#owners.set(key, owner);
    this.onChanged.fire();
  }

  release(key: string, owner: CopyOwner): void {
    if (this.#owners.get(key) !== owner) return;
    this.#owners.delete(key);
    this.onChanged.fire();
  }

  /** Keeps a copy from expiring while the user decides about it. Returns the function that ends this. */
  protect(key: string): () => void {
    const protection = { key };
    this.#protections.add(protection);
    return () => this.#protections.delete(protection);
  }

  /** The copy of a file that is on offer. */
  async findFileCopy(path: string): Promise<FileResult<RecoveryCopy | undefined>> {
    const found = await this.store.summary(recoveryKey(await resolveRecoverySource(path)));
    return found.ok && found.payload && !this.#isOnOffer(found.payload.key) ? ok(undefined) : found;
  }

  /** The copies of which the user knows nothing yet, the latest first, without those whose files have everything. */
  async listNew(): Promise<RecoveryCopy[]> {
    const copies = (await this.store.list(report)).filter(
      ({ key, metadata }) => metadata.offeredAt === undefined && this.#isOnOffer(key) && !this.#isProtected(key),
    );
    const areOutdated = await Promise.all(copies.map(isOutdatedByFile));
    return copies.filter((_, index) => !areOutdated[index]).sort((a, b) => b.metadata.createdAt - a.metadata.createdAt);
  }

  /** The copies on offer of documents without a file, the latest first. */
  async listDrafts(): Promise<RecoverableDraft[]> {
    const copies = await this.store.list(report);
    return copies
      .filter(({ key, metadata: { source } }) => isDraftKey(key) && this.#isOnOffer(key) && !("originalPath" in source))
      .map(({ key, metadata: { displayName, format, createdAt } }) => {
        return { key, displayName: recoveredFileName(displayName), format, createdAt, isOpen: this.#owners.has(key) };
      })
      .sort((a, b) => b.createdAt - a.createdAt);
  }

  /** The copy of a key, once its package has been found whole. */
  async readCopy(key: string, check: CheckPackage): Promise<FileResult<RecoveryCopy | undefined>> {
    const read = await this.store.read(key, check);
    if (!read.ok) report(read.error);
    if (read.ok ? !read.payload : read.error.isDamage()) this.#tellGone(key);
    return read;
  }

  /** Lets `open` make a window for a copy, unless it has one: that comes forward. */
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
        // The user saves the copy or gives it up. If the application ends before that, the next start has to offer it
        // again.
        const withdrawn = isOpen ? await this.store.withdrawOffer(key) : ok();
        if (!withdrawn.ok) report(withdrawn.error);
        return ok(isOpen);
      } finally {
        release();
      }
    });
  }

  /** Removes a copy, unless it belongs to another window than the one that asks. */
  async removeCopy(key: string, owner: CopyOwner | undefined): Promise<FileResult> {
    const removed = await this.store.remove(key, () => (this.#owners.get(key) ?? owner) === owner);
    if (!removed.ok) return removed;
    if (removed.payload) this.#tellGone(key);
    return ok();
  }

  /** Removes a draft of the list, also one that is open. */
  discardDraft(key: string): Promise<FileResult> {
    return this.#operations.run(key, async () => {
      if (!isDraftKey(key) || !this.#isOnOffer(key)) return err(new FileOperationError("FILE_NOT_FOUND"));
      return this.removeCopy(key, this.#owners.get(key));
    });
  }

  /**
   * Lets the copy of a file follow it to its new path. Without one, the copy becomes a draft, for no file leads to it.
   */
  moveFileCopy(path: string, newPath?: string): Promise<void> {
    const move = async (key: string, changes: Parameters<RecoveryStore["move"]>[1]) => {
      const moved = await this.store.move(key, changes);
      if (!moved.ok) report(moved.error);
      else if (moved.payload) this.#tellGone(key, moved.payload);
      return moved.ok;
    };
    const makeDraft = (key: string) => move(key, { source: { kind: "draft", resourceId: randomUUID() } });
    return this.#moves.run(async () => {
      const key = recoveryKey(await resolveRecoverySource(path));
      if (!newPath) return void (await makeDraft(key));
      const source = await resolveRecoverySource(newPath);
      const newKey = recoveryKey(source);
      const own = await this.store.summary(key);
      if (newKey === key || !own.ok || !own.payload) return;
      // An earlier file of the new name may have left a copy, which must not be lost.
      if (await makeDraft(newKey)) await move(key, { source, displayName: basename(newPath) });
    });
  }

  cleanup(): Promise<void> {
    return this.store.cleanup((key) => this.#owners.has(key) || this.#isProtected(key), report);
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
