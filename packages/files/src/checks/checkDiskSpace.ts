import { statfs } from "node:fs/promises";
import { dirname, sep } from "node:path";
import { err, ok } from "@zorvy/utils";
import { toFileOperationError } from "../errors/toFileOperationError.ts";
import type { FileResult } from "../withRetry.ts";

/** The room on a volume, in bytes. */
export interface DiskSpace {
  free: number;
  hasEnoughSpace: boolean;
}

/** Measures the volume that holds a file; a path that ends with a separator names the folder to measure. */
export async function checkDiskSpace(path: string, requiredSpace: number): Promise<FileResult<DiskSpace>> {
  try {
    const { blocks, bavail, bsize } = await statfs(path.endsWith(sep) ? path : dirname(path));
    const free = bavail * bsize;
    // Some network and virtual volumes report no size at all. They are full only when a write says so.
    return ok({ free, hasEnoughSpace: free >= requiredSpace || !blocks });
  } catch (error) {
    return err(toFileOperationError(error, { path, requiredSpace }));
  }
}
