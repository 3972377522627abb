import type { Stats } from "node:fs";
import type { FileHandle } from "node:fs/promises";
import { err, ok, type Result } from "@zorvy/utils";
import { logUpdateWarning } from "../log/logUpdateEvent.ts";
import { FileReadError, openOwnFile, toFileReadError } from "./openOwnFile.ts";

/**
 * Reads a whole file of 1 to `maxBytes` bytes, safely even if another process is replacing, linking or writing it. Used
 * for all files of the updater. `isTrusted` can reject a file by its owner and permissions. `closeFailure` is the log
 * event if the file can't be closed.
 */
export function readOwnFile(
  path: string,
  maxBytes: number,
  { isTrusted, closeFailure }: { isTrusted?: (status: Stats) => boolean; closeFailure?: string } = {},
): Promise<Result<Buffer, FileReadError>> {
  const read = async (file: FileHandle, before: Stats) => {
    if (!before.size || before.size > maxBytes) throw new FileReadError("size", path);
    const bytes = await readRange(file, path, 0, before.size);
    const after = await file.stat();
    if (after.size !== before.size || after.mtimeMs !== before.mtimeMs) throw new FileReadError("changed", path);
    return bytes;
  };
  return withFile(path, read, isTrusted, closeFailure);
}

/** Reads the last bytes of a log, which may grow during the call. */
export function readLogTail(
  path: string,
  maxBytes: number,
): Promise<Result<{ bytes: Buffer; isTruncated: boolean }, FileReadError>> {
  return withFile(path, async (file, { size }) => {
    const start = Math.max(0, size - maxBytes);
    const bytes = await readRange(file, path, start, size);
    if ((await file.stat()).size < size) throw new FileReadError("changed", path);
    return { bytes, isTruncated: start > 0 };
  });
}

async function withFile<T>(
  path: string,
  read: (file: FileHandle, status: Stats) => Promise<T>,
  isTrusted?: (status: Stats) => boolean,
  closeFailure = "file.close.failed",
): Promise<Result<T, FileReadError>> {
  try {
    const { file, status } = await openOwnFile(path, "read", isTrusted);
    const close = () => file.close().catch((error) => logUpdateWarning(closeFailure, error));
    return ok(await read(file, status).finally(close));
  } catch (error) {
    return err(toFileReadError(error, path, "unread"));
  }
}

async function readRange(file: FileHandle, path: string, start: number, end: number): Promise<Buffer> {
  const bytes = Buffer.alloc(end - start);
  for (let length = 0; length < bytes.length; ) {
    const { bytesRead } = await file.read(bytes, length, bytes.length - length, start + length);
    if (!bytesRead) throw new FileReadError("incomplete", path);
    length += bytesRead;
  }
  return bytes;
}
