import { limitRangeToGrid, type Range } from "./Range.ts";

/** Records which cells have been processed. */
export interface ProcessedArea {
  getUnprocessed(area: Range): readonly Range[];
  markProcessed(area: Range): void;
}

/**
 * Iterates over the tiles around a range, ring by ring; each tile has the size of the range. For background work that
 * starts near the visible cells. Yields the unprocessed ranges of each tile, and ends with the first ring outside the
 * grid.
 */
export function* iterateNeighbourTiles(
  range: Range,
  { maxRows, maxColumns }: { maxRows: number; maxColumns: number },
  processed: ProcessedArea,
): Generator<readonly Range[]> {
  const [top, left, bottom, right] = limitRangeToGrid(range);
  const [height, width] = [bottom - top + 1, right - left + 1];
  if (height <= 0 || width <= 0) return;
  for (let ring = 1, isInside = true; isInside; ring++) {
    isInside = false;
    for (let down = -ring; down <= ring; down++) {
      // Between the first and the last row of a ring, only its first and last tile belong to it.
      const step = Math.abs(down) === ring ? 1 : 2 * ring;
      for (let across = -ring; across <= ring; across += step) {
        const [y, x] = [down * height, across * width];
        const tile: Range = [
          Math.max(0, top + y),
          Math.max(0, left + x),
          Math.min(maxRows - 1, bottom + y),
          Math.min(maxColumns - 1, right + x),
        ];
        if (tile[0] > tile[2] || tile[1] > tile[3]) continue;
        isInside = true;
        const rest = processed.getUnprocessed(tile);
        processed.markProcessed(tile);
        if (rest.length) yield rest;
      }
    }
  }
}
