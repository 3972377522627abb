import type { FieldContext, FieldValue } from "./FieldContext.ts";
import type { FieldDiagnostic } from "./FieldDiagnostic.ts";
import type { FieldNotEvaluatedError, NotEvaluatedReason } from "./FieldNotEvaluatedError.ts";
import type { FieldResultContent, InlineResult } from "./FieldResultContent.ts";

export interface EvaluationOptions {
  /**
   * Whether a switch that keeps the formatting of the last result is accepted. Otherwise such a field isn't evaluated.
   */
  readonly preserveCachedFormatting?: boolean;
}

export type EvaluationOutcome = { readonly diagnostics: readonly FieldDiagnostic[] } & (
  | { readonly status: "success"; readonly result: FieldResultContent }
  | { readonly status: "error"; readonly error: unknown }
  | { readonly status: "notEvaluated"; readonly reason: NotEvaluatedReason; readonly error: FieldNotEvaluatedError }
);

export type EvaluationFunction = (scope: EvaluationScope) => FieldResultContent;

/** The data and functions for evaluating the nodes of an instruction. */
export interface EvaluationScope {
  readonly context: FieldContext;
  readonly options?: EvaluationOptions;
  /** The name of the field, used in diagnostics. `undefined` for formulas. */
  readonly instruction?: string;
  reportDiagnostic(diagnostic: FieldDiagnostic): void;
  /** Returns a result with the value as text, formatted with these run properties. */
  inline(value: FieldValue, rPr?: object): InlineResult;
  /** Evaluates a nested field. If this fails, the outer evaluation fails, too. */
  evaluateChild(evaluate: EvaluationFunction, context?: FieldContext): EvaluationOutcome;
}
