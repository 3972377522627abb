import { VError, type VErrorOptions } from "@zorvy/utils";
import type { FieldDiagnosticCode } from "./FieldDiagnostic.ts";

export type NotEvaluatedReason =
  FieldDiagnosticCode | "maxEvaluationDepthExceeded" | "bookmarkNotFound" | "layoutUnavailable" | "documentUnavailable";

/** Thrown if a field is valid but can't be evaluated, or not yet. The caller keeps the last result. */
export class FieldNotEvaluatedError extends VError {
  override name = "FieldNotEvaluatedError";
  readonly reason: NotEvaluatedReason;

  constructor(reason: NotEvaluatedReason, message: string, options?: VErrorOptions) {
    super(message, options);
    this.reason = reason;
  }
}
