import { extractFormulaPaths } from "@zorvy/formulas";
import { formulaTextAt } from "@zorvy/instructions";
import { type Range, ShiftAxis, type Span, spanOf } from "@zorvy/ranges";
import { CellKind, type SpreadsheetModel, textOfRichText, type WorksheetNode } from "@zorvy/workbook";

/** The beginning of labels for totals, in all languages of the application. */
const TOTAL = /^\s*(итого|всего|(grand |sub-?)?total|(genel |ara )?toplam|барлығы|жиыны)(?!\p{L})/iu;

export function isTotalLabel(text: string): boolean {
  return TOTAL.test(text);
}

/**
 * Returns the rows, or for `X` the columns, that the formula of a cell reads in its own column, as sums do. Only
 * includes references that end at `last`.
 */
export function findSummedSpans(
  { sheetData }: Pick<WorksheetNode, "sheetData">,
  row: number,
  col: number,
  last: number,
  axis = ShiftAxis.Y,
): Span[] {
  const text = formulaTextAt(sheetData, row, col);
  if (!text?.includes(":")) return [];
  const own = axis === ShiftAxis.Y ? col : row;
  return extractFormulaPaths(text).flatMap((reference): Span[] => {
    if (reference.kind !== "range" || reference.reference !== undefined || reference.workbook !== undefined) return [];
    const path = [0, ...reference.path] as const;
    const lines = spanOf(path, axis);
    const across = spanOf(path, axis === ShiftAxis.Y ? ShiftAxis.X : ShiftAxis.Y);
    return lines[1] === last && lines[0] < last && across[0] <= own && own <= across[1] ? [lines] : [];
  });
}

/** Whether the last row of a range is a total of the rows above, and not data. */
export function endsWithTotal(model: SpreadsheetModel, sheet: number, [top, left, row, right]: Range): boolean {
  if (hasTotalLabel(model, sheet, [row, left, row, right])) return true;
  const worksheet = model.worksheet[sheet]!;
  let isTotal = false;
  worksheet.sheetData.walk([row, left, row, right], (_, col) => {
    return (isTotal = row > top && findSummedSpans(worksheet, row, col, row - 1).length > 0);
  });
  return isTotal;
}

/** Whether the first value in a row is the label of a total. */
export function hasTotalLabel({ worksheet, sst }: SpreadsheetModel, sheet: number, line: Range): boolean {
  const { sheetData } = worksheet[sheet]!;
  let isLabel = false;
  sheetData.walk(line, (row, col) => {
    if (sheetData.isFormatOnlyAt(row, col)) return false;
    const isShared = sheetData.kindAt(row, col) === CellKind.SharedString;
    const text = isShared ? textOfRichText(sst.si.at(sheetData.numberAt(row, col))) : sheetData.textAt(row, col);
    isLabel = isTotalLabel(text ?? "");
    return true;
  });
  return isLabel;
}
