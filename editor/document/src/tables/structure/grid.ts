import { sum } from "@zorvy/utils";
import type { TableNode } from "@zorvy/zizove";
import { edit, trackingSwitch } from "../../editing/TrackingSwitch.ts";

/** The default distance between the side of a cell and its text. */
export const CELL_MARGIN = 7.2;

/** Minimum width for resized columns: two margins and one typical character. */
export const MIN_COLUMN_WIDTH = 2 * CELL_MARGIN + 9;

/** Sets the column widths of a table, within a command. If the table has a fixed width, updates that as well. */
export function setGrid(table: TableNode, grid: readonly number[] | undefined): void {
  if (!grid) trackingSwitch.plain.updateElement(table, { grid });
  else {
    edit().updateTableGrid(table, grid);
    if (table.width) edit().updateTableStyles(table, { tblW: { w: sum(grid), type: "dxa" } });
  }
  discardCellWidths(table);
}

/** Discards the cell widths of the file, so that saving writes those of the grid. */
export function discardCellWidths(table: TableNode): void {
  trackingSwitch.plain.updateElement(table, { unsupported: { __grid: undefined } });
}

/**
 * Narrows columns to a total width. No column gets narrower than the minimum, so the result can be wider than `space`.
 */
export function narrowGrid(widths: readonly number[], space: number): number[] {
  const minimums = widths.map((width) => Math.min(width, MIN_COLUMN_WIDTH));
  return shrinkProportionally(sum(widths) - space, widths, minimums);
}

/** Narrows the widest columns to a common width, so that all fit `space`, but none below the narrowest. */
export function narrowWidestColumns(widths: readonly number[], space: number): number[] {
  let left = space;
  for (const [index, width] of widths.toSorted((a, b) => a - b).entries()) {
    const limit = left / (widths.length - index);
    if (width > limit) return widths.map((width) => Math.min(width, Math.max(limit, MIN_COLUMN_WIDTH)));
    left -= width;
  }
  return [...widths];
}

/** Reduces sizes proportionally by a total amount, but none below its minimum. */
export function shrinkProportionally(amount: number, sizes: readonly number[], minimums: readonly number[]): number[] {
  const shrunk = [...sizes];
  const roomOf = (index: number) => shrunk[index]! - minimums[index]!;
  for (let left = amount; left > 0; ) {
    const candidates = [...shrunk.keys()].filter((index) => roomOf(index) > 0);
    const share = left / sum(candidates.map((index) => shrunk[index]!));
    const constrained = candidates.filter((index) => roomOf(index) < shrunk[index]! * share);
    if (!constrained.length) return shrunk.map((size, index) => (roomOf(index) > 0 ? size * (1 - share) : size));
    left -= sum(constrained.map(roomOf));
    for (const index of constrained) shrunk[index] = minimums[index]!;
  }
  return shrunk;
}
