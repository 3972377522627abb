import { SheetOp } from "@zorvy/instructions";
import type { Range } from "@zorvy/ranges";
import type { WorksheetNode } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { extendRuns, type Run } from "../lines/runs.ts";
import { ColumnCells } from "./ColumnCells.ts";
import type { FilterColumnNode } from "./FilterColumnModel.ts";
import { rowTestOf } from "./rowTestOf.ts";

/**
 * Hides and shows the rows below the header of a range, by whether they pass all these columns of a filter, and are
 * hidden now.
 */
export function setVisibleRows(
  context: InstructionContext,
  sheet: number,
  range: Range,
  columns: readonly FilterColumnNode[],
  mayBeSeen: (passes: boolean, isHidden: boolean, row: number) => boolean,
): void {
  const worksheet = context.worksheet(sheet);
  const body = bodyOf(worksheet, range);
  const tests = columns.map((column) =>
    rowTestOf(new ColumnCells(context.model, context.host, sheet, range[1] + (column.colId ?? 0), body), column),
  );
  const [shown, hidden]: [Run[], Run[]] = [[], []];
  for (let row = body[0]; row <= body[1]; row++) {
    const isHidden = !!worksheet.sheetData.rowProperties(row)?.hidden;
    const isSeen = mayBeSeen(
      tests.every((test) => test(row)),
      isHidden,
      row,
    );
    if (isSeen === isHidden) extendRuns(isSeen ? shown : hidden, row);
  }
  for (const [runs, value] of [
    [shown, null],
    [hidden, true],
  ] as const) {
    for (const [top, bottom] of runs)
      context.add({
        t: SheetOp.UpdateRows,
        path: [sheet, top, -1, bottom, -1],
        props: [["hidden", value]],
      });
  }
}

/** The rows below the header. A filter over whole columns ends where the sheet's cells and hidden rows do. */
export function bodyOf({ sheetData }: WorksheetNode, range: Range): Run {
  let last = Math.min(range[2], sheetData.usedArea?.[2] ?? -1);
  sheetData.walkRows(last + 1, range[2], (row, { hidden }) => {
    if (hidden) last = row;
  });
  return [range[0] + 1, last];
}
