import { VError } from "@zorvy/utils";

/** The step that failed when an event was applied. */
export type ApplyErrorName =
  | "CRDTError"
  | "ModelError"
  | "ReleaseError"
  | "DiscardError"
  | "RetreatError"
  | "AdvanceError"
  | "CommitError"
  | "UndoError";

/** An error of the editing core. The core reports it and continues with the next event. */
export class ApplyError extends VError {
  constructor(
    override readonly name: ApplyErrorName,
    cause: unknown,
    context?: Record<string, unknown>,
  ) {
    const text = cause instanceof Error ? cause.message : cause;
    super(typeof text === "string" && text ? `${name}: ${text}` : name, {
      cause,
      additional: { ...(cause instanceof VError && cause.additional), ...context },
    });
    if (cause instanceof Error && cause.stack) this.stack = cause.stack;
  }
}
