/*
 * Trims a folder of operations by count and by total size. Entries are inspected concurrently for
 * an end time and a size, then deleted from the oldest on until both limits hold. An entry without
 * a usable end time is neither deleted nor counted, and one whose inspection throws is logged and
 * treated alike. A failing deletion, in contrast, rejects the call.
 */
import { lstat, readdir, rm } from "node:fs/promises";
import { join } from "node:path";
import { checkOwnFolder, syncFolder } from "../files/ownFolder.ts";
import { readOwnFile } from "../files/readOwnFile.ts";
import { logUpdateWarning } from "../log/logUpdateEvent.ts";
import { MAX_RESULT_BYTES, readOperationResult } from "./OperationResult.ts";
import { readFolderName } from "./operationPaths.ts";

/**
 * Removal goes on until fewer than this remain: of 25 small finished operations, 6 are removed and
 * 19 stay.
 */
const MAX_OPERATIONS = 20;
const MAX_ENTRIES = 4096;
const MAX_BYTES = 64 * 1024 * 1024;
/**
 * Stands for a size that wasn't fully measured. It exceeds the limit by itself, so removal
 * continues until that operation is gone, along with all older ones.
 */
const TOO_MUCH = MAX_BYTES + 1;

interface FinishedOperation {
  path: string;
  /** The time when it ended or was abandoned. */
  completedAt: number;
  size: number;
}

/** Removes the oldest finished operations while there are too many, or while they are too large. */
export async function removeOldOperations(operations: string): Promise<void> {
  const found = await Promise.all(
    (await readdir(operations)).map((name) =>
      inspect(operations, name).catch((error) => {
        const operationId = readFolderName(name)?.operationId;
        logUpdateWarning("operation.storage.retention.inspect.failed", error, { operationId });
      }),
    ),
  );
  // Equal times are ordered by path, so that the choice doesn't depend on the order of the
  // listing.
  const finished = found
    .filter((operation) => operation !== undefined)
    .sort((a, b) => a.completedAt - b.completedAt || (a.path < b.path ? -1 : 1));
  let count = finished.length;
  let total = finished.reduce((sum, { size }) => sum + size, 0);
  for (const { path, size } of finished) {
    if (count < MAX_OPERATIONS && total <= MAX_BYTES) break;
    await rm(path, { recursive: true });
    count--;
    total -= size;
  }
  // One sync covers all removals and is skipped if there were none.
  if (count < finished.length) await syncFolder(operations);
}

/** Returns `undefined` if the operation has no result and may still be resumed. */
async function inspect(operations: string, name: string): Promise<FinishedOperation | undefined> {
  const folder = readFolderName(name);
  if (!folder) return;
  const path = join(operations, name);
  await checkOwnFolder(path);
  const { operationId, abandonedAt } = folder;
  // The folder's name already gives the time, so an abandoned operation needs no result.
  if (abandonedAt !== undefined) return { path, completedAt: abandonedAt, size: await sizeOf(path) };
  const bytes = await readOwnFile(join(path, "result.json"), MAX_RESULT_BYTES);
  if (!bytes.ok) return;
  const result = readOperationResult(bytes.payload);
  // A result that names another operation doesn't prove that this one has ended, so the folder is
  // kept.
  if (!result.ok || result.payload.operationId !== operationId) return;
  return { path, completedAt: result.payload.completedAt, size: await sizeOf(path) };
}

/**
 * Walks the tree with a stack instead of recursion. Symbolic links count as entries but are
 * neither followed nor measured.
 */
async function sizeOf(folder: string): Promise<number> {
  const folders = [folder];
  let entries = 0;
  let size = 0;
  for (let next = folders.pop(); next !== undefined; next = folders.pop()) {
    for (const entry of await readdir(next, { withFileTypes: true })) {
      const path = join(next, entry.name);
      if (entry.isDirectory()) folders.push(path);
      if (entry.isFile()) size += (await lstat(path)).size;
      // Stops early at the 4,097th entry or above 64 MiB, which bounds the work for a huge folder.
      if (++entries > MAX_ENTRIES || size > MAX_BYTES) return TOO_MUCH;
    }
  }
  return size;
}
