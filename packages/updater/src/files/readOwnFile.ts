import type { Stats } from "node:fs";
import type { FileHandle } from "node:fs/promises";
import { err, ok, type Result } from "@zorvy/utils";
import { FileReadError, openOwnFile, toFileReadError } from "./openOwnFile.ts";

/**
 * Reads a whole file of 1 to `maxBytes` bytes that another process might replace, link elsewhere or be writing. All the
 * updater's files are read this way. `isTrusted` may refuse a file by its owner and its permissions.
 */
export function readOwnFile(
  path: string,
  maxBytes: number,
  isTrusted?: (status: Stats) => boolean,
): Promise<Result<Buffer, FileReadError>> {
  return withFile(path, isTrusted, async (file, before) => {
    if (!before.size || before.size > maxBytes) throw new FileReadError("size", path);
    const bytes = await readRange(file, path, 0, before.size);
    const after = await file.stat();
    if (after.size !== before.size || after.mtimeMs !== before.mtimeMs) throw new FileReadError("changed", path);
    return bytes;
  });
}

/** Reads the last bytes of a log, which may grow meanwhile. */
export function readLogTail(
  path: string,
  maxBytes: number,
): Promise<Result<{ bytes: Buffer; isTruncated: boolean }, FileReadError>> {
  return withFile(path, undefined, async (file, { size }) => {
    const start = Math.max(0, size - maxBytes);
    const bytes = await readRange(file, path, start, size);
    if ((await file.stat()).size < size) throw new FileReadError("changed", path);
    return { bytes, isTruncated: start > 0 };
  });
}

async function withFile<T>(
  path: string,
  isTrusted: ((status: Stats) => boolean) | undefined,
  read: (file: FileHandle, status: Stats) => Promise<T>,
): Promise<Result<T, FileReadError>> {
  try {
    const { file, status } = await openOwnFile(path, "read", isTrusted);
    return ok(await read(file, status).finally(() => file.close()));
  } catch (error) {
    return err(toFileReadError(error, path));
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
