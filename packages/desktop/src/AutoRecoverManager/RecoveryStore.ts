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

/** Returns whether the package at a path is whole. A failure says nothing about the package. */
export type CheckPackage = (path: string) => Promise<FileResult<boolean>>;
/** Writes the package of a copy, atomically. */
export type WritePackage = (path: string, options: AtomicWriteOptions) => Promise<FileResult<unknown>>;

const LIFETIME_MS = 30 * 24 * 60 * 60 * 1000;
const METADATA = "metadata.json";
const SAVED_DIGEST = "saved.sha256";
const DOCUMENT = /^document\.(docx|xlsx)$/;
/** The folder of a damaged copy, with the time when that was found. */
const DAMAGED = /^damaged-(\d+)-/;
const WRITING = { mode: 0o600, tempPrefix: ".recover-tmp-", retry: { maxRetries: 0 } } satisfies AtomicWriteOptions;

/**
 * The recovery copies on the disk: a folder for each key, with the package and its metadata. The metadata is written
 * last and removed first, so a folder that has it has a whole copy, wherever the application was killed.
 *
 * Whoever finds a copy damaged moves it aside, where it stands in nobody's way until it expires.
 */
export class RecoveryStore {
  readonly #folder: string;
  readonly #now: () => number;
  readonly #operations = new KeyedOperationQueue();

  constructor(folder: string, now = Date.now) {
    this.#folder = folder;
    this.#now = now;
  }

  /** The copy of a key, without a look into its package. One that has expired doesn't count, unless that is allowed. */
  summary(key: string, { allowExpired = false } = {}): Promise<FileResult<RecoveryCopy | undefined>> {
    return this.#run(key, "read", async () => {
      const copy = await this.#find(key);
      return copy && (allowExpired || !this.#isOutdated(copy)) ? copy : undefined;
    });
  }

  /** The copy of a key, however old, once its package has been found whole. */
  read(key: string, check: CheckPackage): Promise<FileResult<RecoveryCopy | undefined>> {
    return this.#run(key, "read", () => this.#find(key, check));
  }

  /**
   * Where a save notes the digest of what it is about to write into the file of a copy. Its folder is missing as long
   * as there is no copy.
   */
  savedDigestPath(key: string): string {
    return join(this.#folder, key, SAVED_DIGEST);
  }

  /** Notes that the user has been offered a copy. Only the first time counts, unless that was withdrawn. */
  noteOffer(key: string): Promise<FileResult> {
    return this.#run(key, "write", async () => {
      const copy = await this.#find(key);
      if (!copy || copy.metadata.offeredAt !== undefined) return undefined;
      // A clock that has lost its time would let the copy expire as soon as it is right again.
      const offeredAt = Math.max(this.#now(), copy.metadata.createdAt);
      return this.#writeMetadata({ ...copy.metadata, offeredAt });
    });
  }

  /** Lets a copy count as one that the user has not been offered yet. */
  withdrawOffer(key: string): Promise<FileResult> {
    return this.#run(key, "write", async () => {
      const copy = await this.#find(key);
      if (copy?.metadata.offeredAt === undefined) return undefined;
      return this.#writeMetadata({ ...copy.metadata, offeredAt: undefined });
    });
  }

  /** Replaces the copy of a source. One that can't be read just now stays, and the write fails. */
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

  /** Makes a copy that of another source, whose own copy it replaces. Returns nothing where there is none to move. */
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

  /** Returns false when the guard, which is asked at the last moment, has refused. */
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

  /** Removes what has expired, and what unfinished writes have left. */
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

  /** Runs work in the queue of a key, and returns what it throws as a failure. */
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

  /** A copy stays until the user has had the time to want it, whatever the clock says meanwhile. */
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
