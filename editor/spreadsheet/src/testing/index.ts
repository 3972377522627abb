export { addComment } from "../comments/commentCommands.ts";
export { threadAt } from "../comments/threads.ts";
export { gridDataStore } from "../grid/GridDataStore.ts";
export { moveCursor, moveCursorInSelection } from "../selection/moves.ts";
export { firstColumn, firstColumnAfterEachStep, putNumber } from "./firstColumn.ts";
export { openInPage } from "./openInPage.ts";
