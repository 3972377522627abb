import { type EditInstruction, mapContent, moveReferences, SheetNames, type UpdateElement } from "@zorvy/instructions";
import {
  boundingRange,
  type CellShift,
  type RangePath,
  toSqref,
  transformRangeForCellShift,
  uniteRanges,
} from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import { type SpreadsheetModel, valueAt } from "@zorvy/workbook";
import { withHeaders } from "./filteredColumns.ts";
import { hasSeveralCells, withRangesOf } from "./fitFormulas.ts";
import { followsCells, isFilteredColumn, isFormulaField, isSource, onlyFollows, rangesIn } from "./followedFields.ts";
import { overShift } from "./overCells.ts";
import { placeOf } from "./overElements.ts";

/**
 * Says of what lies on cells, or reads them, that it has got some back which had been deleted. Others who only let it follow the
 * cells that return would leave these out.
 */
export type GivingBack = UpdateElement & { readonly isGivingBack: true };

export function givesBack(step: EditInstruction): step is GivingBack {
  return "isGivingBack" in step;
}

export function asGivingBack<Step extends EditInstruction>(step: Step): Step {
  return { ...step, isGivingBack: true };
}

/** Whether a step says more than that its element has followed cells of the workbook that other users move to make room for some. */
export function saysMore(model: SpreadsheetModel, step: UpdateElement, shifts: readonly CellShift[]): boolean {
  const sheets = SheetNames.of(model);
  const own = step.path[0] === "worksheet" ? Number(step.path[1]) : -1;
  let followed: EditInstruction | undefined = withHeaders({ ...step, v: valueAt(model, placeOf(step)) }, () => model);
  for (const shift of shifts) {
    const follow = (path: RangePath) => transformRangeForCellShift(path, shift);
    const moved = mapContent(followed, (_, value, trail) =>
      isFormulaField(trail, value) ? moveReferences(value, own, sheets, follow) : value,
    );
    followed = overShift(moved, shift, true)?.[0];
    if (!followed) return true;
  }
  return !isEqual((followed as UpdateElement).v, step.v);
}

/** What both say together. Nothing if they are about different places. */
export function withGivenBack(own: EditInstruction, given: UpdateElement): GivingBack | undefined {
  const isSame = own.t === given.t && isEqual(placeOf(own).map(String), placeOf(given).map(String));
  if (!isSame || !onlyFollows(own)) return undefined;
  const there: unknown[] = [];
  mapContent(given, (name, value, trail) => {
    if (!followsCells(name, value, trail)) return value;
    there.push(value);
    return null;
  });
  const both = mapContent(own, (name, value, trail) =>
    followsCells(name, value, trail) ? (together(name, value, there.shift(), trail) ?? value) : value,
  );
  return asGivingBack(both) as GivingBack;
}

function together(name: string, own: unknown, given: unknown, trail: string): unknown {
  if (isFormulaField(trail, own)) return typeof given === "string" ? withRangesOf(own, given) : own;
  if (isSource(trail, own) && isSource(trail, given))
    return { ...own, ref: together("ref", own.ref, given.ref, "ref") };
  if (isFilteredColumn(trail)) return given;
  const ranges = [own, given].flatMap((value) => rangesIn(name, value, trail));
  if (!ranges.some(hasSeveralCells)) return given;
  return Array.isArray(own) ? toSqref(uniteRanges(ranges)) : toSqref([boundingRange(ranges)!])[0];
}
