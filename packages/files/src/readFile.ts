import { constants } from "node:buffer";
import { createHash } from "node:crypto";
import { type FileHandle, constants as modes, open } from "node:fs/promises";
import { err, ok } from "@zorvy/utils";
import { callSystem } from "./callSystem.ts";
import { FileOperationError } from "./errors/FileOperationError.ts";
import { type Attempt, type FileResult, type RetryConfig, retryPresets } from "./withRetry.ts";

export interface ReadOptions {
  /** Larger files are rejected before they are read. */
  maxBytes?: number;
  retry?: Partial<RetryConfig>;
}

/** Bytes per system call. Progress is reported between two calls. */
const PIECE = 8 * 1024 * 1024;

/** Opens a regular file for reading. Rejects everything else: a pipe would block until another program writes to it. */
async function openRegular(path: string): Promise<FileHandle> {
  // Without `O_NONBLOCK`, opening a pipe would already block. Windows lacks the flag, and has no pipes in folders.
  const file = await open(path, modes.O_RDONLY | (modes.O_NONBLOCK ?? 0));
  const status = await file.stat();
  if (status.isFile()) return file;
  await file.close();
  const code = status.isDirectory() ? "FILE_IS_DIRECTORY" : "UNSUPPORTED_FORMAT";
  throw new FileOperationError(code, { path, operation: "read" });
}

export function readBuffer(path: string, { maxBytes, retry }: ReadOptions = {}): Promise<FileResult<Buffer>> {
  const read = async (attempt: Attempt) => {
    const file = await openRegular(path);
    return readAll(file, path, maxBytes, attempt).finally(() => file.close());
  };
  return callSystem({ path, operation: "read" }, read, retry);
}

/** Reads up to `length` bytes from the start of a file. */
export function readStart(path: string, length: number): Promise<FileResult<Buffer>> {
  const read = async () => {
    const file = await openRegular(path);
    const { buffer, bytesRead } = await file.read(Buffer.alloc(length), 0, length, 0).finally(() => file.close());
    return buffer.subarray(0, bytesRead);
  };
  return callSystem({ path, operation: "read" }, read, retryPresets.quick);
}

/** Returns the SHA-256 of a file's contents in hexadecimal. */
export async function readDigest(path: string): Promise<FileResult<string>> {
  const contents = await readBuffer(path);
  return contents.ok ? ok(createHash("sha256").update(contents.payload).digest("hex")) : contents;
}

/** Reads a UTF-8 file. */
export async function readText(path: string, options?: ReadOptions): Promise<FileResult<string>> {
  const contents = await readBuffer(path, options);
  return contents.ok ? ok(contents.payload.toString("utf8")) : contents;
}

/** Reads a JSON file. Callers must validate the value. */
export async function readJson(path: string, options?: ReadOptions): Promise<FileResult<unknown>> {
  const text = await readText(path, options);
  if (!text.ok) return text;
  try {
    return ok(JSON.parse(text.payload));
  } catch (error) {
    const context = { path, operation: "read", metadata: { reason: "Invalid JSON" } };
    return err(new FileOperationError("FILE_CORRUPTED", context, error as Error));
  }
}

async function readAll(
  file: FileHandle,
  path: string,
  maxBytes = constants.MAX_LENGTH,
  attempt: Attempt,
): Promise<Buffer> {
  const { size } = await file.stat();
  if (size > maxBytes) throw new FileOperationError("FILE_TOO_LARGE", { path, operation: "read" });
  const contents = Buffer.allocUnsafeSlow(size);
  let length = 0;
  while (length < size) {
    const { bytesRead } = await file.read(contents, length, Math.min(PIECE, size - length), length);
    // Another program has truncated the file since it was opened.
    if (!bytesRead) break;
    length += bytesRead;
    attempt.progress();
  }
  return contents.subarray(0, length);
}
