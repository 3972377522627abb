export { type AppliedBundle, applyBundle } from "./execution/applyBundle.ts";
export { executeInstruction } from "./execution/executeInstruction.ts";
export { FILTER_NAME, filterReference } from "./execution/filterNames.ts";
export { type Merge, mergeIndexOf } from "./execution/mergeIndexOf.ts";
export { pushesCellsOff } from "./execution/runShiftCells.ts";
export { withSectionIds } from "./execution/securedRanges.ts";
export { copyToRow } from "./formulas/copyToRow.ts";
export { moveCutFormulas } from "./formulas/followCut.ts";
export { movedFormulas } from "./formulas/movedFormulas.ts";
export {
  type ReferenceTransform,
  referenceAfter,
  referenceAfterCut,
  referenceAfterShift,
  SheetNames,
} from "./formulas/moveReferences.ts";
export { readInSorting } from "./formulas/readInSorting.ts";
export { formulaTextAt } from "./formulas/sharedFormulas.ts";
export type { MendWorkbook } from "./history/applyKept.ts";
export type { Cut, Deletion, DoAgain } from "./history/cutInTime.ts";
export { editsIn } from "./history/editMark.ts";
export type { FormerStates, PathStep } from "./history/FormerStates.ts";
export type { FilterAgain } from "./history/filterBehind.ts";
export { carryNote } from "./history/namedItems.ts";
export type { RefusedEdit } from "./history/RefusedEdit.ts";
export { isReplacedBy } from "./history/replacedWork.ts";
export { cellContentAt } from "./history/shownContent.ts";
export { type EditSummary, summarizeEdit } from "./history/summarizeEdit.ts";
export { UnconfirmedEdit } from "./history/UnconfirmedEdit.ts";
export { type AppliedEdit, WorkbookEdit } from "./history/WorkbookEdit.ts";
export { WorkbookHistory } from "./history/WorkbookHistory.ts";
export { cellsAfterStep, movesCells } from "./instruction/cellsAfterStep.ts";
export { cellsOf } from "./instruction/cellsOf.ts";
export { changesMerges } from "./instruction/changesMerges.ts";
export type { EditInstruction, InstructionCommand, Properties } from "./instruction/EditInstruction.ts";
export { isEditInstruction } from "./instruction/isEditInstruction.ts";
export { tagOf } from "./instruction/mapFields.ts";
export { SheetOp } from "./instruction/SheetOp.ts";
export { isSheetChange, sheetIndexAfter } from "./instruction/sheetIndexAfter.ts";
export { CopiedReferences } from "./rebasing/CopiedReferences.ts";
export { isAlikeButForRanges } from "./rebasing/fitFormulas.ts";
export { followCell } from "./rebasing/followCell.ts";
export { nameOfCopy, SHEET_NAME_LENGTH } from "./rebasing/freeSheetNames.ts";
export { changesValues } from "./rebasing/newerCells.ts";
export { grownLists, isGrowing, makesPlace, writtenBelow } from "./rebasing/newRows.ts";
export { type Reason, reasonOf } from "./rebasing/Reason.ts";
