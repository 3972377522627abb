export { EditLog } from "./history/EditLog.ts";
export { OwnEdit, type RebasedEdit, remoteChangesOf } from "./history/OwnEdit.ts";
export { SharedHistory } from "./history/SharedHistory.ts";
export type { RebasedHistory, SharedStep } from "./history/SharedStep.ts";
export { editsIn } from "./rebasing/editMarks.ts";
export { rebaseFormula } from "./rebasing/rebaseFormulasIn.ts";
