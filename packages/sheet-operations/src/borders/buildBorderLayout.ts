import type { Range } from "@zorvy/ranges";
import type { Edge } from "./borderSides.ts";

/** Cells of a range that are on the same edges of it. */
export interface BorderArea {
  readonly range: Range;
  readonly isOn: Readonly<Record<Edge, boolean>>;
}

/**
 * Divides a range into its corners, edges and inside: at most nine areas. Whole columns have no top and bottom, and
 * whole rows have no sides.
 */
export function buildBorderLayout([top, left, bottom, right]: Range): BorderArea[] {
  return classesOf(top, bottom).flatMap(([first, last]) =>
    classesOf(left, right).map(([start, end]) => ({
      range: [first, start, last, end] as const,
      isOn: {
        top: top >= 0 && first === top,
        bottom: top >= 0 && last === bottom,
        left: left >= 0 && start === left,
        right: left >= 0 && end === right,
      },
    })),
  );
}

function classesOf(first: number, last: number): [number, number][] {
  if (first === last) return [[first, last]];
  const inner: [number, number][] = last - first > 1 ? [[first + 1, last - 1]] : [];
  return [[first, first], ...inner, [last, last]];
}
