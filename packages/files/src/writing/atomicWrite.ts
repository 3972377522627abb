import { spawn } from "node:child_process";
import { randomBytes } from "node:crypto";
import { type FileHandle, open, readlink, realpath, rename, rm, stat } from "node:fs/promises";
import { basename, dirname, join, resolve } from "node:path";
import { logger } from "@zorvy/signals";
import { err, hasErrorCode, ok, platformFlags } from "@zorvy/utils";
import { callSystem } from "../callSystem.ts";
import { checkDiskSpace } from "../checks/checkDiskSpace.ts";
import { FileOperationError } from "../errors/FileOperationError.ts";
import { ignoreMissing } from "../errors/ignoreMissing.ts";
import { type FileVersion, fileVersion } from "../status/FileVersion.ts";
import { type Attempt, type FileResult, type RetryConfig, retryPresets } from "../withRetry.ts";
import { writeAll } from "./writeAll.ts";

const COPY_LIMIT_MS = 5000;

/**
 * Copies the access list and extended attributes (such as tags) of a file to another one, as far as the volume supports
 * them. Node.js has no functions for that. Never rejects, even if the system has no `cp`.
 */
function copyAttributes(from: string, to: string): Promise<void> {
  if (!platformFlags.isLinux) return Promise.resolve();
  return new Promise((resolve) => {
    const words = ["--attributes-only", "--preserve=mode,xattr", "--", from, to];
    const program = spawn("cp", words, { stdio: "ignore", timeout: COPY_LIMIT_MS });
    program.on("error", () => resolve());
    program.on("exit", () => resolve());
  });
}

/** The contents of a file. Large ones can be passed in pieces, which are never joined in memory. */
export type FileData = Uint8Array | readonly Uint8Array[];

export interface AtomicWriteOptions {
  /** The permissions of a new file. An existing file keeps its own. */
  mode?: number;
  /** Whether an existing file also gets `mode`, and the current user as its owner. */
  replacesMode?: boolean;
  /** Skips the copying of extended attributes, which takes a separate process. For the application's own files. */
  ignoresAttributes?: boolean;
  /** Prefix of the temporary file's name. */
  tempPrefix?: string;
  /** Whether to require free space of twice the size. Default: `true`. */
  checkDiskSpace?: boolean;
  /**
   * Whether to sync the file to disk before it replaces the old one. Default: `true`. Without that, a crash could leave
   * an empty file.
   */
  fsync?: boolean;
  retry?: Partial<RetryConfig>;
}

const MAX_LINKS = 40;
const TEMP_PREFIX = ".tmp-";

/**
 * Replaces a file so that always either the old or the new contents are complete: writes a temporary file in the same
 * folder, syncs it to disk and renames it. Follows symbolic links. The new file keeps the permissions, owner and
 * attributes of the old one.
 */
export async function atomicWrite(
  path: string,
  data: FileData,
  options: AtomicWriteOptions = {},
): Promise<FileResult<{ bytesWritten: number; directorySynced: boolean; version: FileVersion }>> {
  const { mode, replacesMode, ignoresAttributes, tempPrefix = TEMP_PREFIX, fsync = true, retry } = options;
  const pieces = data instanceof Uint8Array ? [data] : data;
  const size = pieces.reduce((sum, { length }) => sum + length, 0);
  const found = await callSystem(
    { path, operation: "write" },
    async () => {
      const target = await followLinks(path);
      return { target, status: replacesMode ? undefined : await stat(target).catch(ignoreMissing) };
    },
    retry,
  );
  if (!found.ok) return found;
  const { target, status } = found.payload;
  const previous = status && { ...status, attributesPath: ignoresAttributes ? undefined : target };
  const fullDisk = options.checkDiskSpace === false ? undefined : await findFullDisk(target, size);
  if (fullDisk) return err(fullDisk.withContext({ path }));
  const folder = dirname(target);
  const temporary = join(folder, `${tempPrefix}${Date.now()}-${randomBytes(8).toString("hex")}`);

  const written = await callSystem(
    { path: temporary, operation: "write" },
    (attempt) => writeNewFile(temporary, pieces, { mode: previous?.mode ?? mode, previous, fsync }, attempt),
    retry,
  );
  if (!written.ok) return err(await removeTemporary(temporary, written.error));
  const moved = await callSystem({ path, operation: "move" }, () => rename(temporary, target), retry);
  if (!moved.ok) return err(await removeTemporary(temporary, moved.error));
  return ok({ bytesWritten: size, directorySynced: fsync && (await syncFolder(folder)), version: written.payload });
}

