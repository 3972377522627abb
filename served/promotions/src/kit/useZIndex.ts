import { useLayoutEffect, useState } from "react";

const FACTOR = 1000;
/** The numbers in use, by their level. The first of each belongs to nobody. */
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
 * Puts something over all that was opened before it on its level, and on lower ones. Without a level the style sheet
 * decides.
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
