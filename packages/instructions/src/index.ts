export { type AppliedBundle, applyBundle } from "./execution/applyBundle.ts";
export { executeInstruction } from "./execution/executeInstruction.ts";
export { FILTER_NAME, filterReference } from "./execution/filterNames.ts";
export { KeptCommand } from "./execution/KeptCommand.ts";
export { type Merge, mergeIndexOf } from "./execution/mergeIndexOf.ts";
export { mergedRefShifter } from "./execution/merges.ts";
export { movesWholeLines, pushesCellsOff, shiftStore } from "./execution/runShiftCells.ts";
export { withSectionIds } from "./execution/securedRanges.ts";
export { removalOfNames } from "./execution/worksheets.ts";
export { copyToRow, OwnRowFormulas } from "./formulas/copyToRow.ts";
export { FormulaMover, type Motion, stay } from "./formulas/FormulaMover.ts";
export { moveCutFormulas } from "./formulas/followCut.ts";
export { motionOf } from "./formulas/followShift.ts";
export { movedFormulas } from "./formulas/movedFormulas.ts";
export {
  moveReference,
  type ReferenceTransform,
  referenceAfter,
  referenceAfterCut,
  referenceAfterShift,
  SheetNames,
} from "./formulas/moveReferences.ts";
export { readInSorting } from "./formulas/readInSorting.ts";
export { formulaTextAt, looseCellsOf } from "./formulas/sharedFormulas.ts";
export { carryNote } from "./instruction/carryNote.ts";
export { cellsAfterStep, movesCells } from "./instruction/cellsAfterStep.ts";
export { cellsOf } from "./instruction/cellsOf.ts";
export { changesMerges } from "./instruction/changesMerges.ts";
export type {
  DeleteElement,
  EditInstruction,
  InsertElement,
  InstructionCommand,
  MoveElement,
  Properties,
  Rows,
  ShiftCells,
  UpdateCells,
  UpdateElement,
} from "./instruction/EditInstruction.ts";
export { hasContent } from "./instruction/hasContent.ts";
export {
  AUTHORS,
  CELL_FORMATS,
  INDEXED_LISTS,
  type IndexedList,
  indexedListAt,
  STRINGS,
} from "./instruction/indexedLists.ts";
export { isEditInstruction } from "./instruction/isEditInstruction.ts";
export { changeAfter, isWithin, itemAfter, type ListChange } from "./instruction/listChanges.ts";
export { type FieldMap, mapContent, mapFields, tagOf } from "./instruction/mapFields.ts";
export { isTaken, nameOfCopy, SHEET_NAME_LENGTH } from "./instruction/nameOfCopy.ts";
export { SheetOp } from "./instruction/SheetOp.ts";
export { isSheetChange, type SheetChange, sheetIndexAfter } from "./instruction/sheetIndexAfter.ts";
