import { SheetOp } from "@zorvy/instructions";
import type { Range, Span } from "@zorvy/ranges";
import type { WorksheetNode } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { expandOutlineGroups } from "../lines/expandOutlineGroups.ts";
import { appendSpan } from "../lines/spans.ts";
import { updateLineProperties } from "../lines/updateLineProperties.ts";
import { ColumnCells } from "./ColumnCells.ts";
import type { FilterColumnNode } from "./FilterColumnModel.ts";
import { rowTestOf } from "./rowTestOf.ts";

/**
 * Hides the rows of a filter that don't match the conditions of all columns, and shows the others except for rows that
 * the user has hidden. `isFirst` means that the filter had no conditions before, so that all hidden rows were hidden by
 * the user.
 */
export function setVisibleRows(
  context: InstructionContext,
  sheet: number,
  range: Range,
  columns: readonly FilterColumnNode[],
  isFirst = false,
): void {
  const worksheet = context.worksheet(sheet);
  const body = rowsBelowHeader(worksheet, range);
  const tests = columns.map((column) =>
    rowTestOf(new ColumnCells(context.model, context.host, sheet, range[1] + (column.colId ?? 0), body), column),
  );
  const shown: Span[] = [];
  updateLineProperties(context, SheetOp.UpdateRows, sheet, body, (row) => {
    const { hidden = false, isHiddenByUser = false } = worksheet.sheetData.rowProperties(row) ?? {};
    const passes = tests.every((test) => test(row));
    const keepsHidden = hidden && (isFirst || isHiddenByUser);
    const next = { hidden: !passes || keepsHidden, isHiddenByUser: keepsHidden };
    if (next.hidden === hidden && next.isHiddenByUser === isHiddenByUser) return undefined;
    if (!next.hidden) appendSpan(shown, row);
    return [
      ["hidden", next.hidden || null],
      ["isHiddenByUser", next.isHiddenByUser || null],
    ];
  });
  expandOutlineGroups(context, sheet, "rows", shown);
}

/** Returns the rows below the header. For whole columns, they end with the used range or the last hidden row. */
export function rowsBelowHeader({ sheetData }: WorksheetNode, range: Range): Span {
  let last = Math.min(range[2], sheetData.usedArea?.[2] ?? -1);
  sheetData.walkRows(last + 1, range[2], (row, { hidden }) => {
    if (hidden) last = row;
  });
  return [range[0] + 1, last];
}
