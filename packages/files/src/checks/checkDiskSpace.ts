import { statfs } from "node:fs/promises";
import { dirname, sep } from "node:path";
import { callSystem } from "../callSystem.ts";
import { type FileResult, retryPresets } from "../withRetry.ts";

/** The disk space of a volume, in bytes. */
export interface DiskSpace {
  total: number;
  free: number;
  used: number;
  /** An integer; 0 for a volume that reports no size. */
  percentUsed: number;
  hasEnoughSpace: boolean;
}

/** Returns the disk space of the volume with a file. A path that ends with a separator is a folder. */
export function checkDiskSpace(path: string, requiredSpace: number): Promise<FileResult<DiskSpace>> {
  const measure = async () => {
    const { blocks, bavail, bsize } = await statfs(path.endsWith(sep) ? path : dirname(path));
    const [total, free] = [blocks * bsize, bavail * bsize];
    const used = total - free;
    // Some network and virtual volumes report no size at all. They are assumed to have enough space until a write
    // fails.
    const hasEnoughSpace = free >= requiredSpace || !blocks;
    return { total, free, used, percentUsed: total ? Math.floor((used * 100) / total) : 0, hasEnoughSpace };
  };
  return callSystem({ path, requiredSpace }, measure, retryPresets.quick);
}
