import { usedSize } from "./grids.ts";
import { Reference } from "./Reference.ts";

const BLOCK_ROWS = 256;
/** Shorter ranges are faster without blocks. */
const MIN_ROWS = 4 * BLOCK_ROWS;

/**
 * Divides the cells of a long column into blocks that all ranges share, and the remaining cells at both ends.
 * `SUM(A$1:A9)` in each row of a long column then takes constant time. Returns `undefined` for other ranges.
 */
export function splitIntoBlocks(cells: Reference): Reference[] | undefined {
  const [top, left, , right] = cells.range;
  const [rows] = usedSize(cells);
  if (left !== right || rows < MIN_ROWS) return undefined;
  const bottom = top + rows - 1;
  const pieces: Reference[] = [];
  for (let row = top; row <= bottom; ) {
    const end = Math.min(bottom, row - (row % BLOCK_ROWS) + BLOCK_ROWS - 1);
    pieces.push(new Reference(cells.reader, cells.sheet, [row, left, end, left]));
    row = end + 1;
  }
  return pieces;
}

/** Returns the result of `make` for a piece. Results of complete blocks are cached for all formulas. */
export function cachedForBlock<Thing>(piece: Reference, make: (cells: Reference) => Thing): Thing {
  return piece.rows === BLOCK_ROWS ? piece.reader.derived(piece, make) : make(piece);
}
