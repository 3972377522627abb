import type { CellPath } from "@zorvy/ranges";
import type { CalculatedCell } from "@zorvy/sheet-operations";
import { FormulaError } from "../values/FormulaError.ts";
import type { Value } from "../values/Value.ts";
import type { CallContext, FunctionGroup } from "./FunctionImplementation.ts";

/** A call of a function whose value comes from an external service. */
export interface ExternalCall {
  readonly cell: CellPath;
  readonly name: "ELVANIPRO" | "IMPORTRANGE";
  readonly values: readonly Value[];
}

export type ExternalDetails = Pick<
  CalculatedCell,
  "ai" | "aiUuid" | "aiSpill" | "importRangeUuid" | "importRangeNumFmt" | "formerImportRangeNumFmt"
>;

/**
 * Provides the values of such calls. Nothing is requested during a calculation: a value is already available, or it is
 * missing.
 */
export interface ExternalValues {
  /**
   * Returns the value of a call, or why it is missing. Without a value, the cell keeps its previous result, or shows an
   * error with this reason.
   */
  valueOf(call: ExternalCall): { readonly value: Value } | { readonly missing: string };
  /**
   * Returns additional properties to store in a cell with its part of the value. `row` and `column` are relative to the
   * cell of the call.
   */
  detailsOf(cell: CellPath, row: number, column: number): ExternalDetails;
}

/** The reasons for missing values if there is no external service. */
const UNANSWERED = { ELVANIPRO: "ai-disabled", IMPORTRANGE: "error-while-fetching" };

function ask(context: CallContext, name: ExternalCall["name"], values: readonly Value[]): Value {
  const answer = context.workbook.external?.valueOf({ cell: context.cell, name, values });
  if (answer && "value" in answer) return answer.value;
  context.lacks = true;
  return FormulaError.of("#N/A", answer?.missing ?? UNANSWERED[name]);
}

export const externalFunctions: FunctionGroup = {
  contextual: {
    ELVANIPRO: (context, ...values: Value[]) => ask(context, "ELVANIPRO", values),
    IMPORTRANGE: (context, ...values: Value[]) => ask(context, "IMPORTRANGE", values),
  },
};
