/*
 * Brings a bundle into the form that rebasing compares: merged ranges become sparse cell updates
 * of their own that name them by their cells, rows become cell stores, and a shift goes before the
 * element updates just ahead of it. The steps pass through in a fixed order. What depends on the
 * state of the workbook is read first, by running the bundle on a draft; merges are then split
 * off, rows converted, and the shifts put in place last.
 */
import {
  copyInstructionCells,
  type DeleteElement,
  deletionsOfLocalNames,
  type EditInstruction,
  executeInstruction,
  type InstructionRows,
  indexedListAt,
  SheetOp,
} from "@zorvy/instructions";
import { WHOLE_SHEET } from "@zorvy/ranges";
import { type ModelPath, type SpreadsheetModel, valueAt, WorkbookDraft } from "@zorvy/workbook";
import { withoutEditMark } from "./editMarks.ts";
import { isElementInstruction } from "./rebaseOnListChange.ts";
import { isMergesOnly } from "./rebaseOnShift.ts";

type Steps = readonly EditInstruction[];

/**
 * Prepares instructions for rebasing: identifies merged ranges by their cells, and puts shifts before the element
 * updates that they cause.
 */
export function normalizeSteps(model: SpreadsheetModel, bundle: Steps): Steps {
  // A deleted merge must get its content first, since withSeparateMerges reads the cells from it.
  const spelled = withNamesRemoved(model, bundle.map(withoutEditMark)).flatMap(withSeparateMerges).map(asPlain);
  const ordered: EditInstruction[] = [];
  for (const step of spelled) {
    const isShift = step.t === SheetOp.InsertCells || step.t === SheetOp.DeleteCells;
    // With cells C and elements E1 and E2 in the list, a shift S finds C at 0 and goes to 1, which
    // gives C, S, E1, E2. If there are only elements, -1 + 1 puts it in front.
    const at = isShift ? ordered.findLastIndex((other) => !isElementInstruction(other)) + 1 : ordered.length;
    // The mark matters later: omitWrittenValues drops nothing on account of a step that is a side
    // effect.
    const following = ordered.splice(at).map((other) => ({ ...other, sideEffect: true }));
    ordered.push(step, ...following);
  }
  return ordered;
}

/** Adds the deletion of names with their sheet, and the cells of deleted merged ranges. */
function withNamesRemoved(model: SpreadsheetModel, bundle: Steps): Steps {
  if (!bundle.some((step) => step.t === SheetOp.DeleteWorksheet || isMergeDeletion(step))) return bundle;
  const draft = new WorkbookDraft(model);
  return bundle.flatMap((step) => {
    // Both lookups need the draft as the earlier steps have left it, so they come before this step
    // is executed, which removes what they read.
    const removal = step.t === SheetOp.DeleteWorksheet ? deletionsOfLocalNames(draft.model, step.path[0]) : [];
    const merge = isMergeDeletion(step) ? { ...step, content: valueAt(draft.model, step.path) } : undefined;
    executeInstruction(draft, step);
    return merge ?? [...removal, step];
  });
}

function isMergeDeletion(step: EditInstruction): step is DeleteElement {
  return step.t === SheetOp.DeleteElement && isMerge(step.path);
}

function isMerge(path: ModelPath): boolean {
  return path.length === 5 && path[2] === "mergeCells";
}

/** Converts cells to a store, which distinguishes strings and formats, and removals of list items to deletions. */
function asPlain(step: EditInstruction): EditInstruction {
  if (step.t === SheetOp.AddWorksheet && step.rollbackData?.content instanceof Object) {
    const { content } = step.rollbackData;
    const sheetData = copyInstructionCells(content.sheetData as InstructionRows);
    return { ...step, rollbackData: { ...step.rollbackData, content: { ...content, sheetData } } } as EditInstruction;
  }
  // A cleared property such as "3" is the removal of a list item, while one such as "ref" stays an
  // update.
  if (
    step.t === SheetOp.UpdateElement &&
    step.v === undefined &&
    /^\d+$/.test(step.prop) &&
    !indexedListAt([...step.path, step.prop])
  )
    return { t: SheetOp.DeleteElement, path: [...step.path, step.prop] };
  // An update of merges alone keeps its plain empty array.
  return "rows" in step && step.rows && !(step.t === SheetOp.UpdateCells && isMergesOnly(step))
    ? { ...step, rows: copyInstructionCells(step.rows) }
    : step;
}

function withSeparateMerges(step: EditInstruction): EditInstruction[] {
  type Refs = readonly { readonly ref: string }[];
  const merges = (sheet: number, inserted: Refs = [], deleted: Refs = []): EditInstruction[] => {
    const lists = { mergedCellsToInsert: inserted, mergedCellsToDelete: deleted };
    // It has to be sparse, or empty rows over the whole sheet would stand for clearing it.
    return inserted.length + deleted.length
      ? [{ t: SheetOp.UpdateCells, path: [sheet, ...WHOLE_SHEET], rows: [], sparse: true, ...lists }]
      : [];
  };
  if ((step.t === SheetOp.InsertElement || step.t === SheetOp.DeleteElement) && isMerge(step.path)) {
    const refs = [step.content] as Refs;
    return merges(Number(step.path[1]), ...(step.t === SheetOp.InsertElement ? [refs] : [[], refs]));
  }
  if (step.t === SheetOp.UpdateCells) {
    const { mergedCellsToInsert, mergedCellsToDelete, ...cells } = step;
    const separate = merges(step.path[0], mergedCellsToInsert, mergedCellsToDelete);
    return isMergesOnly(step) ? separate : [cells, ...separate];
  }
  if (step.t !== SheetOp.InsertCells && step.t !== SheetOp.DeleteCells) return [step];
  const { mergedUpdated = [], ...options } = step.options ?? {};
  // An entry with both fields counts twice: its oldRef is deleted and its ref inserted. An entry
  // with one of them gives just that half.
  const refsIn = (field: "ref" | "oldRef") => mergedUpdated.flatMap(({ [field]: ref }) => (ref ? { ref } : []));
  return [{ ...step, options }, ...merges(step.path[0], refsIn("ref"), refsIn("oldRef"))];
}

/** Strings, formats and similar items are looked up by value, and their positions never change. */
export function omitIndexedListSteps<Step extends EditInstruction>(steps: readonly Step[]): readonly Step[] {
  return steps.filter(
    (step) => (step.t !== SheetOp.InsertElement && step.t !== SheetOp.DeleteElement) || !indexedListAt(step.path),
  );
}
