import {
  containsRange,
  fromA1Text,
  type Move,
  type RangeTransform,
  rangeOf,
  toA1Text,
  transformRangeForCut,
} from "@zorvy/ranges";
import type { WorkbookDraft, WritableCells } from "@zorvy/workbook";
import type { EditInstruction } from "../instruction/EditInstruction.ts";
import { FormulaMover, rangeStartingAt } from "./FormulaMover.ts";
import { moveReferences, SheetNames } from "./moveReferences.ts";
import { rangeTransformForCut } from "./rangeTransformForCut.ts";
import { unshareAll } from "./sharedFormulas.ts";

/**
 * Adjusts all formulas for cut cells that are about to be written, including those in `content`, whose references are
 * still relative to the source. Returns the instructions that restore the others.
 */
export function adjustFormulasForCut(draft: WorkbookDraft, move: Move, content: WritableCells): EditInstruction[] {
  const { srcPath, dstPath } = move;
  const sheets = SheetNames.of(draft.model);
  const references = rangeTransformForCut(draft.model, move);
  adjustCutFormulas(content, move, sheets, references);
  const cells: RangeTransform = (path) =>
    path[0] === dstPath[0] && containsRange(rangeOf(dstPath), rangeOf(path)) ? null : path;
  return new FormulaMover(sheets, { references, cells }).moveAll(draft, [srcPath[0], dstPath[0]]);
}

/** Adjusts the formulas of cut cells, whose references are still relative to the source. */
export function adjustCutFormulas(
  content: WritableCells,
  move: Move,
  sheets: SheetNames,
  follow: RangeTransform = (path) => transformRangeForCut(path, move),
): void {
  const { srcPath, dstPath } = move;
  unshareAll(content);
  content.walkFormulas((row, col, formula) => {
    const filled = fromA1Text(formula.ref ?? "");
    content.setFormula(row, col, {
      ...formula,
      ...(formula.validation_ !== false && {
        v_: moveReferences(formula.v_, srcPath[0], sheets, follow, dstPath[0]),
      }),
      ...(filled && { ref: toA1Text(rangeStartingAt(filled, row, col)) }),
    });
  });
}
