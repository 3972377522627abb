import { type EditInstruction, SheetOp } from "@zorvy/instructions";

/** The changes of other users to the workbook for which an own edit was made. */
export interface RemoteChanges {
  readonly steps: readonly EditInstruction[];
  /** The names of the sheets before these changes. */
  readonly names: readonly string[];
}

/** Returns the sheet that an instruction renames, and its new name. */
export function renamingOf(step: EditInstruction): { sheet: number; name: string } | undefined {
  if (step.t !== SheetOp.UpdateElement || step.path.length !== 4 || step.path[1] !== "sheets") return undefined;
  return step.prop === "name" ? { sheet: Number(step.path[3]), name: `${step.v}` } : undefined;
}

export function sheetNamesAfter(names: readonly string[], step: EditInstruction): readonly string[] {
  const at = Number(step.path[0]);
  if (step.t === SheetOp.AddWorksheet) return names.toSpliced(at, 0, step.name);
  if (step.t === SheetOp.DeleteWorksheet) return names.toSpliced(at, 1);
  if (step.t === SheetOp.MoveWorksheet) return names.toSpliced(at, 1).toSpliced(step.newId, 0, names[at]!);
  const renaming = renamingOf(step);
  return renaming ? names.with(renaming.sheet, renaming.name) : names;
}
