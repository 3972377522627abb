import { type EditInstruction, mapContent, SheetOp } from "@zorvy/instructions";
import {
  type CellShift,
  fromA1Text,
  fromSqref,
  limitRangeToGrid,
  toSqref,
  transformRangeForCellShift,
} from "@zorvy/ranges";
import { isPlainObject } from "@zorvy/utils";
import { type ModelPath, type SpreadsheetModel, valueAt } from "@zorvy/workbook";
import { isFilteredColumn } from "./followedFields.ts";
import { isElementInstruction, placeOf } from "./overElements.ts";

// A filter's condition has the number of its column among those of the filter. Other users may insert and delete some of these at that moment,
// so a step that waits names two places instead, as "B1 A1:C4": the column's header, and the cells of the filter. Both go with the cells.

/** Lets a step name the headers of the columns that it filters. `getModel` returns the workbook to which its bundle leads. */
export function withHeaders(step: EditInstruction, getModel: () => SpreadsheetModel): EditInstruction {
  const place = isElementInstruction(step) ? placeOf(step) : [];
  let ref = place.includes("filterColumn") ? refAt(getModel(), place) : undefined;
  return mapContent(step, (name, value, trail) => {
    if (name === "autoFilter" && isPlainObject(value)) ref = value.ref as string | undefined;
    const range = typeof value === "number" && isFilteredColumn(trail) ? fromA1Text(ref ?? "") : undefined;
    if (!range) return value;
    const [top, left] = limitRangeToGrid(range);
    const col = left + (value as number);
    return toSqref([[top, col, top, col], range]).join(" ");
  });
}

function refAt(model: SpreadsheetModel, place: ModelPath): string | undefined {
  const filter = valueAt(model, place.slice(0, place.indexOf("filterColumn"))) as { ref?: string } | undefined;
  return filter?.ref;
}

/** The same with numbers again, for a workbook. */
export function withColumnNumbers<Step extends EditInstruction>(step: Step): Step {
  return mapContent(step, (_, value, trail) => {
    if (typeof value !== "string" || !isFilteredColumn(trail)) return value;
    const [header, filter] = fromSqref(value).map(limitRangeToGrid);
    return header![1] - filter![1];
  }) as Step;
}

/** A whole filter goes without what it lets through in columns that other users delete. */
export function withoutDeletedColumns(step: EditInstruction, shift: CellShift): EditInstruction {
  if (shift.t !== SheetOp.DeleteCells) return step;
  const isLeft = ({ colId }: { readonly colId?: unknown }) =>
    fromSqref(`${colId}`).every((range) => transformRangeForCellShift([shift.path[0], ...range], shift));
  return mapContent(step, (name, value) =>
    name === "filterColumn" && Array.isArray(value) && !value.every(isLeft) ? value.filter(isLeft) : value,
  );
}
