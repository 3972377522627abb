import { open } from "node:fs/promises";
import { callSystem } from "../callSystem.ts";
import { readBuffer } from "../readFile.ts";
import { type FileVersion, fileVersion } from "../status/FileVersion.ts";
import type { Attempt, FileResult } from "../withRetry.ts";
import { writeAll } from "./writeAll.ts";

/**
 * Writes the contents of one file over those of another, in its place: for a file that can't be replaced. When that
 * fails the old contents are put back. A process that is killed meanwhile, or a drive that stops responding, leaves a
 * damaged file, so `source` has to stay until this has succeeded.
 */
export async function overwriteFile(path: string, source: string): Promise<FileResult<FileVersion>> {
  const contents = await readBuffer(source);
  if (!contents.ok) return contents;
  const previous = await readBuffer(path);
  if (!previous.ok) return previous;
  return callSystem({ path, operation: "write" }, (attempt) =>
    replaceContents(path, contents.payload, attempt).catch(async (error) => {
      await replaceContents(path, previous.payload, attempt);
      throw error;
    }),
  );
}

async function replaceContents(path: string, contents: Buffer, attempt: Attempt): Promise<FileVersion> {
  const file = await open(path, "r+");
  try {
    await writeAll(file, [contents], attempt);
    await file.truncate(contents.length);
    await file.sync();
    return fileVersion(await file.stat({ bigint: true }));
  } finally {
    await file.close();
  }
}
