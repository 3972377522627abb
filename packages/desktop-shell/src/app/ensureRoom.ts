import { statfsSync } from "node:fs";

/** Throws when the disk with this folder has less room. Some virtual disks don't tell their size, and pass. */
export function ensureRoom(folder: string, bytes: number): void {
  const { blocks, bavail, bsize } = statfsSync(folder);
  if (blocks && bavail * bsize < bytes) throw new Error(`The disk with ${folder} is full`);
}
