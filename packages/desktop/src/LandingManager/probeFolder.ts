import { stat } from "node:fs/promises";
import { toFileOperationError } from "@zorvy/files";
import { withTimeout } from "@zorvy/utils";

const PROBE_LIMIT_MS = 1_000;

/** A question to a volume that hangs takes one of the process's few threads for files, so each is asked only once. */
const running = new Map<string, Promise<boolean>>();

/** Whether there is a folder at the path, if only one that can't be read. Returns nothing when its volume hangs. */
export function isDirectory(path: string): Promise<boolean | undefined> {
  const answer = running.get(path) ?? probe(path).finally(() => running.delete(path));
  running.set(path, answer);
  return withTimeout(answer, PROBE_LIMIT_MS, Error).catch(() => undefined);
}

async function probe(path: string): Promise<boolean> {
  try {
    return (await stat(path)).isDirectory();
  } catch (error) {
    const { code } = toFileOperationError(error, { path, operation: "stat" });
    return !["FILE_NOT_FOUND", "INVALID_PATH", "PATH_TOO_LONG"].includes(code);
  }
}
