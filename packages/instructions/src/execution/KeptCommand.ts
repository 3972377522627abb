import { type Result, sum } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { cellCountOf } from "../instruction/cellCountOf.ts";
import type { EditInstruction, InstructionCommand } from "../instruction/EditInstruction.ts";
import { SheetOp } from "../instruction/SheetOp.ts";
import { isSheetChange } from "../instruction/sheetIndexAfter.ts";
import { type AppliedBundle, applyBundle } from "./applyBundle.ts";
import { KeptSorting, type StoredSorting } from "./KeptSorting.ts";

/**
 * A command for one state of a workbook in a compact form, in which sorted cells aren't stored. Used for undo steps,
 * and for other threads with the same workbook.
 */
export class KeptCommand {
  private constructor(private readonly steps: readonly (EditInstruction | KeptSorting)[]) {}

  /** `model` is the workbook that the command will be applied to. */
  static of({ bundle }: InstructionCommand, model: SpreadsheetModel): KeptCommand {
    // Later instructions are applied to cells that earlier ones have changed.
    const first = bundle.findIndex(changesCells);
    return new KeptCommand(bundle.map((step, at) => (at === first && KeptSorting.of(step, model)) || step));
  }

  static parse(json: string): KeptCommand {
    const steps: (EditInstruction | { readonly sorting: StoredSorting })[] = JSON.parse(json);
    return new KeptCommand(steps.map((step) => ("sorting" in step ? new KeptSorting(step.sorting) : step)));
  }

  toJSON(): unknown {
    return this.steps.map((step) => (step instanceof KeptSorting ? { sorting: step } : step));
  }

  /** The number of cells that it stores. */
  get size(): number {
    return sum(this.steps.map((step) => (step instanceof KeptSorting ? 0 : cellCountOf(step))));
  }

  apply(model: SpreadsheetModel): Result<AppliedBundle, Error> {
    return applyBundle(model, {
      bundle: this.steps.map((step) => (step instanceof KeptSorting ? step.restore(model) : step)),
    });
  }
}

function changesCells(step: EditInstruction): boolean {
  const isOfCells = step.t === SheetOp.UpdateCells || step.t === SheetOp.InsertCells || step.t === SheetOp.DeleteCells;
  return isOfCells || isSheetChange(step);
}
