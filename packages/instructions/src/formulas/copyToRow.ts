import { type RangeReference, RowPattern, shiftFormulaRelative } from "@zorvy/formulas";
import { cellText } from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import type { CellNode, CellStore, Cells } from "@zorvy/workbook";
import { formulaTextAt } from "./sharedFormulas.ts";

type Follow = (reference: RangeReference, row: number) => RangeReference | undefined;

/** Moves formulas that only refer to their own row, as most columns of formulas do, without parsing each one. */
export class SameRowFormulas {
  #latest: RowPattern | undefined;

  /** Returns `undefined` for other formulas. */
  moved(text: string, from: number, to: number, col: number): string | undefined {
    if (this.#latest?.column !== col || this.#latest.textIn(from) !== text)
      this.#latest = RowPattern.of(text, from, col);
    return this.#latest?.isOfOwnRow ? this.#latest.textIn(to) : undefined;
  }
}

/**
 * Copies a cell from another row of the same column. References of a formula are adjusted as in a copy, except for
 * those that `follow` returns. With `ownRows`, `follow` returns none to the formula's own row.
 */
export function copyToRow(
  cells: CellStore,
  to: number,
  col: number,
  source: Cells,
  from: number,
  follow: Follow,
  ownRows?: SameRowFormulas,
): void {
  if (source.formulaAt(from, col)) cells.setCell(to, col, withMovedFormula(source, from, to, col, follow, ownRows));
  else cells.copyCell(to, col, source, from);
}

/**
 * Returns the copied cell. It keeps its previous result, which is nearly always correct, until it is calculated. If the
 * target row already has the same formula, both cells share one object, so that a column of equal formulas takes no
 * additional memory.
 */
function withMovedFormula(
  cells: Cells,
  from: number,
  to: number,
  col: number,
  follow: Follow,
  ownRows: SameRowFormulas | undefined,
): CellNode {
  const cell = cells.cell(from, col)!;
  const { t: kind, si, ref, ...formula } = cell.f!;
  // Formulas that could return several values are stored as arrays, most of which only fill their own cell.
  const isOwnArray = kind === "array" && ref === cellText(from, col);
  const text = formulaTextAt(cells, from, col)!;
  const isValid = formula.validation_ !== false;
  const movedText = () =>
    ownRows?.moved(text, from, to, col) ??
    shiftFormulaRelative(text, [from, col], [to, col], (reference) => follow(reference, from));
  const moved = {
    ...formula,
    ...(isOwnArray && { t: kind, ref: cellText(to, col) }),
    v_: isValid ? movedText() : text,
  };
  const present = cells.formulaAt(to, col);
  return { ...cell, f: isEqual(present, moved) ? present : moved };
}
