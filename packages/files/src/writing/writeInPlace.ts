import { writeFile } from "node:fs/promises";
import { callSystem } from "../callSystem.ts";
import { checkPermissions } from "../checks/PermissionCheck.ts";
import type { FileResult } from "../withRetry.ts";
import type { AtomicWriteOptions, FileData } from "./atomicWrite.ts";

/** Writes over a file where it lies. What ends the process meanwhile leaves half of it: for what can be made anew. */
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
