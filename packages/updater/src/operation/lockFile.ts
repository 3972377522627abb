import { spawn } from "node:child_process";
import { once } from "node:events";
import type { FileHandle } from "node:fs/promises";
import { openOwnFile } from "../files/openOwnFile.ts";

const TAKEN = 1;

/**
 * Locks a file for as long as it stays open, here and in the programs that it is given to. The system lets go of it
 * however they end. Returns nothing when another program has still locked it after the wait.
 */
export async function lockFile(path: string, waitMs = 0): Promise<FileHandle | undefined> {
  const { file } = await openOwnFile(path, "readWrite");
  try {
    // The program locks what it inherits as its fourth stream, and that stays locked when it ends.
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
