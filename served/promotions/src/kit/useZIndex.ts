import { useLayoutEffect, useState } from "react";

const FACTOR = 1000;
/** The used values of `z-index` by level. The first value of each level is its unused base. */
const levels = new Map<number, number[]>();

export function captureZIndex(level: number): number {
  const taken = levels.get(level) ?? [(level + 1) * FACTOR];
  levels.set(level, taken);
  const next = taken.at(-1)! + 1;
  taken.push(next);
  return next;
}

export function releaseZIndex(level: number, number: number): void {
  const taken = levels.get(level) ?? [];
  const index = taken.indexOf(number);
  if (index > 0) taken.splice(index, 1);
}

/**
 * Returns a `z-index` above everything that was opened before on the same and lower levels. Returns `undefined` without
 * a level.
 */
export function useZIndex(level: number | undefined): number | undefined {
  const [number, setNumber] = useState<number>();
  useLayoutEffect(() => {
    if (level === undefined) return undefined;
    const captured = captureZIndex(level);
    setNumber(captured);
    return () => releaseZIndex(level, captured);
  }, [level]);
  return number;
}
