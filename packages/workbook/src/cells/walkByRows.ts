import type { Range } from "@zorvy/ranges";
import type { CellColumn } from "./CellColumn.ts";

/** The number of rows for which blocks are looked up together. */
const BAND = 128;

interface Piece {
  readonly col: number;
  readonly start: number;
  readonly end: number;
  readonly tags: Uint32Array;
}

/** Visits the cells of a range row by row, and skips rows without blocks. The range must not contain -1. */
export function walkByRows(
  columns: readonly (CellColumn | undefined)[],
  [top, left, bottom, right]: Range,
  visit: (row: number, col: number) => boolean | void,
  backwards: boolean,
): void {
  const step = backwards ? -1 : 1;
  for (let row = backwards ? bottom : top; row >= top && row <= bottom; ) {
    const first = backwards ? Math.max(row - BAND, top) : row;
    const last = backwards ? row : Math.min(row + BAND, bottom);
    const pieces: Piece[] = [];
    // The nearest rows above and below the band that have blocks.
    let above = -1;
    let below = bottom + 1;
    for (let col = left; col <= right && col < columns.length; col++) {
      const column = columns[col];
      if (!column) continue;
      for (let index = Math.max(column.indexAt(first - 1), 0); index < column.starts.length; index++) {
        const start = column.starts[index]!;
        const { tags, length } = column.blocks[index]!;
        const end = start + length;
        if (start < first) above = Math.max(above, Math.min(end, first) - 1);
        if (start <= last && end > first) pieces.push({ col, start, end, tags });
        if (end <= last + 1) continue;
        below = Math.min(below, Math.max(start, last + 1));
        break;
      }
    }
    if (backwards) pieces.reverse();
    for (; pieces.length > 0 && row >= first && row <= last; row += step) {
      for (const { col, start, end, tags } of pieces) {
        if (row >= start && row < end && tags[row - start] !== 0 && visit(row, col) === true) return;
      }
    }
    row = backwards ? above : below;
  }
}
