import { type RangeReference, shiftFormulaRelative } from "@zorvy/formulas";
import { cellText } from "@zorvy/ranges";
import type { CellNode, CellStore, Cells } from "@zorvy/workbook";
import { formulaTextAt } from "./sharedFormulas.ts";

type Follow = (reference: RangeReference, row: number) => RangeReference | undefined;

/** Gives a cell what stands in another row of its column. A formula reads as in a copy, but for the references that `follow` knows. */
export function copyToRow(
  cells: CellStore,
  to: number,
  col: number,
  source: Cells,
  from: number,
  follow: Follow,
): void {
  if (source.formulaAt(from, col)) cells.setCell(to, col, withMovedFormula(source, from, to, col, follow));
  else cells.copyCell(to, col, source, from);
}

/** It has no result until it is calculated, but for an answer that has cost a request. */
function withMovedFormula(cells: Cells, from: number, to: number, col: number, follow: Follow): CellNode {
  const { v, t, ...cell } = cells.cell(from, col)!;
  const { t: kind, si, ref, ...formula } = cell.f!;
  // Whatever can give several values is stored as an array, most of which fill only their own cell.
  const isOwnArray = kind === "array" && ref === cellText(from, col);
  const text = formulaTextAt(cells, from, col)!;
  const isValid = formula.validation_ !== false;
  return {
    ...cell,
    ...((cell.ai || !isValid) && { v, t }),
    f: {
      ...formula,
      ...(isOwnArray && { t: kind, ref: cellText(to, col) }),
      v_: isValid ? shiftFormulaRelative(text, [from, col], [to, col], (reference) => follow(reference, from)) : text,
    },
  };
}
