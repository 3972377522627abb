export { pasteComment, readComments } from "../comments/commentsInRange.ts";
export {
  addConditionalFormatting,
  deleteConditionalFormattingRule,
  updateConditionalFormatting,
} from "../conditionalFormats/conditionalFormats.ts";
export { createDataValidation } from "../validations/dataValidations.ts";
export type { CellValue } from "../values/setCellValues.ts";
export { assertSurvivesSaving } from "./assertSurvivesSaving.ts";
export { differenceOf } from "./differenceOf.ts";
export { editAtRandom, type RandomEdits } from "./editAtRandom.ts";
export { everyPlace, type Layout } from "./everyPlace.ts";
export { findFaults } from "./findFaults.ts";
export { generatedWorkbooks } from "./generatedWorkbooks.ts";
export { commit, largeWorkbook } from "./largeWorkbook.ts";
export { DOT } from "./randomFeatureOperations.ts";
export { randomOperations } from "./randomOperations.ts";
export { randomShifts } from "./randomStructureOperations.ts";
export { rearrangeAtRandom } from "./rearrangeAtRandom.ts";
export { assertSame, runOperation, testHost } from "./runOperation.ts";
export { SheetDice } from "./SheetDice.ts";
export { at, cellAt, contentsOf, edit, mapCells, openSheet, openTable } from "./sheetFixtures.ts";
