export { EditedWorkbook } from "./EditedWorkbook.ts";
export { withoutResults } from "./withoutResults.ts";
