/** For who loads the page's workbook in another way, and edits it together with others. */
export { type CommittedChange, commandManager } from "./editing/CommandManager.ts";
export { workbookView } from "./grid/WorkbookView.ts";
export { printSnapshotService } from "./printing/PrintSnapshotService.ts";
