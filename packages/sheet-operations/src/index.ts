export { InstructionContext } from "./InstructionContext.ts";
export { type Merge, mergeIndexOf } from "./merges/mergeIndexOf.ts";
export type { SheetContext } from "./SheetContext.ts";
export { copySheet } from "./sheets/copySheet.ts";
export { sheetIndexByName } from "./sheets/sheetNames.ts";
export {
  addSheet,
  deleteSheet,
  moveSheet,
  renameSheet,
  setSheetColor,
  setSheetHidden,
  setSheetProtection,
} from "./sheets/sheets.ts";
export { deleteCells, deleteColumns, deleteRows, insertCells, insertColumns, insertRows } from "./shifts/shiftCells.ts";
export { type CellFormat, cellFormatAt, cellFormatOf, defaultCellFont, styleAt } from "./styles/cellFormat.ts";
export { copyStyles } from "./styles/copyStyles.ts";
export { builtInNumberFormats, setNumberFormatDecimals } from "./styles/numberFormats.ts";
export { type ArrayFormula, arraysIn } from "./values/arraysIn.ts";
