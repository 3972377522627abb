import { spawn } from "node:child_process";
import { once } from "node:events";
import type { FileHandle } from "node:fs/promises";
import { openOwnFile } from "../files/openOwnFile.ts";

const TAKEN = 1;

/**
 * Locks a file as long as it stays open, in this process and in those that inherit it. The system releases the lock
 * however they end. Returns `undefined` if another program still holds the lock after `waitMs`.
 */
export async function lockFile(path: string, waitMs = 0): Promise<FileHandle | undefined> {
  const { file } = await openOwnFile(path, "readWrite");
  try {
    // `flock` locks the file that it inherits as descriptor 3. The lock remains after `flock` has ended.
    const words = ["--exclusive", "--timeout", String(waitMs / 1000), "3"];
    const locking = spawn("flock", words, { stdio: ["ignore", "ignore", "ignore", file.fd] });
    const [code] = await once(locking, "exit");
    if (code === 0) return file;
    if (code !== TAKEN) throw new Error(`flock has failed with ${code}`);
  } catch (error) {
    await file.close();
    throw error;
  }
  await file.close();
  return;
}
