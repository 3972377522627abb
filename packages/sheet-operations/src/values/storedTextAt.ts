import type { CellPath } from "@zorvy/ranges";
import { CellKind, type SpreadsheetModel, textOfRichText } from "@zorvy/workbook";

/** The value of a cell as a text, without its number format. */
export function storedTextAt({ worksheet, sst }: SpreadsheetModel, [sheet, row, col]: CellPath): string {
  const cells = worksheet[sheet]!.sheetData;
  const kind = cells.kindAt(row, col);
  if (kind === CellKind.Number) return `${cells.numberAt(row, col)}`;
  if (kind === CellKind.Boolean) return cells.numberAt(row, col) ? "TRUE" : "FALSE";
  if (kind === CellKind.SharedString) return textOfRichText(sst.si.at(cells.numberAt(row, col)));
  return cells.textAt(row, col) ?? "";
}
