import { containsCell, fromSqref, intersectRanges, type Range } from "@zorvy/ranges";
import { linkIndexOf, validationIndexOf } from "@zorvy/sheet-operations";
import { CellKind, memoizeByObject, type SpreadsheetModel } from "@zorvy/workbook";
import { externalValueProvider } from "../outside/externalValueProvider.ts";
import { findCellError } from "./findCellError.ts";

/** Checking a value can require calculating formulas, and the sheet is painted often. */
const knownErrors = memoizeByObject((_: SpreadsheetModel) => new Map<string, boolean>());

/** Returns the cells of a range that have an error, except those that are still loading. */
export function cellsWithErrors(model: SpreadsheetModel, sheet: number, range: Range): Range[] {
  const worksheet = model.worksheet[sheet]!;
  const { sheetData, hyperlinks } = worksheet;
  const known = knownErrors(model);
  const found = new Map<string, Range>();
  const check = (row: number, col: number) => {
    const key = `${sheet},${row},${col}`;
    if (!known.has(key)) {
      const error = findCellError(model, sheet, [row, col, row, col]);
      known.set(key, !!error && !("outsideError" in error && error.outsideError === "loading"));
    }
    if (known.get(key)) found.set(key, [row, col, row, col]);
  };
  sheetData.walk(range, (row, col) => {
    if (sheetData.kindAt(row, col) === CellKind.Error) check(row, col);
  });
  const rules = validationIndexOf(worksheet)
    .search(range)
    .filter(({ node }) => (node.type ?? "none") !== "none");
  const links = linkIndexOf(worksheet)
    .search(range)
    .flatMap((index) => fromSqref(hyperlinks.hyperlink[index]!.ref));
  for (const area of [...rules.flatMap(({ ranges }) => ranges), ...links]) {
    const seen = intersectRanges(area, range);
    if (seen) sheetData.walk(seen, check);
  }
  // These errors can change without a change of the workbook.
  for (const { cell } of externalValueProvider.current?.cellsWithoutValue ?? []) {
    const [on, row, col] = cell;
    if (on === sheet && containsCell(range, row, col)) found.set(cell.join(), [row, col, row, col]);
  }
  return [...found.values()];
}
