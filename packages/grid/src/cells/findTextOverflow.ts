import { mergeIndexOf } from "@zorvy/sheet-operations";
import { CellKind, type WorksheetNode } from "@zorvy/workbook";
import type { LineOffsets } from "../geometry/LineOffsets.ts";

/** The columns that a text reaches over. */
export interface TextOverflow {
  readonly first: number;
  readonly last: number;
}

/**
 * How far a text goes that sticks out of its cell by so many pixels on each side. A cell with content stops it, a merged one too,
 * and the edge of the sheet. Hidden columns don't.
 */
export function findTextOverflow(
  worksheet: WorksheetNode,
  cs: LineOffsets,
  row: number,
  col: number,
  toLeft: number,
  toRight: number,
): TextOverflow {
  return { first: reach(worksheet, cs, row, col, -1, toLeft), last: reach(worksheet, cs, row, col, 1, toRight) };
}

function reach(worksheet: WorksheetNode, cs: LineOffsets, row: number, col: number, step: 1 | -1, need: number) {
  const merges = mergeIndexOf(worksheet);
  const hasMerges = worksheet.mergeCells.mergeCell.length > 0;
  let end = col;
  for (let next = col + step; need > 0 && next >= 0 && next < cs.count; next += step) {
    const size = cs.sizeOf(next);
    if (!size) continue;
    if (worksheet.sheetData.kindAt(row, next) > CellKind.Blank || (hasMerges && merges.at(row, next))) break;
    end = next;
    need -= size;
  }
  return end;
}
