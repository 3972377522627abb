import { mapFormulaReferences, type RangeReference, withPath } from "@zorvy/formulas";
import { boundingRange, openRange, type Range } from "@zorvy/ranges";
import { CellStore, type WorkbookDraft } from "@zorvy/workbook";
import { formulaTextAt, looseCellsOf } from "../formulas/sharedFormulas.ts";
import { cellsOf } from "../instruction/cellsOf.ts";
import type { EditInstruction, UpdateCells } from "../instruction/EditInstruction.ts";
import { SheetOp } from "../instruction/SheetOp.ts";

/** Whether an instruction only takes back what an edit has made of formulas that name its cells. */
export function restoresFormulas(step: EditInstruction): step is UpdateCells {
  return step.t === SheetOp.UpdateCells && !!step.sparse && !!step.sideEffect && !!step.rollback;
}

/**
 * The instruction that gives formulas back what a deletion has taken from their ranges. Others may have brought back cells of the
 * same ranges before, which are in the formulas that stand there now.
 */
export function fitFormulas<Step extends UpdateCells>(draft: WorkbookDraft, step: Step): Step {
  const present = draft.model.worksheet[step.path[0]]?.sheetData;
  if (!present) return step;
  const own = looseCellsOf(cellsOf(step.rows));
  let rows: CellStore | undefined;
  own.walkFormulas((row, col, formula) => {
    const v_ = withRangesOf(formula.v_, formulaTextAt(present, row, col) ?? "");
    if (v_ !== formula.v_) (rows ??= CellStore.fork(own)).setFormula(row, col, { ...formula, v_ });
  });
  return rows ? { ...step, rows } : step;
}

/** A formula whose ranges also hold what those of another one do that is the same but for these. */
function withRangesOf(formula: string, other: string): string {
  if (formula === other) return formula;
  const found: (RangeReference | undefined)[] = [];
  const withoutRanges = (text: string) =>
    mapFormulaReferences(text, (reference) => {
      if (reference.kind !== "range" && reference.kind !== "lost") return reference;
      found.push(reference.kind === "range" ? reference : undefined);
      return null;
    });
  if (withoutRanges(other) !== withoutRanges(formula)) return formula;
  return mapFormulaReferences(formula, (own) => {
    if (own.kind !== "range" && own.kind !== "lost") return own;
    const there = found.shift();
    if (own.kind === "lost" || !there || own.reference !== there.reference) return own;
    const ranges = [own.path, there.path];
    return ranges.some(hasSeveralCells) ? withPath(own, openRange(boundingRange(ranges)!)) : own;
  });
}

function hasSeveralCells([top, left, bottom, right]: Range): boolean {
  return bottom > top || right > left;
}
