import type { CellPath } from "@zorvy/ranges";
import { CellKind, type Cells, type SpreadsheetModel, textOfRichText } from "@zorvy/workbook";

/** Returns the value of a cell as text, without its number format. */
export function storedTextAt(model: SpreadsheetModel, [sheet, row, col]: CellPath): string {
  return storedTextIn(model, model.worksheet[sheet]!.sheetData, row, col);
}

/** Returns the same text for a cell that isn't on a sheet. */
export function storedTextIn({ sst }: SpreadsheetModel, cells: Cells, row: number, col: number): string {
  const kind = cells.kindAt(row, col);
  if (kind === CellKind.Number) return `${cells.numberAt(row, col)}`;
  if (kind === CellKind.Boolean) return cells.numberAt(row, col) ? "TRUE" : "FALSE";
  if (kind === CellKind.SharedString) return textOfRichText(sst.si.at(cells.numberAt(row, col)));
  return cells.textAt(row, col) ?? "";
}
