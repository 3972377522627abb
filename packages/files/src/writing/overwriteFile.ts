import { open } from "node:fs/promises";
import { callSystem } from "../callSystem.ts";
import { readBuffer } from "../readFile.ts";
import { type FileVersion, fileVersion } from "../status/FileVersion.ts";
import type { Attempt, FileResult } from "../withRetry.ts";
import { writeAll } from "./writeAll.ts";

/**
 * Overwrites a file in place, for files that can't be replaced. If that fails, restores the old contents. If the
 * process is killed or the drive stops responding, the file is damaged, so `source` must be kept until this has
 * succeeded.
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
