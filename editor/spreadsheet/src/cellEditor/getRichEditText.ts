import { CellFormatResolver, type FormattedText, toFormattedText } from "@zorvy/grid";
import type { CellPath } from "@zorvy/ranges";
import { richTextAt, type SpreadsheetModel } from "@zorvy/workbook";

/** Returns the text of a cell with rich text, or `undefined` for any other cell. */
export function getRichEditText(model: SpreadsheetModel, path: CellPath): FormattedText | undefined {
  const [sheet, row, col] = path;
  if (model.worksheet[sheet]!.sheetData.formulaAt(row, col)) return undefined;
  const text = richTextAt(model, path);
  return text && toFormattedText(CellFormatResolver.of(model).source, text);
}
