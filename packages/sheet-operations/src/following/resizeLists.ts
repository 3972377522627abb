import { type FormulaReference, isSameName, replaceReferenceRange } from "@zorvy/formulas";
import {
  columnName,
  containsSpan,
  isSingleCell,
  otherAxis,
  type RangePath,
  rangeOf,
  type ShiftAxis,
  type Span,
  spanOf,
  withSpan,
} from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { sheetFormulas, workbookFormulas } from "./adjustedFields.ts";
import { adjustFields } from "./applyReferenceChange.ts";
import { EditedField } from "./EditedField.ts";
import { filterNameOf, nameFilterRange } from "./nameFilterRange.ts";
import type { FormulaHome } from "./ReferenceChange.ts";
import { rewriteEachFormula } from "./rewriteCellFormulas.ts";

/** The previous rows or columns of a data region, and the current ones. */
export type ResizedList = readonly [old: Span, next: Span];

/**
 * Updates everything that refers to a whole data region after it has got more rows or columns: formulas, names, charts
 * and the sources of pivot tables. `area` contains the columns, or rows, of the regions.
 */
export function resizeLists(
  context: InstructionContext,
  area: RangePath,
  axis: ShiftAxis,
  lists: readonly ResizedList[],
): void {
  const reference = referenceToLists(context.model, area, axis, lists);
  // Skips most formulas of a large workbook quickly, by a comparison of their text.
  const ends = [...new Set(lists.map(([[, last]]) => (axis === "Y" ? `${last + 1}` : columnName(last))))];
  const mayRead = (text: string) => ends.some((end) => text.includes(end));

  adjustFields([new EditedField(context, ["workbook"])], workbookFormulas, { reference });
  adjustFields(new EditedField(context).each("worksheet.*"), sheetFormulas, { reference });
  rewriteEachFormula(context, { reference }, mayRead);
  // The filter keeps its range, so its name has to be restored.
  if (filterNameOf(context, area[0])) nameFilterRange(context, area[0]);
}

/** Returns a function that extends references to a whole data region. */
function referenceToLists(
  model: SpreadsheetModel,
  area: RangePath,
  axis: ShiftAxis,
  lists: readonly ResizedList[],
): (old: FormulaReference, home: FormulaHome) => FormulaReference {
  const [sheet] = area;
  const sheetName = model.workbook.sheets.sheet[sheet]!.name;
  const [across, end] = [otherAxis(axis), axis === "Y" ? 2 : 3];
  return (old, [ownSheet, ...cell]) => {
    if (old.kind !== "range" || old.workbook !== undefined || old.reference2 !== undefined) return old;
    if (old.reference === undefined ? ownSheet !== sheet : !isSameName(old.reference, sheetName)) return old;
    // Without a cell of its own, a relative reference depends on where the formula is used.
    if (cell[0] === undefined && !old.absMap.every(Boolean)) return old;
    const path: RangePath = [sheet, ...old.path];
    const lines = spanOf(path, axis);
    // A reference to a single row or column isn't extended, unless it is written as a range.
    if ((lines[0] === lines[1] && !isRangeOfOne(old)) || !containsSpan(spanOf(area, across), spanOf(path, across)))
      return old;
    // A running total in the last row ends there on purpose.
    const line = cell[end - 2]!;
    if (ownSheet === sheet && !old.absMap[end] && line === lines[1]) return old;
    const list = lists.find(([[first, last]]) => first === lines[0] && last === lines[1]);
    return list ? replaceReferenceRange(old, rangeOf(withSpan(path, axis, list[1]))) : old;
  };
}

/**
 * Whether a reference is written like `B2:B2`. Nobody types that for a single cell, so it remains of a range whose
 * other rows or columns were deleted.
 */
function isRangeOfOne(reference: FormulaReference): boolean {
  return reference.kind === "range" && !reference.isCell && isSingleCell(reference.path);
}
