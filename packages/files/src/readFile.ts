import { constants } from "node:buffer";
import { type FileHandle, open } from "node:fs/promises";
import { err, ok } from "@zorvy/utils";
import { FileOperationError } from "./errors/FileOperationError.ts";
import { toFileOperationError } from "./errors/toFileOperationError.ts";
import { type Attempt, type FileResult, type RetryConfig, withRetry } from "./withRetry.ts";

export interface ReadOptions {
  /** Larger files are refused before anything is read. */
  maxBytes?: number;
  retry?: Partial<RetryConfig>;
}

/** What one system call reads. Between two of them the read shows that it gets on. */
const PIECE = 8 * 1024 * 1024;

/** Reads a whole file. */
export function readBuffer(path: string, { maxBytes, retry }: ReadOptions = {}): Promise<FileResult<Buffer>> {
  return withRetry(async (attempt) => {
    try {
      const file = await open(path, "r");
      return ok(await readAll(file, path, maxBytes, attempt).finally(() => file.close()));
    } catch (error) {
      return err(toFileOperationError(error, { path, operation: "read" }));
    }
  }, retry);
}

/** Reads a file as UTF-8. */
export async function readText(path: string, options?: ReadOptions): Promise<FileResult<string>> {
  const contents = await readBuffer(path, options);
  return contents.ok ? ok(contents.payload.toString("utf8")) : contents;
}

/** Reads a file of JSON. Its value can be anything: check it. */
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
    // Another program has just cut the file short.
    if (!bytesRead) break;
    length += bytesRead;
    attempt.progress();
  }
  return contents.subarray(0, length);
}
