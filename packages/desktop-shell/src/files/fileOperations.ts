import { unlink } from "node:fs/promises";
import {
  atomicWrite,
  callSystem,
  checkPermissions,
  checkTarget,
  type FileResult,
  FileSystem,
  type FileVersion,
  fileVersion,
  mustOverwriteInPlace,
  overwriteFile,
  readDigest,
  readStart,
  removeAbandonedFiles,
  resolveFileKey,
  retryPresets,
} from "@zorvy/files";
import { ok, unwrap } from "@zorvy/utils";

export interface FileStatus {
  version: FileVersion;
  isFolder: boolean;
}

/** Identifies a file, whatever links lead to it. */
export interface LocatedFile {
  /** Its canonical path. */
  key: string;
  /** `undefined` if the file doesn't exist. */
  version?: FileVersion;
}

/**
 * Fast operations on users' files. Each returns within seconds, even if only with a failure because the folder doesn't
 * respond.
 */
export const quickOperations = {
  async findStatus(path: string): Promise<FileResult<FileStatus>> {
    const status = await FileSystem.getStat(path, { bigint: true });
    return status.ok ? ok({ version: fileVersion(status.payload), isFolder: status.payload.isDirectory() }) : status;
  },
  locate: (path: string) =>
    answer(path, "stat", async (): Promise<LocatedFile> => {
      const [key, status] = await Promise.all([resolveFileKey(path), quickOperations.findStatus(path)]);
      return { key, version: status.ok ? status.payload.version : undefined };
    }),
  readStart,
  /** Whether the file is writable and not locked by another program. */
  mayWrite: (path: string) =>
    answer(path, "stat", async () => {
      const { writable, locked } = await checkPermissions(path, { checkWrite: true, checkLock: true });
      return writable === true && !locked;
    }),
  checkTarget: (path: string) => answer(path, "write", async () => unwrap(await checkTarget(path), (error) => error)),
  mayOnlyOverwrite: (path: string) => answer(path, "write", () => mustOverwriteInPlace(path)),
  rename: FileSystem.rename,
  remove: (path: string) => answer(path, "delete", () => unlink(path)),
  removeLeftovers: (path: string) => answer(path, "delete", () => removeAbandonedFiles(path)),
};

/** Operations whose duration depends on the size of a file. */
export const longOperations = {
  read: (path: string) => FileSystem.readBuffer(path),
  readDigest,
  write: (path: string, data: Uint8Array) => atomicWrite(path, data),
  overwrite: overwriteFile,
  /** Copies one of the application's own files to `target`, atomically and with the permissions of the source. */
  place: async (source: string, target: string) => {
    const status = await FileSystem.getStat(source);
    if (!status.ok) return status;
    const contents = await FileSystem.readBuffer(source);
    return contents.ok ? atomicWrite(target, contents.payload, { mode: status.payload.mode }) : contents;
  },
};

export type FileOperations = typeof quickOperations & typeof longOperations;

function answer<T>(path: string, operation: string, calls: () => Promise<T>) {
  return callSystem({ path, operation }, calls, retryPresets.quick);
}
