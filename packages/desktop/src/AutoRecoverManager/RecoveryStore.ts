import { copyFile, link, mkdir, readdir, readFile, rename, rm, rmdir, stat } from "node:fs/promises";
import { basename, join } from "node:path";
import {
  type AtomicWriteOptions,
  FileOperationError,
  type FileResult,
  FileSystem,
  ignoreMissing,
  isTemporaryName,
  toFileOperationError,
} from "@zorvy/files";
import { err, toResult, unwrap } from "@zorvy/utils";
import * as v from "valibot";
import { KeyedOperationQueue } from "../SerialOperationQueue.ts";
import {
  isRecoveryKey,
  type RecoveryCopy,
  type RecoveryMetadata,
  recoveryKey,
  recoveryMetadata,
} from "./RecoveryCopy.ts";

/** Returns whether the package at a path is valid. A failure means that this is unknown. */
export type CheckPackage = (path: string) => Promise<FileResult<boolean>>;
/** Writes the package of a copy, atomically. */
export type WritePackage = (path: string, options: AtomicWriteOptions) => Promise<FileResult<unknown>>;

const LIFETIME_MS = 30 * 24 * 60 * 60 * 1000;
const METADATA = "metadata.json";
const SAVED_DIGEST = "saved.sha256";
const DOCUMENT = /^document\.(docx|xlsx)$/;
/** The folder of a damaged copy, with the time when the damage was found. */
const DAMAGED = /^damaged-(\d+)-/;
const WRITING = { mode: 0o600, tempPrefix: ".recover-tmp-", retry: { maxRetries: 0 } } satisfies AtomicWriteOptions;

/**
 * The recovery copies on disk: a folder for each key, with the package and its metadata. The metadata is written last
 * and removed first, so a folder with metadata has a complete copy, even if the application was killed.
 *
 * A copy that proves damaged is moved aside, where it doesn't block later copies, until it expires.
 */
export class RecoveryStore {
  readonly #folder: string;
  readonly #now: () => number;
  readonly #operations = new KeyedOperationQueue();

  constructor(folder: string, now = Date.now) {
    this.#folder = folder;
    this.#now = now;
  }

