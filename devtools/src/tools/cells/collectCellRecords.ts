/*
 * Gathers for the cells of a range their stored content, their displayed text and the style parts
 * they refer to, as plain objects. The sheet index must exist in the model.
 */
import { getLocale } from "@zorvy/i18n";
import { type Range, toA1Text } from "@zorvy/ranges";
import { builtInNumberFormats, displayedTextAt } from "@zorvy/sheet-operations";
import { CellKind, type SpreadsheetModel } from "@zorvy/workbook";

/** Returns the cells of a range by their addresses, without the empty ones. */
export function collectCellRecords(model: SpreadsheetModel, sheet: number, range: Range): Record<string, object> {
  const records: Record<string, object> = {};
  model.worksheet[sheet]!.sheetData.walk(range, (row, col) => {
    records[toA1Text([row, col, row, col])] = cellRecord(model, sheet, row, col);
  });
  return records;
}

/** Parts of the style that the workbook doesn't contain are left out. */
function cellRecord(model: SpreadsheetModel, sheet: number, row: number, col: number): object {
  const cells = model.worksheet[sheet]!.sheetData;
  const { cellXfs, fills, fonts, borders, numFmts } = model.styleSheet;
  const style = cells.styleAt(row, col);
  const xf = style === undefined ? undefined : cellXfs.xf[style];
  // An index of -1 finds nothing, so a missing style or id gives undefined, and the filter below
  // drops that part. `numFmtId` has no such default because it is an id to search for, first among
  // the workbook's own formats and then among the built-in ones.
  const { fillId = -1, fontId = -1, borderId = -1, numFmtId } = xf ?? {};
  const styles = {
    xf,
    fill: fills.fill[fillId],
    font: fonts.font[fontId],
    border: borders.border[borderId],
    numFmt:
      numFmtId === undefined
        ? undefined
        : (numFmts.numFmt.find((format) => format.numFmtId === numFmtId) ?? builtInNumberFormats[numFmtId]),
  };
  // A cell without a style ends up with just `cell` and `dataCell`.
  return {
    cell: cells.cell(row, col),
    // The calculated value.
    dataCell: {
      kind: CellKind[cells.kindAt(row, col)],
      text: displayedTextAt(model, [sheet, row, col], getLocale()),
    },
    ...Object.fromEntries(Object.entries(styles).filter(([, part]) => part !== undefined)),
  };
}
