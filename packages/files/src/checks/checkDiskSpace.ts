import { statfs } from "node:fs/promises";
import { dirname, sep } from "node:path";
import { callSystem } from "../callSystem.ts";
import { type FileResult, retryPresets } from "../withRetry.ts";

/** The room on a volume, in bytes. */
export interface DiskSpace {
  total: number;
  free: number;
  used: number;
  /** Whole numbers; 0 for a volume that reports no size. */
  percentUsed: number;
  hasEnoughSpace: boolean;
}

/** Measures the volume that holds a file; a path that ends with a separator names the folder to measure. */
export function checkDiskSpace(path: string, requiredSpace: number): Promise<FileResult<DiskSpace>> {
  const measure = async () => {
    const { blocks, bavail, bsize } = await statfs(path.endsWith(sep) ? path : dirname(path));
    const [total, free] = [blocks * bsize, bavail * bsize];
    const used = total - free;
    // Some network and virtual volumes report no size at all. They are full only when a write says so.
    const hasEnoughSpace = free >= requiredSpace || !blocks;
    return { total, free, used, percentUsed: total ? Math.floor((used * 100) / total) : 0, hasEnoughSpace };
  };
  return callSystem({ path, requiredSpace }, measure, retryPresets.quick);
}
