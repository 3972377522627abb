/*
 * Decides from the instruction alone, without the model, so shifted cells count even where no
 * range is merged.
 */
import type { EditInstruction } from "./EditInstruction.ts";
import { SheetOp } from "./SheetOp.ts";

/** Whether an instruction may add, remove or move merged ranges. */
export function changesMerges(instruction: EditInstruction): boolean {
  if (instruction.t === SheetOp.InsertCells || instruction.t === SheetOp.DeleteCells) return true;
  if (instruction.t === SheetOp.UpdateCells)
    return !!(instruction.mergedCellsToInsert?.length || instruction.mergedCellsToDelete?.length);
  // With path `["worksheet", 0]`, `path[2]` is undefined, so `prop` tells whether the whole
  // `mergeCells` field is set.
  const { path } = instruction;
  return path[0] === "worksheet" && (path[2] ?? ("prop" in instruction && instruction.prop)) === "mergeCells";
}
