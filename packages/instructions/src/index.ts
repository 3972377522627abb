export { type AppliedBundle, applyBundle } from "./execution/applyBundle.ts";
export { executeInstruction } from "./execution/executeInstruction.ts";
export { FILTER_NAME, filterReference } from "./execution/filterNames.ts";
export { type Merge, mergeIndexOf } from "./execution/mergeIndexOf.ts";
export { pushesCellsOff } from "./execution/runShiftCells.ts";
export { withSectionIds } from "./execution/securedRanges.ts";
export { copyToRow, OwnRowFormulas } from "./formulas/copyToRow.ts";
export { moveCutFormulas } from "./formulas/followCut.ts";
export { motionOf } from "./formulas/followShift.ts";
export { movedFormulas } from "./formulas/movedFormulas.ts";
export {
  type ReferenceTransform,
  referenceAfter,
  referenceAfterCut,
  referenceAfterShift,
  SheetNames,
} from "./formulas/moveReferences.ts";
export { readInSorting } from "./formulas/readInSorting.ts";
export { formulaTextAt } from "./formulas/sharedFormulas.ts";
export { carryNote } from "./instruction/carryNote.ts";
export { cellsAfterStep, movesCells } from "./instruction/cellsAfterStep.ts";
export { cellsOf } from "./instruction/cellsOf.ts";
export { changesMerges } from "./instruction/changesMerges.ts";
export type { EditInstruction, InstructionCommand, Properties } from "./instruction/EditInstruction.ts";
export { isEditInstruction } from "./instruction/isEditInstruction.ts";
export { tagOf } from "./instruction/mapFields.ts";
export { nameOfCopy, SHEET_NAME_LENGTH } from "./instruction/nameOfCopy.ts";
export { SheetOp } from "./instruction/SheetOp.ts";
export { isSheetChange, sheetIndexAfter } from "./instruction/sheetIndexAfter.ts";
