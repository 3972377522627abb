/**
 * Returns the straight-line distance between two points: (0, 0) and (3, 4) give 5.
 */
export function pointDistance(x1: number, y1: number, x2: number, y2: number): number {
  return Math.hypot(x2 - x1, y2 - y1);
}
