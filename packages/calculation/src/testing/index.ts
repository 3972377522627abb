export { EditedWorkbook } from "./EditedWorkbook.ts";
export { findChangedResults } from "./findChangedResults.ts";
export { withoutResults } from "./withoutResults.ts";
