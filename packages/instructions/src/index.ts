export {
  type ChangedRanges,
  changedRangesOfUpdates,
  DocumentUpdatesCollector,
  type Update,
  type UpdateInfo,
} from "./DocumentUpdatesCollector.ts";
export { type AppliedBundle, applyBundle } from "./execution/applyBundle.ts";
export { executeInstruction } from "./execution/executeInstruction.ts";
export { pushesCellsOff } from "./execution/runShiftCells.ts";
export { withSectionIds } from "./execution/securedRanges.ts";
export { movedFormulas } from "./formulas/movedFormulas.ts";
export { type ReferenceTransform, referenceAfterCut, referenceAfterShift } from "./formulas/moveReferences.ts";
export { formulaTextAt } from "./formulas/sharedFormulas.ts";
export { UnconfirmedEdit } from "./history/UnconfirmedEdit.ts";
export { WorkbookEdit } from "./history/WorkbookEdit.ts";
export type {
  EditInstruction,
  InstructionCommand,
  Properties,
  Rows,
} from "./instruction/EditInstruction.ts";
export { isEditInstruction } from "./instruction/isEditInstruction.ts";
export { tagOf } from "./instruction/mapFields.ts";
export { isSheetChange, sheetIndexAfter } from "./instruction/sheetIndexAfter.ts";
export { followCell } from "./rebasing/followCell.ts";
export { type Reason, reasonOf } from "./rebasing/Reason.ts";
