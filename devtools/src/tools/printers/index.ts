/** For the console and for tests: makes pieces of a text document, and tells what is selected in one. */

export { applyProps } from "./applyProps.ts";
export { createTable } from "./createTable.ts";
export { printCursor, printRange } from "./printCursor.ts";
