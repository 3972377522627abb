export { Calculation } from "./engine/Calculation.ts";
export { presentDay } from "./engine/presentDay.ts";
export type { ExternalAnswers, ExternalCall, ExternalDetails } from "./functions/external.ts";
export { ArrayValue } from "./values/ArrayValue.ts";
export { FormulaError } from "./values/FormulaError.ts";
export { isGrid } from "./values/grids.ts";
export type { Scalar, Value } from "./values/Value.ts";
export { CalculationServer } from "./worker/CalculationServer.ts";
export type { WorkerEvent, WorkerFunctionName, WorkerFunctions, WorkerRequest } from "./worker/messages.ts";
