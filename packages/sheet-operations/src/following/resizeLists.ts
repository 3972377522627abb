import { type FormulaReference, isSameName, withRange } from "@zorvy/formulas";
import {
  columnName,
  containsSpan,
  isOneCell,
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
import type { Home } from "./Change.ts";
import { EditedField } from "./EditedField.ts";
import { followPlaces } from "./followChange.ts";
import { filterNameOf, nameFilterRange } from "./nameFilterRange.ts";
import { sheetFormulas, workbookFormulas } from "./places.ts";
import { rewriteEachFormula } from "./rewriteCellFormulas.ts";

/** The rows or columns of a list, and those that it has now. */
export type ResizedList = readonly [old: Span, next: Span];

/**
 * Lets all that reads a list from end to end go on doing that when it has got more rows, or columns: formulas, names,
 * charts and the sources of pivot tables. `area` tells over which columns, or rows, the lists lie.
 */
export function resizeLists(
  context: InstructionContext,
  area: RangePath,
  axis: ShiftAxis,
  lists: readonly ResizedList[],
): void {
  const reference = referenceToLists(context.model, area, axis, lists);
  // Most formulas of a large workbook read something else, as a look at their texts shows.
  const ends = [...new Set(lists.map(([[, last]]) => (axis === "Y" ? `${last + 1}` : columnName(last))))];
  const mayRead = (text: string) => ends.some((end) => text.includes(end));

  followPlaces([new EditedField(context, ["workbook"])], workbookFormulas, { reference });
  followPlaces(new EditedField(context).each("worksheet.*"), sheetFormulas, { reference });
  rewriteEachFormula(context, { reference }, mayRead);
  // A filter may have the cells of such a list, and keeps them.
  if (filterNameOf(context, area[0])) nameFilterRange(context, area[0]);
}

/** Returns what a reference becomes that reads one of the lists from end to end. */
function referenceToLists(
  model: SpreadsheetModel,
  area: RangePath,
  axis: ShiftAxis,
  lists: readonly ResizedList[],
): (old: FormulaReference, home: Home) => FormulaReference {
  const [sheet] = area;
  const sheetName = model.workbook.sheets.sheet[sheet]!.name;
  const [across, end] = [otherAxis(axis), axis === "Y" ? 2 : 3];
  return (old, [ownSheet, ...cell]) => {
    if (old.kind !== "range" || old.workbook !== undefined || old.reference2 !== undefined) return old;
    if (old.reference === undefined ? ownSheet !== sheet : !isSameName(old.reference, sheetName)) return old;
    // Without a cell of its own, a formula means other cells wherever it is used.
    if (cell[0] === undefined && !old.absMap.every(Boolean)) return old;
    const path: RangePath = [sheet, ...old.path];
    const lines = spanOf(path, axis);
    // A single line is no list, even if there is only one.
    if ((lines[0] === lines[1] && !isRangeOfOne(old)) || !containsSpan(spanOf(area, across), spanOf(path, across)))
      return old;
    // The last line of a list may have a running total, which ends there on purpose.
    const line = cell[end - 2]!;
    if (ownSheet === sheet && !old.absMap[end] && line === lines[1]) return old;
    const list = lists.find(([[first, last]]) => first === lines[0] && last === lines[1]);
    return list ? withRange(old, rangeOf(withSpan(path, axis, list[1]))) : old;
  };
}

/**
 * Whether a reference is `B2:B2`. Nobody writes that for a cell: it is left of a list whose other rows, or columns, are
 * deleted.
 */
function isRangeOfOne(reference: FormulaReference): boolean {
  return reference.kind === "range" && !reference.isCell && isOneCell(reference.path);
}
