export { type AppliedBundle, applyBundle } from "./applyBundle.ts";
export {
  type ChangedRanges,
  changedRangesOfUpdates,
  DocumentUpdatesCollector,
  type Update,
  type UpdateInfo,
} from "./DocumentUpdatesCollector.ts";
export type {
  EditInstruction,
  InstructionCommand,
  Properties,
  Rows,
} from "./EditInstruction.ts";
export { executeInstruction } from "./executeInstruction.ts";
export { pushesCellsOff } from "./executors/runShiftCells.ts";
export { movedFormulas } from "./formulas/movedFormulas.ts";
export { type ReferenceTransform, referenceAfterCut, referenceAfterShift } from "./formulas/moveReferences.ts";
export { formulaTextAt } from "./formulas/sharedFormulas.ts";
export { UnconfirmedEdit } from "./history/UnconfirmedEdit.ts";
export { WorkbookEdit } from "./history/WorkbookEdit.ts";
export { isEditInstruction } from "./isEditInstruction.ts";
export { tagOf } from "./mapFields.ts";
export { followCell } from "./rebasing/followCell.ts";
export { type Reason, reasonOf } from "./rebasing/Reason.ts";
export { withSectionIds } from "./securedRanges.ts";
export { isSheetChange, sheetIndexAfter } from "./sheetIndexAfter.ts";
