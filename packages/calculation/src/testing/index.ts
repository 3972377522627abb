export { EditedWorkbook } from "./EditedWorkbook.ts";
