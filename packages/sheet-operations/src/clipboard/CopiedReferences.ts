import { type FormulaReference, mapFormulaReferences, withRange } from "@zorvy/formulas";
import {
  cellMotionOf,
  type EditInstruction,
  type InstructionCommand,
  isSheetChange,
  type ReferenceTransform,
  referenceAfter,
  referenceAfterCut,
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

/** Lets formulas whose own cells are gone go on naming the same cells, whatever happens to these meanwhile. */
export class CopiedReferences {
  readonly #steps: Step[] = [];

  /** Hears of a command that is applied to a workbook. */
  note(model: SpreadsheetModel, { bundle }: InstructionCommand): void {
    for (const step of bundle) {
      const reference = referenceBehind(model, step);
      if (reference || isSheetChange(step)) this.#steps.push({ step, reference });
    }
  }

  /** A formula of a sheet as it reads now. Its relative rows and columns go on counting from where it was. */
  follow(formula: string, sheet: number): string {
    return mapFormulaReferences(formula, (old) => this.#follow(old, sheet, withRelativeLines).reference);
  }

  /**
   * What a formula of a sheet says on a sheet of the present workbook to read the same cells. Null if these are gone.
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
    return reference && referenceAfter(model, (path) => path)(reference, followed.sheet, newSheet);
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

/** What a step makes of references. Nothing if it leaves them all alone. */
function referenceBehind(model: SpreadsheetModel, step: EditInstruction): ReferenceTransform | undefined {
  if (step.t === SheetOp.InsertCells || step.t === SheetOp.DeleteCells)
    return referenceAfter(model, cellMotionOf(step).references);
  if (step.t === SheetOp.UpdateCells && step.cutOptions) return referenceAfterCut(model, step.cutOptions);
  const cut = cutOf(step);
  // Those to the old place of cells that come back have waited for them there.
  if (cut) return referenceAfter(model, (path) => transformRangeForCut(path, cut));
  if (step.t === SheetOp.DeleteWorksheet) return (old) => sheetRemoval(model, step.path[0]).reference(old, [-1]);
  if (step.t !== SheetOp.UpdateElement || step.path[1] !== "sheets" || step.prop !== "name") return undefined;
  const renaming = sheetRenaming(model.workbook.sheets.sheet[Number(step.path[3])]!.name!, `${step.v}`);
  return (old) => renaming.reference(old, [-1]);
}

function cutOf(step: EditInstruction) {
  return step.t === SheetOp.UpdateCells ? (step.cutOptions ?? step.cutBack) : undefined;
}

/**
 * What becomes of a reference in a formula without a cell: only rows and columns behind a "$" go along with what they
 * name.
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
    return withRange(next, next.path.map((line, at) => (isRelative(at) ? old.path[at] : line)) as unknown as Range);
  const along = step.t === SheetOp.DeleteCells ? (step.md === ShiftAxis.Y ? 0 : 1) : undefined;
  return along !== undefined && (isRelative(along) || isRelative(along + 2)) ? old : next;
}
