import { CellLooks, type FormattedText, toFormattedText } from "@zorvy/grid";
import type { CellPath } from "@zorvy/ranges";
import { CellKind, type SpreadsheetModel } from "@zorvy/workbook";

/** The text of a cell that has fonts of its own in it. Nothing for any other cell. */
export function getRichEditText(model: SpreadsheetModel, [sheet, row, col]: CellPath): FormattedText | undefined {
  const cells = model.worksheet[sheet]!.sheetData;
  if (cells.formulaAt(row, col)) return undefined;
  const isShared = cells.kindAt(row, col) === CellKind.SharedString;
  const text = isShared ? model.sst.si.at(cells.numberAt(row, col)) : cells.cell(row, col)?.is;
  return typeof text === "object" && text.r.length ? toFormattedText(CellLooks.of(model).source, text) : undefined;
}
