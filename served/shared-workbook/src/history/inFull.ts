import {
  type AddWorksheet,
  cellsOf,
  type DeleteElement,
  type EditInstruction,
  executeInstruction,
  SheetOp,
} from "@zorvy/instructions";
import { CellStore, type ModelPath, type SpreadsheetModel, valueAt, WorkbookDraft } from "@zorvy/workbook";

/**
 * Lets each instruction say what it deletes, and which sheet it copies. Behind other users' edits, it would find something else there.
 * Cells that come as JSON become a store, where the numbers of their texts and formats are known as such.
 */
export function inFull(before: SpreadsheetModel, steps: readonly EditInstruction[]): readonly EditInstruction[] {
  const bundle = steps.map(withStore);
  if (!bundle.some((step) => bringsSheet(step) || isBareDeletion(step))) return bundle;
  const draft = new WorkbookDraft(before);
  const contentAt = (path: ModelPath): any => {
    const content = valueAt(draft.model, path);
    draft.freeze(content);
    return content;
  };
  return bundle.map((step) => {
    const deleted = isBareDeletion(step) ? contentAt(step.path) : undefined;
    executeInstruction(draft, step);
    if (isBareDeletion(step)) return { ...step, content: deleted };
    if (!bringsSheet(step)) return step;
    const content = contentAt(["worksheet", Math.min(step.path[0], draft.model.worksheet.length - 1)]);
    return { ...step, rollbackData: { ...step.rollbackData, content } };
  });
}

export function withStore<Step extends EditInstruction>(step: Step): Step {
  const isStored = !("rows" in step) || !step.rows || step.rows instanceof CellStore;
  return isStored ? step : { ...step, rows: cellsOf(step.rows) };
}

/** Whether it adds a sheet with cells: a copy, or one that was deleted. */
function bringsSheet(step: EditInstruction): step is AddWorksheet {
  return step.t === SheetOp.AddWorksheet && (step.copyIndex !== undefined || step.rollbackData?.content !== undefined);
}

function isBareDeletion(step: EditInstruction): step is DeleteElement {
  return step.t === SheetOp.DeleteElement && step.content === undefined;
}
