export type { CellReader } from "./CellReader.ts";
export { Calculation, type CalculationOptions } from "./engine/Calculation.ts";
export type { ExternalAnswers, ExternalCall } from "./functions/external.ts";
export { type ErrorCode, FormulaError } from "./values/FormulaError.ts";
export type { Scalar, Value } from "./values/Value.ts";
