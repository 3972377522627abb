import { logger } from "@zorvy/signals";
import { VError } from "@zorvy/utils";
import type { FieldEvaluation } from "./evaluateInstruction.ts";

/**
 * Returns a function that logs the errors of a field. Fields are evaluated on each drawing, so the same error is only
 * logged again after it has changed or disappeared. The text of the field isn't logged.
 */
export function createFieldErrorReporter(field: { readonly _id: string }): (evaluation: FieldEvaluation) => void {
  let knownWarnings = "";
  let knownFailure = "";

  return (evaluation) => {
    const diagnostics = evaluation.diagnostics.map(({ code, severity, instruction, switchCode }) => ({
      code,
      severity,
      instruction,
      switchCode,
    }));
    const warnings = diagnostics.filter(({ severity }) => severity === "warning");
    const warningText = warnings.length ? JSON.stringify(warnings) : "";
    if (warningText && warningText !== knownWarnings) {
      logger.warn("Computed field evaluation warnings", "model", {
        additional: { fieldId: field._id, diagnostics: warnings },
      });
    }
    knownWarnings = warningText;

    if (evaluation.status === "success") {
      knownFailure = "";
      return;
    }
    const { status, failureStage, error: cause } = evaluation;
    const reason = status === "notEvaluated" ? evaluation.reason : undefined;
    const failureText = JSON.stringify([status, failureStage, describe(cause), reason]);
    if (failureText === knownFailure) return;
    knownFailure = failureText;
    const error = new VError("Computed field evaluation failed", {
      additional: { fieldId: field._id, status, failureStage, reason, layoutState: layoutStateOf(cause), diagnostics },
    });
    error.stack = withFramesOf(cause, error.stack);
    logger.error("Error evaluating computed field", "model", { error });
  };
}

function describe(error: unknown): string {
  if (error instanceof Error) return error.stack ?? error.message;
  return typeof error === "string" ? error : typeof error;
}

/** Returns a stack with the frames of `cause`, but without its message, which can contain the text of the field. */
function withFramesOf(cause: unknown, stack = ""): string {
  const frames = cause instanceof Error ? cause.stack?.match(/^\s+at .*/gm) : undefined;
  return frames ? [stack.split("\n", 1)[0], ...frames].join("\n") : stack;
}

/** Returns why the layout couldn't determine a page, if the error says so. */
function layoutStateOf(error: unknown): unknown {
  return error instanceof VError ? error.additional?.layoutState : undefined;
}
