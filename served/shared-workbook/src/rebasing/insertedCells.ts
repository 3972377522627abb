import { extractFormulaPaths } from "@zorvy/formulas";
import { cellsAfterStep, type EditInstruction, mapContent, SheetNames, SheetOp } from "@zorvy/instructions";
import { type CellShift, containsSpan, fromA1Text, otherAxis, type RangePath, spanOf } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { isFormulaField, isSource, rangesIn } from "./followedFields.ts";

/** The insertions among some steps, with the places that their cells have at last. */
export function insertedBy(
  steps: readonly EditInstruction[],
  isMeant: (step: CellShift) => boolean = () => true,
): readonly CellShift[] {
  return steps.flatMap((step, at) => {
    if (step.t !== SheetOp.InsertCells || !isMeant(step)) return [];
    const path = steps
      .slice(at + 1)
      .reduce((place: RangePath | null, next) => place && cellsAfterStep(place, next), step.path);
    return path ? [{ t: step.t, md: step.md, path }] : [];
  });
}

/** Whether a formula on a sheet reads some of the inserted cells together with others. */
export function readsInserted(
  formula: string,
  ownSheet: number,
  sheets: SheetNames,
  inserted: readonly CellShift[],
): boolean {
  return extractFormulaPaths(formula).some((reference) => {
    const sheet = reference.kind === "range" ? sheets.sheetOf(reference, ownSheet) : -1;
    return reference.kind === "range" && sheet >= 0 && liesAround([sheet, ...reference.path], inserted);
  });
}

/** Whether what a step says of the cells on which an element lies, or which it reads, has some of the inserted ones among others. */
export function hasInserted(model: SpreadsheetModel, step: EditInstruction, inserted: readonly CellShift[]): boolean {
  if (!inserted.length) return false;
  const sheets = SheetNames.of(model);
  const own = step.path[0] === "worksheet" ? Number(step.path[1]) : -1;
  let has = false;
  mapContent(step, (name, value, trail) => {
    if (isFormulaField(trail, value)) has ||= readsInserted(value, own, sheets, inserted);
    else if (isSource(trail, value)) {
      const range = fromA1Text(value.ref ?? "");
      const sheet = value.sheet === undefined ? own : sheets.names.indexOf(value.sheet);
      has ||= !!range && liesAround([sheet, ...range], inserted);
    } else has ||= rangesIn(name, value, trail).some((range) => liesAround([own, ...range], inserted));
    return value;
  });
  return has;
}

function liesAround(path: RangePath, inserted: readonly CellShift[]): boolean {
  return inserted.some(({ path: other, md }) => {
    const [span, own] = [spanOf(path, md), spanOf(other, md)];
    const isWider = span[0] < own[0] || span[1] > own[1];
    const across = otherAxis(md);
    return (
      path[0] === other[0] &&
      isWider &&
      containsSpan(span, own) &&
      containsSpan(spanOf(other, across), spanOf(path, across))
    );
  });
}
