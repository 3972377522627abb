export { type MadeAgain, OwnEdit, reasonOf } from "./history/OwnEdit.ts";
export { type Followed, SharedStep } from "./history/SharedStep.ts";
export { formulaAfter } from "./rebasing/withFormulasAfter.ts";
