import { CellStore, type ModelPath, type SpreadsheetModel, valueAt, WorkbookDraft } from "@zorvy/workbook";
import { executeInstruction } from "../execution/executeInstruction.ts";
import { cellsOf } from "../instruction/cellsOf.ts";
import type { AddWorksheet, DeleteElement, EditInstruction, InsertElement } from "../instruction/EditInstruction.ts";
import { SheetOp } from "../instruction/SheetOp.ts";
import { isWithin } from "../rebasing/overElements.ts";

/**
 * Lets each instruction say what it leaves to the workbook: what it deletes, which sheet it copies, and what the next ones make of
 * an element that it inserts. Behind others' edits, it would find something else there. Cells that come as JSON become a store,
 * where the numbers of their texts and formats are known as such.
 */
export function inFull(before: SpreadsheetModel, steps: readonly EditInstruction[]): readonly EditInstruction[] {
  const bundle = steps.map(withStore);
  const isFull = bundle.every(
    (step, at) => !bringsSheet(step) && !isBareDeletion(step) && !completes(step, bundle[at - 1]),
  );
  if (isFull) return bundle;
  const draft = new WorkbookDraft(before);
  const contentAt = (path: ModelPath): any => {
    const content = valueAt(draft.model, path);
    draft.freeze(content);
    return content;
  };
  const full: EditInstruction[] = [];
  for (const step of bundle) {
    const deleted = isBareDeletion(step) ? contentAt(step.path) : undefined;
    executeInstruction(draft, step);
    const last = full.at(-1);
    if (completes(step, last)) full[full.length - 1] = { ...last, content: contentAt(last.path) };
    else if (isBareDeletion(step)) full.push({ ...step, content: deleted });
    else if (bringsSheet(step)) {
      const content = contentAt(["worksheet", Math.min(step.path[0], draft.model.worksheet.length - 1)]);
      full.push({ ...step, rollbackData: { ...step.rollbackData, content } });
    } else full.push(step);
  }
  return full;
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

function completes(step: EditInstruction, last: EditInstruction | undefined): last is InsertElement {
  return last?.t === SheetOp.InsertElement && step.t === SheetOp.UpdateElement && isWithin(step.path, last.path);
}
