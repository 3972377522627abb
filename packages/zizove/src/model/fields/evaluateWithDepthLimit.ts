/*
 * Runs an evaluation function in a scope made for it, and turns what it returns or throws into an
 * outcome with a status. Nested fields come back here through `evaluateChild`, one level deeper,
 * and their diagnostics join those of the parent. One failed child makes the parent fail as well.
 */
import type { EvaluationFunction, EvaluationOutcome, EvaluationScope } from "./EvaluationScope.ts";
import type { FieldContext, FieldValue } from "./FieldContext.ts";
import type { FieldDiagnostic } from "./FieldDiagnostic.ts";
import { FieldNotEvaluatedError } from "./FieldNotEvaluatedError.ts";
import type { InlineResult } from "./FieldResultContent.ts";

/** Maximum nesting depth of fields. */
const MAXIMUM_DEPTH = 32;

/** Evaluates a field and its nested fields. Never throws. */
export function evaluateWithDepthLimit(
  context: FieldContext,
  evaluate: EvaluationFunction,
  depth = 0,
): EvaluationOutcome {
  const diagnostics: FieldDiagnostic[] = [];
  // The outermost field has depth 0 by default, so depth 32 is still evaluated and depth 33 is
  // refused.
  if (depth > MAXIMUM_DEPTH) {
    const additional = { depth, maximum: MAXIMUM_DEPTH };
    const message = "Maximum field evaluation depth exceeded";
    return failure(new FieldNotEvaluatedError("maxEvaluationDepthExceeded", message, { additional }), diagnostics);
  }
  const childErrors: unknown[] = [];
  // Each level works on a shallow copy of the context, so a property that a child reassigns in its
  // own context doesn't change for the parent.
  const scope: EvaluationScope = {
    context: { ...context },
    reportDiagnostic: (diagnostic) => diagnostics.push(diagnostic),
    inline,
    evaluateChild(evaluateChild, childContext = scope.context) {
      const child = evaluateWithDepthLimit(childContext, evaluateChild, depth + 1);
      diagnostics.push(...child.diagnostics);
      // Recorded here because the caller may ignore the status of the returned outcome.
      if (child.status !== "success") childErrors.push(child.error);
      return child;
    },
  };
  try {
    // `structuredClone` throws if the result isn't plain data, which is required to insert it into a document.
    const result = structuredClone(evaluate(scope));
    if (!childErrors.length) return { status: "success", result, diagnostics };
  } catch (error) {
    childErrors.push(error);
  }
  // The first error wins: if a child fails and its parent then throws, the child's error is
  // returned.
  return failure(childErrors[0], diagnostics);
}

function failure(error: unknown, diagnostics: readonly FieldDiagnostic[]): EvaluationOutcome {
  return error instanceof FieldNotEvaluatedError
    ? { status: "notEvaluated", reason: error.reason, error, diagnostics }
    : { status: "error", error, diagnostics };
}

function inline(value: FieldValue, rPr?: object): InlineResult {
  const text = { nodeType: "text", value: String(value), ...(rPr && { styles: { ownStyles: { rPr } } }) } as const;
  return { contentShape: "inline", nodes: [text] };
}
