import type { BigIntStats } from "node:fs";

/** Identifies a version of a file: at least one field changes whenever the file is written or replaced. */
export interface FileVersion {
  dev: bigint;
  ino: bigint;
  size: bigint;
  mtimeNs: bigint;
}

export function fileVersion({ dev, ino, size, mtimeNs }: BigIntStats): FileVersion {
  return { dev, ino, size, mtimeNs };
}

export function isSameVersion(a: FileVersion, b: FileVersion): boolean {
  return a.dev === b.dev && a.ino === b.ino && a.size === b.size && a.mtimeNs === b.mtimeNs;
}
