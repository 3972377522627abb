import { statfsSync } from "node:fs";

/** Throws if the disk with this folder has less free space. Virtual disks that don't report their size are accepted. */
export function ensureFreeSpace(folder: string, bytes: number): void {
  const { blocks, bavail, bsize } = statfsSync(folder);
  if (blocks && bavail * bsize < bytes) throw new Error(`The disk with ${folder} is full`);
}
