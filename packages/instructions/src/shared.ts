/** For pages that edit a workbook together with others: what their edits make of each other, and a history that follows them. */

export type { MendWorkbook } from "./history/applyKept.ts";
export type { Cut, Deletion, DoAgain } from "./history/cutInTime.ts";
export { editsIn } from "./history/editMark.ts";
export type { FormerStates, PathStep } from "./history/FormerStates.ts";
export type { FilterAgain } from "./history/filterBehind.ts";
export type { RefusedEdit } from "./history/RefusedEdit.ts";
export { isReplacedBy } from "./history/replacedWork.ts";
export { cellContentAt } from "./history/shownContent.ts";
export { type EditSummary, summarizeEdit } from "./history/summarizeEdit.ts";
export { UnconfirmedEdit } from "./history/UnconfirmedEdit.ts";
export { type AppliedEdit, WorkbookEdit } from "./history/WorkbookEdit.ts";
export { WorkbookHistory } from "./history/WorkbookHistory.ts";
export { isAlikeButForRanges } from "./rebasing/fitFormulas.ts";
export { followCell } from "./rebasing/followCell.ts";
export { changesValues } from "./rebasing/newerCells.ts";
export { grownLists, isGrowing, makesPlace, writtenBelow } from "./rebasing/newRows.ts";
export { type Reason, reasonOf } from "./rebasing/Reason.ts";
