export { type AppliedBundle, applyBundle } from "./execution/applyBundle.ts";
export { executeInstruction } from "./execution/executeInstruction.ts";
export { FILTER_NAME, filterReference } from "./execution/filterNames.ts";
export { KeptCommand } from "./execution/KeptCommand.ts";
export { type MergedRange, mergeIndexOf } from "./execution/mergeIndexOf.ts";
export { mergedRefShifter } from "./execution/merges.ts";
export { movesCellsOffSheet, shiftStore, shiftsWholeRowsOrColumns } from "./execution/runShiftCells.ts";
export { withSectionIds } from "./execution/securedRanges.ts";
export { deletionsOfLocalNames } from "./execution/worksheets.ts";
export { adjustCutFormulas } from "./formulas/adjustFormulasForCut.ts";
export { cellMotionOf } from "./formulas/adjustFormulasForShift.ts";
export { copyToRow, SameRowFormulas } from "./formulas/copyToRow.ts";
export { type CellMotion, FormulaMover, keepRange } from "./formulas/FormulaMover.ts";
export { findMovedFormulas } from "./formulas/findMovedFormulas.ts";
export {
  moveReference,
  type ReferenceTransform,
  referenceTransformForCut,
  referenceTransformForShift,
  referenceTransformOf,
  SheetNames,
} from "./formulas/moveReferences.ts";
export { referenceTransformForSorting } from "./formulas/referenceTransformForSorting.ts";
export { expandSharedFormulas, formulaTextAt } from "./formulas/sharedFormulas.ts";
export { cellsAfterStep, movesCells } from "./instruction/cellsAfterStep.ts";
export { changesMerges } from "./instruction/changesMerges.ts";
export { copyInstructionCells } from "./instruction/copyInstructionCells.ts";
export type {
  AttributeChanges,
  DeleteElement,
  EditInstruction,
  InsertElement,
  InstructionCommand,
  InstructionRows,
  MoveElement,
  ShiftCells,
  UpdateCells,
  UpdateElement,
} from "./instruction/EditInstruction.ts";
export { hasContent } from "./instruction/hasContent.ts";
export {
  CELL_FORMATS,
  INDEXED_LISTS,
  type IndexedList,
  indexedListAt,
  NOTE_AUTHORS,
  SHARED_STRINGS,
} from "./instruction/indexedLists.ts";
export { isEditInstruction } from "./instruction/isEditInstruction.ts";
export { isPathWithin, type ListChange, rebaseItemPath, rebaseListChange } from "./instruction/listChanges.ts";
export { elementTagOf, type FieldMap, mapContent, mapFields } from "./instruction/mapFields.ts";
export { moveElementWithAuthor } from "./instruction/moveElementWithAuthor.ts";
export { isSheetNameTaken, nameOfCopy, SHEET_NAME_LENGTH } from "./instruction/nameOfCopy.ts";
export { SheetOp } from "./instruction/SheetOp.ts";
export { isSheetChange, type SheetChange, sheetIndexAfter } from "./instruction/sheetIndexAfter.ts";
