import { containsCell, fromA1Text, limitRangeToGrid, type Range } from "@zorvy/ranges";
import { listViewOf, mergeIndexOf, validationIndexOf } from "@zorvy/sheet-operations";
import { CellKind, memoizeByObject, type WorksheetNode } from "@zorvy/workbook";
import type { LineOffsets } from "../geometry/LineOffsets.ts";

/** The first and last column that the text of a cell covers. */
export interface TextOverflow {
  readonly first: number;
  readonly last: number;
}

/** The header rows of filters, including those of tables. */
const filterHeadersOf = memoizeByObject((worksheet: WorksheetNode): readonly Range[] => {
  const filters = [worksheet.autoFilter, ...worksheet.tableParts.tablePart.map(({ table }) => table?.autoFilter)];
  return filters.flatMap((filter): Range[] => {
    const range = fromA1Text(filter?.ref ?? "");
    if (!range) return [];
    const [top, left, , right] = limitRangeToGrid(range);
    return [[top, left, top, right]];
  });
});

/**
 * Returns the columns that the text of a cell covers if it is wider than the cell by `toLeft` and `toRight` pixels. It
 * ends before a cell with content, a merged cell, a drop-down list with a visible button, and at the edge of the sheet,
 * but continues across hidden columns. Text in the header row of a filter and in cells with a data validation stays in
 * its cell.
 */
export function findTextOverflow(
  worksheet: WorksheetNode,
  cs: LineOffsets,
  row: number,
  col: number,
  toLeft: number,
  toRight: number,
  isPaper: boolean,
): TextOverflow {
  const validations = validationIndexOf(worksheet);
  const isInHeader = filterHeadersOf(worksheet).some((header) => containsCell(header, row, col));
  if (isInHeader || validations.intersects([row, col, row, col])) return { first: col, last: col };
  const merges = mergeIndexOf(worksheet);
  const hasMerges = worksheet.mergeCells.mergeCell.length > 0;
  const isTaken = (next: number) => {
    if (worksheet.sheetData.kindAt(row, next) > CellKind.Blank || (hasMerges && merges.at(row, next))) return true;
    const list = listViewOf(validations.search([row, next, row, next])[0]?.node);
    return list === "chip" || (list === "arrow" && !isPaper);
  };
  return { first: findOverflowEnd(cs, col, -1, toLeft, isTaken), last: findOverflowEnd(cs, col, 1, toRight, isTaken) };
}

function findOverflowEnd(
  cs: LineOffsets,
  col: number,
  step: 1 | -1,
  need: number,
  isTaken: (col: number) => boolean,
): number {
  let end = col;
  for (let next = col + step; need > 0 && next >= 0 && next < cs.count; next += step) {
    const size = cs.sizeOf(next);
    if (!size) continue;
    if (isTaken(next)) break;
    end = next;
    need -= size;
  }
  return end;
}
