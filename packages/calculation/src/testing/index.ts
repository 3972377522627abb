export { EditedWorkbook } from "./EditedWorkbook.ts";
export { findChangedResults } from "./findChangedResults.ts";
export { removeResults } from "./removeResults.ts";
