import { type FileHandle, open } from "node:fs/promises";
import { err, ok } from "@zorvy/utils";
import { toFileOperationError } from "../errors/toFileOperationError.ts";
import { readBuffer } from "../readFile.ts";
import { type FileVersion, fileVersion } from "../status/FileVersion.ts";
import type { FileResult } from "../withRetry.ts";

/**
 * Writes the contents of one file over those of another, in its place: for a file that can't be replaced. When that fails
 * the old contents are put back. A process that is killed meanwhile leaves a damaged file, so `source` has to stay until
 * this has settled.
 */
export async function overwriteFile(path: string, source: string): Promise<FileResult<FileVersion>> {
  const contents = await readBuffer(source);
  if (!contents.ok) return contents;
  const previous = await readBuffer(path);
  if (!previous.ok) return previous;
  try {
    const file = await open(path, "r+");
    try {
      await replaceContents(file, contents.payload).catch(async (error) => {
        await replaceContents(file, previous.payload);
        throw error;
      });
      return ok(fileVersion(await file.stat({ bigint: true })));
    } finally {
      await file.close();
    }
  } catch (error) {
    return err(toFileOperationError(error, { path, operation: "write" }));
  }
}

async function replaceContents(file: FileHandle, contents: Buffer): Promise<void> {
  for (let offset = 0; offset < contents.length; ) {
    offset += (await file.write(contents, offset, contents.length - offset, offset)).bytesWritten;
  }
  await file.truncate(contents.length);
  await file.sync();
}
