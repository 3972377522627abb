import type { CellPath } from "@zorvy/ranges";
import { CellKind } from "./Cells.ts";
import type { RichTextNode } from "./PartNode.ts";
import type { SpreadsheetModel } from "./SpreadsheetModel.ts";

/**
 * Returns the text of a cell that contains character formatting, whether it is an inline or a shared string. Returns
 * `undefined` for all other cells.
 */
export function richTextAt(
  { worksheet, sst }: SpreadsheetModel,
  [sheet, row, col]: CellPath,
): RichTextNode | undefined {
  const cells = worksheet[sheet]!.sheetData;
  const kind = cells.kindAt(row, col);
  const text = kind === CellKind.SharedString ? sst.si.at(cells.numberAt(row, col)) : undefined;
  const item = kind === CellKind.InlineString ? cells.cell(row, col)!.is : text;
  return typeof item === "object" && item.r.length ? item : undefined;
}