  /** Returns the copy of a key without checking its package. Expired copies are only returned with `allowExpired`. */
  summary(key: string, { allowExpired = false } = {}): Promise<FileResult<RecoveryCopy | undefined>> {
    return this.#run(key, "read", async () => {
      const copy = await this.#find(key);
      return copy && (allowExpired || !this.#isOutdated(copy)) ? copy : undefined;
    });
  }

  /** Returns the copy of a key, even an expired one, after checking that its package is valid. */
  read(key: string, check: CheckPackage): Promise<FileResult<RecoveryCopy | undefined>> {
    return this.#run(key, "read", () => this.#find(key, check));
  }

  /**
   * The path where a save stores the digest of what it is about to write into the copy's file. The folder only exists
   * while there is a copy.
   */
  savedDigestPath(key: string): string {
    return join(this.#folder, key, SAVED_DIGEST);
  }

  /** Records that the user has been offered a copy. Only the first offer counts, unless it was withdrawn. */
  noteOffer(key: string): Promise<FileResult> {
    return this.#run(key, "write", async () => {
      const copy = await this.#find(key);
      if (!copy || copy.metadata.offeredAt !== undefined) return undefined;
      // If the clock was reset to an early date, the copy would expire as soon as the clock is right again.
      const offeredAt = Math.max(this.#now(), copy.metadata.createdAt);
      return this.#writeMetadata({ ...copy.metadata, offeredAt });
    });
  }

  /** Marks a copy as not offered yet. */
  withdrawOffer(key: string): Promise<FileResult> {
    return this.#run(key, "write", async () => {
      const copy = await this.#find(key);
      if (copy?.metadata.offeredAt === undefined) return undefined;
      return this.#writeMetadata({ ...copy.metadata, offeredAt: undefined });
    });
  }

  /** Replaces the copy of a source. If the existing copy is temporarily unreadable, it stays, and the write fails. */
  write(
    metadata: RecoveryMetadata,
    check: CheckPackage,
    writePackage: WritePackage,
  ): Promise<FileResult<RecoveryCopy>> {
    const key = recoveryKey(metadata.source);
    return this.#run(key, "write", async () => {
      await this.#find(key, check).catch(ignoreDamage);
      return this.#place(metadata, async (path) => void succeed(await writePackage(path, WRITING)));
    });
  }

  /** Moves a copy to another source, whose own copy it replaces. Returns `undefined` if there is no copy to move. */
  move(
    key: string,
    changes: Pick<RecoveryMetadata, "source"> & Partial<Pick<RecoveryMetadata, "displayName">>,
  ): Promise<FileResult<RecoveryCopy | undefined>> {
    const newKey = recoveryKey(changes.source);
    return this.#run(key, "move", async () => {
      const copy = await this.#find(key);
      if (!copy) return;
      const moved = await this.#run(newKey, "move", async () => {
        await this.#delete(newKey);
        const duplicate = (path: string) => link(copy.path, path).catch(() => copyFile(copy.path, path));
        return this.#place({ ...copy.metadata, ...changes }, duplicate);
      });
      if (moved.ok) await this.#delete(key);
      return succeed(moved);
    });
  }

  /** Returns `false` if `guard`, which is called just before the removal, returned `false`. */
  remove(key: string, guard = () => true): Promise<FileResult<boolean>> {
    return this.#run(key, "delete", async () => {
      await this.#find(key).catch(ignoreDamage);
      if (!guard()) return false;
      await this.#delete(key);
      return true;
    });
  }

  async list(report: (error: FileOperationError) => void): Promise<RecoveryCopy[]> {
    const keys = (await this.#names(report)).filter(isRecoveryKey);
    const copies: RecoveryCopy[] = [];
    for (const found of await Promise.all(keys.map((key) => this.summary(key)))) {
      if (!found.ok) report(found.error);
      else if (found.payload) copies.push(found.payload);
    }
    return copies;
  }

  /** Removes expired copies and the leftovers of unfinished writes. */
  async cleanup(isBusy: (key: string) => boolean, report: (error: FileOperationError) => void): Promise<void> {
    for (const name of await this.#names(report)) {
      const path = join(this.#folder, name);
      const damagedAt = DAMAGED.exec(name)?.[1];
      if (damagedAt && this.#hasExpired(Number(damagedAt))) {
        await rm(path, { recursive: true }).catch((error) => report(toFileOperationError(error, { path })));
      }
      if (!isRecoveryKey(name)) continue;
      const cleaned = await this.#run(name, "delete", async () => {
        const copy = await this.#find(name);
        const status = copy ? undefined : await stat(path).catch(ignoreMissing);
        if (!(copy ?? status) || isBusy(name)) return;
        if (copy ? this.#isOutdated(copy) : this.#hasExpired(status!.mtimeMs)) await this.#delete(name);
        else if (copy) await this.#clean(name, basename(copy.path));
      });
      if (!cleaned.ok) report(cleaned.error);
    }
  }

  /** Runs `work` in the queue of a key, and returns exceptions as failures. */
  #run<T>(key: string, operation: string, work: () => Promise<T>): Promise<FileResult<T>> {
    return this.#operations.run(key, async () => {
      if (!isRecoveryKey(key)) return err(new FileOperationError("INVALID_PATH", { metadata: { key } }));
      const done = await toResult(work());
      return done.ok ? done : err(toFileOperationError(done.error, { path: join(this.#folder, key), operation }));
    });
  }

  async #names(report: (error: FileOperationError) => void): Promise<string[]> {
    const path = this.#folder;
    try {
      const entries = (await readdir(path, { withFileTypes: true }).catch(ignoreMissing)) ?? [];
      return entries.filter((entry) => entry.isDirectory()).map(({ name }) => name);
    } catch (error) {
      report(toFileOperationError(error, { path, operation: "read" }));
      return [];
    }
  }

  async #find(key: string, check?: CheckPackage): Promise<RecoveryCopy | undefined> {
    const stored = await FileSystem.readJson(join(this.#folder, key, METADATA));
    if (!stored.ok && stored.error.code === "FILE_NOT_FOUND") return;
    if (!stored.ok && !stored.error.isDamage()) throw stored.error;
    const parsed = v.safeParse(recoveryMetadata, stored.ok && stored.payload);
    if (!parsed.success) throw await this.#moveAside(key, "Invalid recovery metadata");
    const copy = this.#describe(parsed.output);
    if (copy.key !== key) throw await this.#moveAside(key, "Recovery identity mismatch");
    const isThere = await stat(copy.path).catch(ignoreMissing);
    if (!isThere || (check && !succeed(await check(copy.path)))) throw await this.#moveAside(key, "Damaged package");
    const savedDigest = await readFile(this.savedDigestPath(key), "utf8").catch(ignoreMissing);
    return { ...copy, savedDigest };
  }

  async #moveAside(key: string, reason: string): Promise<FileOperationError> {
    const path = join(this.#folder, `damaged-${this.#now()}-${key}`);
    await rename(join(this.#folder, key), path);
    return new FileOperationError("FILE_CORRUPTED", { path, operation: "read", metadata: { reason } });
  }

  async #place(metadata: RecoveryMetadata, putPackage: (path: string) => Promise<void>): Promise<RecoveryCopy> {
    const copy = this.#describe(metadata);
    const folder = join(this.#folder, copy.key);
    await mkdir(folder, { recursive: true, mode: 0o700 });
    await rm(this.savedDigestPath(copy.key), { force: true });
    await putPackage(copy.path);
    await this.#writeMetadata(metadata);
    await this.#clean(copy.key, basename(copy.path));
    return copy;
  }

  async #writeMetadata(metadata: RecoveryMetadata): Promise<undefined> {
    const path = join(this.#folder, recoveryKey(metadata.source), METADATA);
    succeed(await FileSystem.writeText(path, JSON.stringify(metadata), WRITING));
  }

  async #delete(key: string): Promise<void> {
    for (const name of [METADATA, SAVED_DIGEST]) await rm(join(this.#folder, key, name), { force: true });
    await this.#clean(key);
    await rmdir(join(this.#folder, key)).catch(ignoreMissing);
  }

  /** Deletes the packages and temporary files of a folder. All other files in it stay. */
  async #clean(key: string, kept?: string): Promise<void> {
    const folder = join(this.#folder, key);
    for (const name of (await readdir(folder).catch(ignoreMissing)) ?? []) {
      const isOwn = DOCUMENT.test(name) || isTemporaryName(name, WRITING.tempPrefix);
      if (isOwn && name !== kept) await rm(join(folder, name), { force: true });
    }
  }

  #describe(metadata: RecoveryMetadata): RecoveryCopy {
    const key = recoveryKey(metadata.source);
    return { key, metadata, path: join(this.#folder, key, `document.${metadata.format}`) };
  }

  /** A copy that was never offered doesn't expire, whatever the clock says. */
  #isOutdated({ metadata: { offeredAt } }: RecoveryCopy): boolean {
    return offeredAt !== undefined && this.#hasExpired(offeredAt);
  }

  #hasExpired(time: number): boolean {
    return this.#now() - time >= LIFETIME_MS;
  }
}

function succeed<T>(result: FileResult<T>): T {
  return unwrap(result, (error) => error);
}

function ignoreDamage(error: unknown): undefined {
  if (!(error instanceof FileOperationError && error.isDamage())) throw error;
}
