import { writeFile } from "node:fs/promises";
import { callSystem } from "../callSystem.ts";
import { checkPermissions } from "../checks/PermissionCheck.ts";
import type { FileResult } from "../withRetry.ts";
import type { AtomicWriteOptions, FileData } from "./atomicWrite.ts";

/**
 * Overwrites a file in place. If the process is interrupted, the file is incomplete, so use it only for files that can
 * be created again.
 */
export async function writeInPlace(
  path: string,
  data: FileData,
  { mode, retry }: Pick<AtomicWriteOptions, "mode" | "retry"> = {},
): Promise<FileResult<void>> {
  const permitted = (await checkPermissions(path, { checkWrite: true })).writableResult();
  return permitted.ok
    ? callSystem({ path, operation: "write" }, () => writeFile(path, data, { mode }), retry)
    : permitted;
}
