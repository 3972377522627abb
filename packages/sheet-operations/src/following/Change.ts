import { type FormulaReference, mapFormulaReferences } from "@zorvy/formulas";
import type { ReferenceTransform } from "@zorvy/instructions";
import type { CellShift, RangePath, RangeTransform } from "@zorvy/ranges";

/** Where a formula stands. The sheet is -1 for one that belongs to the whole workbook. */
export type Home = readonly [sheet: number, row?: number, col?: number];

/** Something that happens to a workbook, told by what it does to references. */
export interface Change {
  /**
   * Returns the reference itself if it stays, and null if what it names is gone. A cut may take the formula to
   * `newSheet`.
   */
  reference(reference: FormulaReference, home: Home, newSheet?: number): FormulaReference | null;
  /** Set where cells move. */
  readonly cells?: CellChange;
}

/** How the cells move in an insertion, a deletion or a cut. */
export interface CellChange {
  /** The ranges at whose sides cells part from their neighbours. */
  readonly bounds: readonly RangePath[];
  /** Where something comes to lie that lies on a range. Only a shift changes its size. */
  readonly place: RangeTransform;
  /** Missing for a cut. */
  readonly shift?: CellShift;
  /** The row or column whose formatting and rules the inserted cells get, at its position after the change. */
  readonly pattern?: RangePath;
  /** The row or column after the inserted cells, if `pattern` is before them, at its position after the change. */
  readonly next?: RangePath;
  /** Whether cells of `pattern` have a validation. A cell can only have one. */
  readonly hasValidation?: boolean;
}

/** A change in which cells move. */
export type ChangeOfCells = Change & { readonly cells: CellChange };

/** The change that a shift or a cut is. */
export function changeOfCells(transform: ReferenceTransform, cells: CellChange): ChangeOfCells {
  return { reference: (old, [sheet], newSheet) => transform(old, sheet, newSheet), cells };
}

/** A formula, without its "=", after a change. */
export function formulaAfter(change: Change, formula: string, home: Home, newSheet?: number): string {
  return mapFormulaReferences(formula, (reference) => change.reference(reference, home, newSheet));
}
