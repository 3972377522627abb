import type { AddWorksheet, DeleteWorksheet, EditInstruction, MoveWorksheet } from "./EditInstruction.ts";
import { SheetOp } from "./SheetOp.ts";

/** An instruction that changes the list of sheets. */
export type SheetChange = AddWorksheet | DeleteWorksheet | MoveWorksheet;

export function isSheetChange(instruction: EditInstruction): instruction is SheetChange {
  return (
    instruction.t === SheetOp.AddWorksheet ||
    instruction.t === SheetOp.DeleteWorksheet ||
    instruction.t === SheetOp.MoveWorksheet
  );
}

/** Returns the index of a sheet after a change of the list, or `undefined` if it was deleted. */
export function sheetIndexAfter(index: number, change: SheetChange): number | undefined {
  const [at] = change.path;
  if (change.t === SheetOp.AddWorksheet) return index < at ? index : index + 1;
  if (index === at) return change.t === SheetOp.MoveWorksheet ? change.newId : undefined;
  const without = index < at ? index : index - 1;
  return change.t === SheetOp.MoveWorksheet && without >= change.newId ? without + 1 : without;
}
