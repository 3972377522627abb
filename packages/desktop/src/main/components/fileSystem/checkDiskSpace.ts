import { statfs } from "node:fs/promises";
import { dirname, sep } from "node:path";
import { err, ok } from "@zorvy/utils";
import { toFileOperationError } from "./toFileOperationError.ts";
import type { FileResult } from "./withRetry.ts";

/** The room on a volume, in bytes. */
export interface DiskSpace {
  total: number;
  free: number;
  used: number;
  percentUsed: number;
  hasEnoughSpace: boolean;
  requiredSpace: number;
}

/** Measures the volume that holds a file; a path that ends with a separator names the folder to measure. */
export async function checkDiskSpace(path: string, requiredSpace = 0): Promise<FileResult<DiskSpace>> {
  try {
    const { blocks, bavail, bsize } = await statfs(path.endsWith(sep) ? path : dirname(path));
    const total = blocks * bsize;
    const free = bavail * bsize;
    const used = total - free;
    return ok({
      total,
      free,
      used,
      percentUsed: total ? Math.floor((used * 100) / total) : 0,
      // Some network and virtual volumes report no size at all. They are full only when a write says so.
      hasEnoughSpace: free >= requiredSpace || total === 0,
      requiredSpace,
    });
  } catch (error) {
    return err(toFileOperationError(error, { path, requiredSpace }));
  }
}
