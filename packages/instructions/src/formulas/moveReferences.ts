import { type FormulaReference, isSameName, mapFormulaReferences, replaceReferenceRange } from "@zorvy/formulas";
import {
  type CellShift,
  type Move,
  type RangePath,
  type RangeTransform,
  rangeOf,
  transformRangeForCellShift,
} from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { rangeTransformForCut } from "./rangeTransformForCut.ts";

/**
 * Returns a reference after a change, or `null` if its cells were deleted. `ownSheet` is the sheet of its formula, or
 * -1 if it is in none. A cut may move the formula to `newSheet`.
 */
export type ReferenceTransform = (
  reference: FormulaReference,
  ownSheet: number,
  newSheet?: number,
) => FormulaReference | null;

/** Returns a transformation of references to cells that move. */
export function referenceTransformOf(model: SpreadsheetModel, transform: RangeTransform): ReferenceTransform {
  const sheets = SheetNames.of(model);
  return (reference, own, newSheet) => moveReference(reference, own, sheets, transform, newSheet);
}

export function referenceTransformForShift(model: SpreadsheetModel, shift: CellShift): ReferenceTransform {
  return referenceTransformOf(model, (path) => transformRangeForCellShift(path, shift));
}

export function referenceTransformForCut(model: SpreadsheetModel, move: Move): ReferenceTransform {
  return referenceTransformOf(model, rangeTransformForCut(model, move));
}

/** Finds the sheets of references by name. */
export class SheetNames {
  readonly #indexes = new Map<string, number>();

  constructor(readonly names: readonly string[]) {}

  static of({ workbook }: SpreadsheetModel): SheetNames {
    return new SheetNames(workbook.sheets.sheet.map(({ name }) => name ?? ""));
  }

  /** Returns -1 for references to another workbook, to several sheets, or to a missing sheet. */
  sheetOf({ workbook, reference, reference2 }: FormulaReference, ownSheet: number): number {
    if (workbook !== undefined) return -1;
    if (reference === undefined) return ownSheet;
    if (reference2 !== undefined && !isSameName(reference, reference2)) return -1;
    let index = this.#indexes.get(reference);
    if (index === undefined)
      this.#indexes.set(reference, (index = this.names.findIndex((name) => isSameName(name, reference))));
    return index;
  }
}

/**
 * Returns a formula whose references are adjusted for moved cells. `newSheet` is given if the formula itself moves to
 * another sheet.
 */
export function moveReferences(
  formula: string,
  ownSheet: number,
  sheets: SheetNames,
  transform: RangeTransform,
  newSheet = ownSheet,
): string {
  return mapFormulaReferences(formula, (reference) => moveReference(reference, ownSheet, sheets, transform, newSheet));
}

export function moveReference(
  old: FormulaReference,
  ownSheet: number,
  sheets: SheetNames,
  transform: RangeTransform,
  newSheet = ownSheet,
): FormulaReference | null {
  const sheet = sheets.sheetOf(old, ownSheet);
  if (old.kind !== "range" || sheet < 0) return old;
  const path: RangePath = [sheet, old.path[0], old.path[1], old.path[2], old.path[3]];
  const moved = transform(path);
  if (!moved) return null;
  const keepsSheet = moved[0] === (old.reference === undefined ? newSheet : sheet);
  if (keepsSheet) return moved === path ? old : replaceReferenceRange(old, rangeOf(moved));
  const reference = sheets.names[moved[0]];
  return { ...old, path: rangeOf(moved), reference, reference2: old.reference2 && reference };
}
