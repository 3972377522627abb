import type { CellPath } from "@zorvy/ranges";
import type { CalculatedCell } from "@zorvy/sheet-operations";
import { FormulaError } from "../values/FormulaError.ts";
import type { Value } from "../values/Value.ts";
import type { CallContext, FunctionFamily } from "./FunctionBody.ts";

/** A call whose answer comes from outside the workbook. */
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
 * Whoever answers such calls. Nobody is asked while formulas are worked out: there is an answer already, or there is
 * none.
 */
export interface ExternalAnswers {
  /** Without an answer, the cell keeps the result that it has. One that has none shows an error that tells why. */
  answerTo(call: ExternalCall): { readonly value: Value } | { readonly missing: string };
  /** What a cell keeps beside its part of the answer. The place is counted from the cell of the call. */
  detailsOf(cell: CellPath, row: number, column: number): ExternalDetails;
}

/** Why a formula that was typed just now has no answer where nobody gives any. */
const UNANSWERED = { ELVANIPRO: "ai-disabled", IMPORTRANGE: "error-while-fetching" };

function ask(context: CallContext, name: ExternalCall["name"], values: readonly Value[]): Value {
  const answer = context.workbook.external?.answerTo({ cell: context.cell, name, values });
  if (answer && "value" in answer) return answer.value;
  context.lacks = true;
  return FormulaError.of("#N/A", answer?.missing ?? UNANSWERED[name]);
}

export const external: FunctionFamily = {
  contextual: {
    ELVANIPRO: (context, ...values: Value[]) => ask(context, "ELVANIPRO", values),
    IMPORTRANGE: (context, ...values: Value[]) => ask(context, "IMPORTRANGE", values),
  },
};
