import { type FormulaReference, mapFormulaReferences, withPath } from "@zorvy/formulas";
import { type Range, ShiftAxis } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { stay } from "../formulas/FormulaMover.ts";
import { moveReference, SheetNames } from "../formulas/moveReferences.ts";
import { movesCells } from "../instruction/cellsAfterStep.ts";
import type { EditInstruction, InstructionCommand } from "../instruction/EditInstruction.ts";
import { SheetOp } from "../instruction/SheetOp.ts";
import { isSheetChange, sheetIndexAfter } from "../instruction/sheetIndexAfter.ts";
import { namesAfter, type Reason, reasonOf, renamingOf } from "./Reason.ts";
import { type Rewriter, rewriterFor } from "./rebaseFormulas.ts";

interface Step {
  readonly step: EditInstruction;
  readonly reference: Rewriter["reference"] | undefined;
}

/** Lets formulas whose own cells are gone go on naming the same cells, whatever happens to these meanwhile. */
export class CopiedReferences {
  readonly #steps: Step[] = [];

  /** Hears of a command that was applied to a workbook, or of what others have done to it. */
  note(model: SpreadsheetModel, { bundle }: InstructionCommand, reasons?: readonly Reason[]): void {
    if (!(reasons ? reasons.flatMap((reason) => reason.bundle) : bundle).some(movesReferences)) return;
    for (const reason of reasons ?? [reasonOf(model, { bundle })]) {
      let { names } = reason;
      for (const step of reason.bundle) {
        if (movesReferences(step)) this.#steps.push({ step, reference: rewriterFor(step, names, false)?.reference });
        names = namesAfter(names, step);
      }
    }
  }

  /** A formula of a sheet as it reads now. Its relative rows and columns go on counting from where it was. */
  follow(formula: string, sheet: number): string {
    return mapFormulaReferences(formula, (old) => this.#follow(old, sheet, withRelativeLines).reference);
  }

  /** What a formula of a sheet says on a sheet of the present workbook to read the same cells. Null if these are gone. */
  followCells(
    old: FormulaReference,
    sheet: number,
    model: SpreadsheetModel,
    newSheet: number,
  ): FormulaReference | null {
    const followed = this.#follow(old, sheet, (_, next) => next);
    const { reference } = followed;
    if (followed.sheet < 0 && reference?.kind === "range" && reference.reference === undefined) return null;
    return reference && moveReference(reference, followed.sheet, SheetNames.of(model), stay, newSheet);
  }

  #follow(old: FormulaReference, sheet: number, choose: typeof withRelativeLines) {
    let reference: FormulaReference | null = old;
    for (const { step, reference: after } of this.#steps) {
      if (after && reference) reference = choose(reference, after(reference, sheet, undefined), step);
      if (isSheetChange(step) && sheet >= 0) sheet = sheetIndexAfter(sheet, step) ?? -1;
    }
    return { reference, sheet };
  }
}

function movesReferences(step: EditInstruction): boolean {
  return movesCells(step) || !!cutOf(step) || !!renamingOf(step);
}

function cutOf(step: EditInstruction) {
  return step.t === SheetOp.UpdateCells ? (step.cutOptions ?? step.cutBack) : undefined;
}

/** What becomes of a reference in a formula without a cell: only rows and columns behind a "$" go along with what they name. */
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
    return withPath(next, next.path.map((line, at) => (isRelative(at) ? old.path[at] : line)) as unknown as Range);
  const along = step.t === SheetOp.DeleteCells ? (step.md === ShiftAxis.Y ? 0 : 1) : undefined;
  return along !== undefined && (isRelative(along) || isRelative(along + 2)) ? old : next;
}
