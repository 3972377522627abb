import type { BigIntStats, Stats } from "node:fs";
import { rename as renameFile, stat } from "node:fs/promises";
import { err } from "@zorvy/utils";
import { callSystem } from "../callSystem.ts";
import { FileOperationError } from "../errors/FileOperationError.ts";
import { type FileResult, type RetryConfig, retryPresets } from "../withRetry.ts";

/**
 * Returns a file's status. With `bigint`, the device and inode numbers are exact on every system, which `isSameFile`
 * needs.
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

/** Whether two statuses belong to the same file, which may have several paths. */
export function isSameFile(a: FileIdentity, b: FileIdentity): boolean {
  return a.dev === b.dev && a.ino === b.ino;
}

/**
 * Renames a file without replacing another one. Can change the case of letters even if the file system ignores case.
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
 * Returns the creation time of a file in milliseconds. If the system doesn't store it, returns the earlier of its last
 * changes.
 */
export function creationTimeOf({ birthtimeMs, ctimeMs, mtimeMs }: Stats): number {
  const isKept = birthtimeMs > 0 && birthtimeMs !== ctimeMs && birthtimeMs < mtimeMs;
  return isKept ? birthtimeMs : Math.min(ctimeMs, mtimeMs);
}
