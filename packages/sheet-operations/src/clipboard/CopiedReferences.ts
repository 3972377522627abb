import { type FormulaReference, mapFormulaReferences, replaceReferenceRange } from "@zorvy/formulas";
import {
  cellMotionOf,
  type EditInstruction,
  type InstructionCommand,
  isSheetChange,
  type ReferenceTransform,
  referenceTransformForCut,
  referenceTransformOf,
  SheetOp,
  sheetIndexAfter,
} from "@zorvy/instructions";
import { type Range, ShiftAxis, transformRangeForCut } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { sheetRemoval, sheetRenaming } from "../following/sheetChanges.ts";

interface Step {
  readonly step: EditInstruction;
  readonly reference: ReferenceTransform | undefined;
}

/** Updates formulas whose own cells no longer exist, so that they continue to refer to the same cells. */
export class CopiedReferences {
  readonly #steps: Step[] = [];

  /** To be called with each command that is applied to the workbook. */
  note(model: SpreadsheetModel, { bundle }: InstructionCommand): void {
    for (const step of bundle) {
      const reference = referenceBehind(model, step);
      if (reference || isSheetChange(step)) this.#steps.push({ step, reference });
    }
  }

  /** Returns the current text of a formula. Its relative rows and columns still count from its original cell. */
  follow(formula: string, sheet: number): string {
    return mapFormulaReferences(formula, (old) => this.#follow(old, sheet, withRelativeLines).reference);
  }

  /**
   * Returns the reference that reads the same cells from a sheet of the current workbook, or `null` if they are
   * deleted.
   */
  followCells(
    old: FormulaReference,
    sheet: number,
    model: SpreadsheetModel,
    newSheet: number,
  ): FormulaReference | null {
    const followed = this.#follow(old, sheet, (_, next) => next);
    const { reference } = followed;
    if (followed.sheet < 0 && reference?.kind === "range" && reference.reference === undefined) return null;
    return reference && referenceTransformOf(model, (path) => path)(reference, followed.sheet, newSheet);
  }

  #follow(old: FormulaReference, sheet: number, choose: typeof withRelativeLines) {
    let reference: FormulaReference | null = old;
    for (const { step, reference: after } of this.#steps) {
      if (after && reference) reference = choose(reference, after(reference, sheet), step);
      if (isSheetChange(step) && sheet >= 0) sheet = sheetIndexAfter(sheet, step) ?? -1;
    }
    return { reference, sheet };
  }
}

/** Returns how a step changes references, or `undefined` if it doesn't. */
function referenceBehind(model: SpreadsheetModel, step: EditInstruction): ReferenceTransform | undefined {
  if (step.t === SheetOp.InsertCells || step.t === SheetOp.DeleteCells)
    return referenceTransformOf(model, cellMotionOf(step).references);
  if (step.t === SheetOp.UpdateCells && step.cutOptions) return referenceTransformForCut(model, step.cutOptions);
  const cut = cutOf(step);
  // References to the old position of cells that undo moves back were kept for them there.
  if (cut) return referenceTransformOf(model, (path) => transformRangeForCut(path, cut));
  if (step.t === SheetOp.DeleteWorksheet) return (old) => sheetRemoval(model, step.path[0]).reference(old, [-1]);
  if (step.t !== SheetOp.UpdateElement || step.path[1] !== "sheets" || step.prop !== "name") return undefined;
  const renaming = sheetRenaming(model.workbook.sheets.sheet[Number(step.path[3])]!.name!, `${step.v}`);
  return (old) => renaming.reference(old, [-1]);
}

function cutOf(step: EditInstruction) {
  return step.t === SheetOp.UpdateCells ? (step.cutOptions ?? step.cutBack) : undefined;
}

/**
 * Returns a reference in a formula without a cell. Only absolute rows and columns, with a "$", follow the cells that
 * they refer to.
 */
function withRelativeLines(
  old: FormulaReference,
  next: FormulaReference | null,
  step: EditInstruction,
): FormulaReference | null {
  if (old.kind !== "range" || next === old) return next;
  const isRelative = (at: number) => old.path[at]! >= 0 && !old.absMap[at];
  if (![0, 1, 2, 3].some(isRelative)) return next;
  if (cutOf(step)) return old;
  if (next?.kind === "range")
    return replaceReferenceRange(
      next,
      next.path.map((line, at) => (isRelative(at) ? old.path[at] : line)) as unknown as Range,
    );
  const along = step.t === SheetOp.DeleteCells ? (step.md === ShiftAxis.Y ? 0 : 1) : undefined;
  return along !== undefined && (isRelative(along) || isRelative(along + 2)) ? old : next;
}
