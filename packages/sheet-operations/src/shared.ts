/** For pages in which several users edit a workbook together: what puts it right where their edits have met. */

export { filterAgain } from "./filters/filterAgain.ts";
export { doAgain } from "./sheets/doAgain.ts";
export { mendWorkbook } from "./sheets/mendWorkbook.ts";
export { fillLastRows, withGrownTables } from "./tables/grownTables.ts";
