import { limitRangeToGrid, type Range } from "./Range.ts";

/** Remembers which cells somebody is done with. */
export interface ProcessedArea {
  getUnprocessed(area: Range): readonly Range[];
  markProcessed(area: Range): void;
}

/**
 * Walks away from a range in rings of tiles of its size, as for work that begins where the user looks. Of each tile it
 * hands out what nobody has processed yet. It ends with the first ring that lies outside of the grid.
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
      // Between the first and the last row of a ring only its ends belong to it.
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
