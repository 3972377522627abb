export { EditLog } from "./history/EditLog.ts";
export { type MadeAgain, OwnEdit, reasonOf } from "./history/OwnEdit.ts";
export { SharedHistory } from "./history/SharedHistory.ts";
export type { Followed, SharedStep } from "./history/SharedStep.ts";
export { editsIn } from "./rebasing/editMarks.ts";
export { formulaAfter } from "./rebasing/withFormulasAfter.ts";
