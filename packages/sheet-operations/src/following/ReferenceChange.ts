import { type FormulaReference, mapFormulaReferences } from "@zorvy/formulas";
import type { ReferenceTransform } from "@zorvy/instructions";
import type { CellShift, RangePath, RangeTransform } from "@zorvy/ranges";

/** The location of a formula. `sheet` is -1 if it belongs to the whole workbook. */
export type FormulaHome = readonly [sheet: number, row?: number, col?: number];

/** A change of the workbook, described by its effect on references. */
export interface ReferenceChange {
  /**
   * Returns the reference after the change: the same object if it doesn't change, or `null` if its target is deleted.
   * If a cut moves the formula itself, `newSheet` is its new sheet.
   */
  reference(reference: FormulaReference, home: FormulaHome, newSheet?: number): FormulaReference | null;
  /** Set if cells move. */
  readonly cells?: CellMovement;
}

/** How cells move when they are inserted, deleted or cut. */
export interface CellMovement {
  /** Ranges at whose edges neighbouring cells are separated. */
  readonly bounds: readonly RangePath[];
  /** Returns the new position of something that is attached to a range. Only a shift changes its size. */
  readonly place: RangeTransform;
  /** `undefined` for a cut. */
  readonly shift?: CellShift;
  /** The row or column whose formatting and rules the inserted cells get, at its position after the change. */
  readonly pattern?: RangePath;
  /** The row or column after the inserted cells, if `pattern` is before them, at its position after the change. */
  readonly next?: RangePath;
  /** Whether cells of `pattern` have a validation. A cell can only have one. */
  readonly hasValidation?: boolean;
}

/** A change that moves cells. */
export type CellMovementChange = ReferenceChange & { readonly cells: CellMovement };

/** Creates the change for a shift or a cut. */
export function createCellMovementChange(transform: ReferenceTransform, cells: CellMovement): CellMovementChange {
  return { reference: (old, [sheet], newSheet) => transform(old, sheet, newSheet), cells };
}

/** Returns a formula, without its "=", after a change. */
export function adjustFormulaText(
  change: ReferenceChange,
  formula: string,
  home: FormulaHome,
  newSheet?: number,
): string {
  return mapFormulaReferences(formula, (reference) => change.reference(reference, home, newSheet));
}
