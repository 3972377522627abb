import type { Cells } from "../model/Cells.ts";
import type { CellBlock } from "./CellBlock.ts";
import type { CellColumn } from "./CellColumn.ts";
import { CellStore } from "./CellStore.ts";
import { kindOfTag } from "./cellEntry.ts";

type Visit = (row: number, col: number) => boolean | void;

/**
 * Visits the cells whose value or formula has changed, column by column, until `visit` returns `true`. Data that both
 * stores share is skipped.
 */
export function walkChanges(before: Cells, after: Cells, visit: Visit): void {
  const { columns: former } = CellStore.partsOf(before);
  const { columns } = CellStore.partsOf(after);
  for (let col = 0; col < Math.max(former.length, columns.length); col++) {
    const [old, own] = [former[col], columns[col]];
    if (old === own) continue;
    const visitRow = (row: number) => visit(row, col);
    if (walkDifferences(own, old, isSameContent, visitRow) || walkDifferences(old, own, () => true, visitRow)) return;
  }
}

/** Whether the rows have the same properties as before, such as being hidden. */
export function hasSameRows(before: Cells, after: Cells): boolean {
  return CellStore.partsOf(before).rows === CellStore.partsOf(after).rows;
}

type ContentComparison = (block: CellBlock, at: number, other: CellBlock, otherAt: number) => boolean;

const isSameContent: ContentComparison = (block, at, other, otherAt) =>
  kindOfTag(block.tags[at]!) === kindOfTag(other.tags[otherAt]!) &&
  (block.numbers?.[at] ?? 0) === (other.numbers?.[otherAt] ?? 0) &&
  block.texts?.[at] === other.texts?.[otherAt] &&
  block.formulas?.[at] === other.formulas?.[otherAt];

/**
 * Visits the cells of a column that are missing or different in another one. Returns whether the visitor has stopped
 * it. After an insertion, these can be all cells of a sheet, so no objects are created for single cells.
 */
function walkDifferences(
  column: CellColumn | undefined,
  other: CellColumn | undefined,
  isSame: ContentComparison,
  visit: (row: number) => boolean | void,
): boolean {
  for (const [index, block] of column?.blocks.entries() ?? []) {
    const start = column!.starts[index]!;
    let twin = other?.indexAt(start) ?? -1;
    if (other?.blocks[twin] === block && other.starts[twin] === start) continue;
    for (let at = 0; at < block.length; at++) {
      if (block.tags[at] === 0) continue;
      while (other && other.starts[twin + 1]! <= start + at) twin++;
      const beside = other?.blocks[twin];
      const place = beside ? start + at - other!.starts[twin]! : 0;
      const isThere = beside && place < beside.length && beside.tags[place] !== 0;
      if ((!isThere || !isSame(block, at, beside, place)) && visit(start + at) === true) return true;
    }
  }
  return false;
}
