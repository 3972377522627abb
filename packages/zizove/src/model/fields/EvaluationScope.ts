import type { FieldContext, FieldValue } from "./FieldContext.ts";
import type { FieldDiagnostic } from "./FieldDiagnostic.ts";
import type { FieldNotEvaluatedError, NotEvaluatedReason } from "./FieldNotEvaluatedError.ts";
import type { FieldResultContent, InlineResult } from "./FieldResultContent.ts";

export interface EvaluationOptions {
  /** Lets a field pass that asks to keep the formatting of its last result; else it is not evaluated. */
  readonly preserveCachedFormatting?: boolean;
}

/** What an evaluation has come to. */
export type EvaluationOutcome = { readonly diagnostics: readonly FieldDiagnostic[] } & (
  | { readonly status: "success"; readonly result: FieldResultContent }
  | { readonly status: "error"; readonly error: unknown }
  | { readonly status: "notEvaluated"; readonly reason: NotEvaluatedReason; readonly error: FieldNotEvaluatedError }
);

export type EvaluationFunction = (scope: EvaluationScope) => FieldResultContent;

/** What one evaluation hands down to the nodes of its instruction. */
export interface EvaluationScope {
  readonly context: FieldContext;
  readonly options?: EvaluationOptions;
  /** The field whose switches are applied, to be named in what they report. Formulas have no name. */
  readonly instruction?: string;
  reportDiagnostic(diagnostic: FieldDiagnostic): void;
  /** Makes a text of a value, with these run properties. */
  inline(value: FieldValue, rPr?: object): InlineResult;
  /** Evaluates a field within this one. When that fails, this one does, too. */
  evaluateChild(evaluate: EvaluationFunction, context?: FieldContext): EvaluationOutcome;
}