/** Whether this is the name of a temporary file of `atomicWrite`. */
export function isTemporaryName(name: string, tempPrefix = TEMP_PREFIX): boolean {
  return name.startsWith(tempPrefix) && /^\d+-[\da-f]{16}$/.test(name.slice(tempPrefix.length));
}

interface PreviousFile {
  mode: number;
  uid: number;
  gid: number;
  /** The path from which extended attributes are copied, if any. */
  attributesPath: string | undefined;
}

/** Requires free space of twice the size, because other programs write, too. */
async function findFullDisk(path: string, size: number): Promise<FileOperationError | undefined> {
  const space = await checkDiskSpace(path, size * 2);
  if (!space.ok) {
    logger.warn("Unable to check disk space, the file is written all the same", "desktop", { error: space.error });
    return;
  }
  if (space.payload.hasEnoughSpace) return;
  return new FileOperationError("DISK_FULL", {
    operation: "write",
    requiredSpace: size,
    availableSpace: space.payload.free,
    metadata: { detection: "pre-check" },
  });
}

/** Returns the path of a file without symbolic links. The target of the last link may be missing. */
async function followLinks(path: string, links = 0): Promise<string> {
  try {
    return await realpath(path);
  } catch (error) {
    if (!hasErrorCode(error, "ENOENT") || links > MAX_LINKS) throw error;
  }
  const folder = await realpath(dirname(path));
  const link = await readlink(path).catch((error) => {
    if (hasErrorCode(error, "EINVAL")) return;
    return ignoreMissing(error);
  });
  return link === undefined ? join(folder, basename(path)) : followLinks(resolve(folder, link), links + 1);
}

async function writeNewFile(
  path: string,
  pieces: readonly Uint8Array[],
  { mode, previous, fsync }: { mode: number | undefined; previous: PreviousFile | undefined; fsync: boolean },
  attempt: Attempt,
): Promise<FileVersion> {
  const file = await open(path, "w", mode);
  // Runs while the contents are written.
  const copying = previous?.attributesPath && copyAttributes(previous.attributesPath, path);
  try {
    await writeAll(file, pieces, attempt);
    await copying;
    if (previous) await takeOver(file, previous);
    if (fsync) await file.sync();
    return fileVersion(await file.stat({ bigint: true }));
  } finally {
    // `cp` would otherwise create the file again after a failed write has removed it.
    await copying;
    await file.close();
  }
}

/** Copies the owner and permissions of the old file, as far as the volume and the user's rights allow. */
async function takeOver(file: FileHandle, { uid, gid, mode }: PreviousFile): Promise<void> {
  const SAME_OWNER = -1;
  await file.chown(uid, gid).catch(() => file.chown(SAME_OWNER, gid).catch(() => {}));
  await file.chmod(mode).catch(() => {});
}

async function removeTemporary(path: string, error: FileOperationError): Promise<FileOperationError> {
  // If a volume doesn't respond, the file stays until `removeAbandonedFiles` finds it.
  if (error.code === "OPERATION_TIMEOUT") return error;
  const removed = await callSystem({ path, operation: "delete" }, () => rm(path, { force: true }), retryPresets.quick);
  if (removed.ok) return error;
  return error.withContext({ metadata: { ...error.context.metadata, cleanupError: removed.error } });
}

/** Syncs the new name to disk. Windows does that itself. */
async function syncFolder(path: string): Promise<boolean> {
  if (platformFlags.isWindows) return true;
  const sync = async () => {
    const folder = await open(path, "r");
    await folder.sync().finally(() => folder.close());
  };
  return (await callSystem({ path, operation: "write" }, sync)).ok;
}
