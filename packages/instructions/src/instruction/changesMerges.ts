import type { EditInstruction } from "./EditInstruction.ts";

/** Whether an instruction may give a sheet other merged ranges, or other places to those that it has. */
export function changesMerges(instruction: EditInstruction): boolean {
  if (instruction.t === "ac" || instruction.t === "dc") return true;
  if (instruction.t === "uc")
    return !!(instruction.mergedCellsToInsert?.length || instruction.mergedCellsToDelete?.length);
  const { path } = instruction;
  return path[0] === "worksheet" && (path[2] ?? ("prop" in instruction && instruction.prop)) === "mergeCells";
}
