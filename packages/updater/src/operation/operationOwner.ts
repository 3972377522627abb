import { rename } from "node:fs/promises";
import { join } from "node:path";
import { syncFolder } from "../files/ownFolder.ts";
import { logUpdateWarning } from "../log/logUpdateEvent.ts";
import { lockFile } from "./lockFile.ts";
import { abandonedName, operationPaths } from "./operationPaths.ts";

/** Whether a coordinator works on an operation right now, whatever its documents say. */
export async function isCoordinatorAlive(userDataPath: string, operationId: string): Promise<boolean> {
  try {
    const lock = await lockFile(operationPaths(userDataPath, operationId).lock);
    await lock?.close();
    return !lock;
  } catch (error) {
    // Without a lock there is nothing that a coordinator could work on.
    logUpdateWarning("operation.lock.unavailable", error, { operationId });
    return false;
  }
}

/** Puts an operation aside that can never be settled. Nobody looks for it under its new name. */
export async function abandonOperation(userDataPath: string, operationId: string): Promise<void> {
  const { operation, operations } = operationPaths(userDataPath, operationId);
  await rename(operation, join(operations, abandonedName(operationId)));
  await syncFolder(operations);
}
