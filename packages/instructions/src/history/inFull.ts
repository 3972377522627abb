import { type ModelPath, type SpreadsheetModel, valueAt, WorkbookDraft } from "@zorvy/workbook";
import type { AddWorksheet, DeleteElement, EditInstruction, InsertElement } from "../EditInstruction.ts";
import { executeInstruction } from "../executeInstruction.ts";
import { isWithin } from "../rebasing/overElements.ts";

/**
 * Lets each instruction say what it leaves to the workbook: what it deletes, which sheet it copies, and what the next ones make of
 * an element that it inserts. Behind others' edits, it would find something else there.
 */
export function inFull(before: SpreadsheetModel, bundle: readonly EditInstruction[]): readonly EditInstruction[] {
  const isFull = bundle.every((step, at) => !isCopy(step) && !isBareDeletion(step) && !completes(step, bundle[at - 1]));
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
    else if (isCopy(step)) full.push({ ...step, rollbackData: { content: contentAt(["worksheet", step.path[0]]) } });
    else full.push(step);
  }
  return full;
}

function isCopy(step: EditInstruction): step is AddWorksheet {
  return step.t === "aw" && step.copyIndex !== undefined;
}

function isBareDeletion(step: EditInstruction): step is DeleteElement {
  return step.t === "de" && step.content === undefined;
}

function completes(step: EditInstruction, last: EditInstruction | undefined): last is InsertElement {
  return last?.t === "ie" && step.t === "ue" && isWithin(step.path, last.path);
}
