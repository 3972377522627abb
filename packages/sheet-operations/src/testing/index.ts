export { createDataValidation } from "../validations/dataValidations.ts";
export { assertSurvivesSaving } from "./assertSurvivesSaving.ts";
export { editAtRandom } from "./editAtRandom.ts";
export { findFaults } from "./findFaults.ts";
export { largeWorkbook } from "./largeWorkbook.ts";
export { randomOperations } from "./randomOperations.ts";
export { randomShifts } from "./randomStructureOperations.ts";
export { runOperation, testHost } from "./runOperation.ts";
export { SheetDice } from "./SheetDice.ts";
