import { sum } from "@zorvy/utils";
import type { TableNode } from "@zorvy/zizove";
import { edit, trackingSwitch } from "../../editing/TrackingSwitch.ts";

/** The usual distance between the side of a cell and its text. */
export const CELL_MARGIN = 7.2;

/** No command makes a column narrower: its margins, and room for a usual letter or digit. */
export const NARROWEST_COLUMN = 2 * CELL_MARGIN + 9;

/** Gives the columns other widths, within a command. A table that asks for a width in pixels asks for theirs. */
export function setGrid(table: TableNode, grid: readonly number[] | undefined): void {
  if (!grid) trackingSwitch.plain.updateElement(table, { grid });
  else {
    edit().updateTableGrid(table, grid);
    if (table.width) edit().updateTableStyles(table, { tblW: { w: sum(grid), type: "dxa" } });
  }
  forgetAskedWidths(table);
}

/** From now on a save writes the widths of the grid for the cells, not those that they have had in the file. */
export function forgetAskedWidths(table: TableNode): void {
  trackingSwitch.plain.updateElement(table, { unsupported: { __grid: undefined } });
}

/** Narrows columns to fit some room, but none below the narrowest: then they stay wider than the room. */
export function narrowGrid(widths: readonly number[], room: number): number[] {
  const minimums = widths.map((width) => Math.min(width, NARROWEST_COLUMN));
  return shrinkProportionally(sum(widths) - room, widths, minimums);
}

/** Takes an amount off some sizes, from each in proportion to it, but off none more than leaves it its minimum. */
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
