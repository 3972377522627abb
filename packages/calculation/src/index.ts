export type { CellReader } from "./CellReader.ts";
export { Calculation, type CalculationOptions } from "./engine/Calculation.ts";
export type { ExternalAnswers, ExternalCall, ExternalDetails } from "./functions/external.ts";
export { ArrayValue } from "./values/ArrayValue.ts";
export { type ErrorCode, FormulaError } from "./values/FormulaError.ts";
export { isGrid } from "./values/grids.ts";
export type { Scalar, Value } from "./values/Value.ts";
