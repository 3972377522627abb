import { rename } from "node:fs/promises";
import { join } from "node:path";
import { syncFolder } from "../files/ownFolder.ts";
import { logUpdateWarning } from "../log/logUpdateEvent.ts";
import { lockFile } from "./lockFile.ts";
import { abandonedName, operationPaths } from "./operationPaths.ts";

/** Whether a coordinator is working on an operation now, regardless of the operation's files. */
export async function isCoordinatorAlive(userDataPath: string, operationId: string): Promise<boolean> {
  try {
    const lock = await lockFile(operationPaths(userDataPath, operationId).lock);
    await lock?.close();
    return !lock;
  } catch (error) {
    // Without a lock file, no coordinator can be working on the operation.
    logUpdateWarning("operation.lock.unavailable", error, { operationId });
    return false;
  }
}

/** Moves an operation aside that can never be completed. It is ignored under its new name. */
export async function abandonOperation(userDataPath: string, operationId: string): Promise<void> {
  const { operation, operations } = operationPaths(userDataPath, operationId);
  await rename(operation, join(operations, abandonedName(operationId)));
  await syncFolder(operations);
}
