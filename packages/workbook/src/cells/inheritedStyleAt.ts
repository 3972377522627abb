import { countLeading } from "@zorvy/utils";
import type { RowProperties } from "../model/Cells.ts";
import type { ColumnNode, WorksheetNode } from "../model/PartNode.ts";

/** Returns the record of a column, which it may share with adjacent ones. */
export function columnRecordAt({ cols }: Pick<WorksheetNode, "cols">, col: number): ColumnNode | undefined {
  const column = cols.col[countLeading(cols.col, ({ min = 0 }) => min <= col + 1) - 1];
  return column && (column.max ?? 0) > col ? column : undefined;
}

/** The `s` of a row is only valid together with `customFormat`. */
export function rowStyleOf(row: RowProperties | undefined): number | undefined {
  return row?.customFormat ? (row.s ?? 0) : undefined;
}

/** Returns the format of a position without a cell. */
export function inheritedStyleAt(worksheet: WorksheetNode, row: number, col: number): number {
  return rowStyleOf(worksheet.sheetData.rowProperties(row)) ?? columnRecordAt(worksheet, col)?.style ?? 0;
}
