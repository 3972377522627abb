import { type CellShift, reverseShift } from "@zorvy/ranges";
import { type SheetNode, type SpreadsheetModel, WorkbookDraft } from "@zorvy/workbook";
import { executeInstruction } from "../execution/executeInstruction.ts";
import { removalOfNames } from "../execution/worksheets.ts";
import { SheetNames } from "../formulas/moveReferences.ts";
import { cellsOf } from "../instruction/cellsOf.ts";
import type { EditInstruction, InstructionCommand } from "../instruction/EditInstruction.ts";
import { indexedListAt } from "../instruction/indexedLists.ts";
import { isSheetChange } from "../instruction/sheetIndexAfter.ts";
import { onlyFollows } from "./followedFields.ts";
import { isMergePath } from "./overCells.ts";
import { isIndexStep } from "./overElements.ts";

/** What another user's command has moved and written, and the names of the sheets that it was applied to. */
export interface Reason {
  readonly bundle: readonly EditInstruction[];
  readonly names: readonly string[];
}

/** The reason to rebase for, of a command that has been applied to this workbook. */
export function reasonOf(model: SpreadsheetModel, { bundle }: InstructionCommand): Reason {
  const isCut = bundle.some((step) => step.t === "uc" && step.cutOptions);
  const movesReferences = isCut || bundle.some((step) => /^([ad]c|dw)$/.test(step.t) || renamingOf(step));
  let inserted: CellShift | undefined;
  const steps = spelledOut(model, bundle).flatMap((step): EditInstruction | EditInstruction[] => {
    if (step.t === "uc") return { ...step, rows: cellsOf(step.rows) };
    if (step.t === "ac") return (inserted = { t: step.t, path: step.path, md: step.md });
    if (step.t === "dc") {
      const deleted = { t: step.t, path: step.path, md: step.md };
      if (!step.options?.rowsColumnsMoveData || !inserted) return deleted;
      // For formulas, moved rows or columns are cut into the room that was made for them.
      const cutOptions = { srcPath: step.path, dstPath: inserted.path };
      return [{ t: "uc", path: inserted.path, rows: cellsOf([]), cutOptions }, deleted];
    }
    if (step.t !== "ue") return step;
    // It has only followed its cells or sheets, as what the user brings back will.
    if (movesReferences && onlyFollows(step, isCut)) return [];
    const isRemoval = (step.v ?? undefined) === undefined && isIndexStep(step.prop);
    return isRemoval ? { t: "de", path: [...step.path, step.prop] } : step;
  });
  return { bundle: steps.filter(concernsOthers), names: SheetNames.of(model).names };
}

/** Says what changes of the sheets do without saying it: where a new one ends up, and which names go with a deleted one. */
function spelledOut(model: SpreadsheetModel, bundle: readonly EditInstruction[]): readonly EditInstruction[] {
  if (!bundle.some(isSheetChange)) return bundle;
  const draft = new WorkbookDraft(model);
  return bundle.flatMap((step): EditInstruction | EditInstruction[] => {
    const removal = step.t === "dw" ? removalOfNames(draft.model, step.path[0]) : [];
    const count = draft.model.worksheet.length;
    executeInstruction(draft, step);
    return step.t === "aw" ? { ...step, path: [Math.min(step.path[0], count)] } : [...removal, step];
  });
}

/** Strings and formats are found by what they are, merged ranges by their cells, and calculated values are nobody's work. */
export function concernsOthers(step: EditInstruction): boolean {
  if (step.t === "uc") return !step.sideEffect;
  return (step.t !== "ie" && step.t !== "de") || !(indexedListAt(step.path) || isMergePath(step.path));
}

/** The sheet that an instruction gives a name, and that name. */
export function renamingOf(step: EditInstruction): { sheet: number; name: string } | undefined {
  if (step.t !== "ue" || step.path[0] !== "workbook" || step.path[1] !== "sheets") return undefined;
  const [, , , sheet, field] = [...step.path, step.prop];
  const name = field === "name" ? step.v : field === undefined && (step.v as SheetNode | undefined)?.name;
  return typeof name === "string" ? { sheet: Number(sheet), name } : undefined;
}

export function namesAfter(names: readonly string[], step: EditInstruction): readonly string[] {
  const at = Number(step.path[0]);
  if (step.t === "aw") return names.toSpliced(at, 0, step.name);
  if (step.t === "dw") return names.toSpliced(at, 1);
  if (step.t === "uwid") return names.toSpliced(at, 1).toSpliced(step.newId, 0, names[at]!);
  const renaming = renamingOf(step);
  return renaming ? names.with(renaming.sheet, renaming.name) : names;
}

/** To the steps behind it, an instruction that is never going to run is as if another user had reversed it. */
export function reasonToSkip(step: EditInstruction, names: readonly string[]): EditInstruction[] {
  return concernsOthers(step) ? [reverseOf(step, names)] : [];
}

function reverseOf(step: EditInstruction, names: readonly string[]): EditInstruction {
  switch (step.t) {
    case "ie":
      return { t: "de", path: step.path };
    case "de":
      return { t: "ie", path: step.path, content: step.content };
    case "me":
      return { t: "me", path: step.newPath, newPath: step.path };
    case "ac":
    case "dc":
      return reverseShift(step);
    case "aw":
      return { t: "dw", path: step.path };
    case "dw":
      return { t: "aw", path: step.path, name: names[step.path[0]]! };
    case "uwid":
      return { t: "uwid", path: [step.newId], newId: step.path[0] };
    default: {
      const sheet = renamingOf(step)?.sheet;
      if (sheet === undefined) return step;
      return { t: "ue", path: ["workbook", "sheets", "sheet", sheet], prop: "name", v: names[sheet] };
    }
  }
}
