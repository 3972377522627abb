import { isWholeColumns, isWholeRows, type Range, rangeOf } from "@zorvy/ranges";
import { findDefinedName, rangesOfReference } from "@zorvy/sheet-operations";
import type { SpreadsheetModel, WorksheetNode } from "@zorvy/workbook";
import type { PrintTitles } from "./PrintPage.ts";

/** Returns the print area of a sheet, or an empty array if the file has none or an invalid one. */
export function printAreaOf(model: SpreadsheetModel, sheet: number): readonly Range[] {
  return rangesNamed(model, sheet, "_xlnm.Print_Area");
}

export function printTitlesOf(model: SpreadsheetModel, sheet: number): PrintTitles {
  const ranges = rangesNamed(model, sheet, "_xlnm.Print_Titles");
  const [rows, columns] = [ranges.find(isWholeRows), ranges.find(isWholeColumns)];
  return { rows: rows && [rows[0], rows[2]], columns: columns && [columns[1], columns[3]] };
}

/** Returns the rows and columns before which the file has manual page breaks. */
export function pageBreaksOf({ rowBreaks, colBreaks }: WorksheetNode) {
  const linesOf = (breaks: typeof rowBreaks) =>
    new Set(breaks?.brk.flatMap(({ id, man }) => (id && man ? [id] : [])) ?? []);
  return { rows: linesOf(rowBreaks), columns: linesOf(colBreaks) };
}

/** Files store these ranges under reserved names. */
function rangesNamed(model: SpreadsheetModel, sheet: number, name: string): readonly Range[] {
  const text = findDefinedName(model, name, sheet)?.v_;
  const ranges = (text && rangesOfReference(model, text, sheet)) || [];
  return ranges.filter(([own]) => own === sheet).map(rangeOf);
}
