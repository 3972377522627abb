import { type EditInstruction, type InsertElement, SheetOp } from "@zorvy/instructions";
import type { DefinedNameNode, SpreadsheetModel } from "@zorvy/workbook";

/** Adds a defined name to a workbook that has already the `others`. */
type NewName = InsertElement & {
  readonly content: DefinedNameNode;
  readonly others: readonly (string | undefined)[];
};

export function isNewName(step: EditInstruction): step is NewName {
  return step.t === SheetOp.InsertElement && "others" in step;
}

/** `before` is the workbook that the step was made for. What programs name for themselves has to be called so. */
export function withOtherNames<Step extends EditInstruction>(step: Step, { workbook }: SpreadsheetModel): Step {
  if (step.t !== SheetOp.InsertElement || step.path[1] !== "definedNames" || step.rollback) return step;
  const { name } = step.content as DefinedNameNode;
  const others = workbook.definedNames.definedName.map((other) => other.name);
  return !name || name.startsWith("_xlnm.") ? step : { ...step, others };
}
