import type { BigIntStats, Stats } from "node:fs";
import { rename as renameFile, stat } from "node:fs/promises";
import { err } from "@zorvy/utils";
import { callSystem } from "../callSystem.ts";
import { FileOperationError } from "../errors/FileOperationError.ts";
import { type FileResult, type RetryConfig, retryPresets } from "../withRetry.ts";

/**
 * Asks the file's status. With `bigint` the device and inode numbers are exact on every system: use it for
 * `isSameFile`.
 */
export function getStat(
  path: string,
  options: { bigint: true; retry?: Partial<RetryConfig> },
): Promise<FileResult<BigIntStats>>;
export function getStat(path: string, options?: { retry?: Partial<RetryConfig> }): Promise<FileResult<Stats>>;
export function getStat(
  path: string,
  { bigint = false, retry = retryPresets.quick }: { bigint?: boolean; retry?: Partial<RetryConfig> } = {},
): Promise<FileResult<Stats | BigIntStats>> {
  return callSystem<Stats | BigIntStats>({ path, operation: "stat" }, () => stat(path, { bigint }), retry);
}

type FileIdentity = Pick<BigIntStats, "dev" | "ino">;

/** Whether two statuses are of one file, which may have several paths. */
export function isSameFile(a: FileIdentity, b: FileIdentity): boolean {
  return a.dev === b.dev && a.ino === b.ino;
}

/**
 * Renames a file, but never onto another one. Changing only the case of letters works where the disk ignores case too.
 */
export async function rename(from: string, to: string): Promise<FileResult> {
  const target = await getStat(to, { bigint: true });
  if (target.ok) {
    const source = await getStat(from, { bigint: true });
    if (!source.ok || !isSameFile(source.payload, target.payload)) {
      return err(new FileOperationError("FILE_ALREADY_EXISTS", { path: to, operation: "move" }));
    }
  }
  return callSystem(
    { path: from, operation: "move" },
    async () => void (await renameFile(from, to)),
    retryPresets.quick,
  );
}

/**
 * When the file was made, in milliseconds. Where the system keeps no such time, the earlier of its last changes stands
 * for it.
 */
export function creationTimeOf({ birthtimeMs, ctimeMs, mtimeMs }: Stats): number {
  const isKept = birthtimeMs > 0 && birthtimeMs !== ctimeMs && birthtimeMs < mtimeMs;
  return isKept ? birthtimeMs : Math.min(ctimeMs, mtimeMs);
}
