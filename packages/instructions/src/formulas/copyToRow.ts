import { type RangeReference, RowPattern, shiftFormulaRelative } from "@zorvy/formulas";
import { cellText } from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import type { CellNode, CellStore, Cells } from "@zorvy/workbook";
import { formulaTextAt } from "./sharedFormulas.ts";

type Follow = (reference: RangeReference, row: number) => RangeReference | undefined;

/** Moves formulas that read no row but their own, as those of a column mostly do, without looking at each reference. */
export class OwnRowFormulas {
  #latest: RowPattern | undefined;

  /** Nothing for others. */
  moved(text: string, from: number, to: number, col: number): string | undefined {
    if (this.#latest?.column !== col || this.#latest.textIn(from) !== text)
      this.#latest = RowPattern.of(text, from, col);
    return this.#latest?.isOfOwnRow ? this.#latest.textIn(to) : undefined;
  }
}

/**
 * Gives a cell what stands in another row of its column. A formula reads as in a copy, but for the references that
 * `follow` knows. With `ownRows`, these are none to the formula's own row.
 */
export function copyToRow(
  cells: CellStore,
  to: number,
  col: number,
  source: Cells,
  from: number,
  follow: Follow,
  ownRows?: OwnRowFormulas,
): void {
  if (source.formulaAt(from, col)) cells.setCell(to, col, withMovedFormula(source, from, to, col, follow, ownRows));
  else cells.copyCell(to, col, source, from);
}

/**
 * It shows the result that it had in its former row until it is calculated, which is nearly always the same. Where the
 * other row has the same formula, both cells share one record: a column of them stays as it is, and takes no memory.
 */
function withMovedFormula(
  cells: Cells,
  from: number,
  to: number,
  col: number,
  follow: Follow,
  ownRows: OwnRowFormulas | undefined,
): CellNode {
  const cell = cells.cell(from, col)!;
  const { t: kind, si, ref, ...formula } = cell.f!;
  // Whatever can give several values is stored as an array, most of which fill only their own cell.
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
