import { err, type Failure, type Result } from "@zorvy/utils";

/** The stage of a print job. Everything before the helper's first message is "preparing". */
export type PrintStage = "preparing" | "opening-dialog" | "dialog-open" | "preparing-output" | "submitting";

export type PrintFailureCode =
  | "invalid-snapshot"
  | "preparation-failed"
  | "preparation-crashed"
  | "preparation-timeout"
  | "invalid-pdf"
  | "temporary-file"
  | "helper-unavailable"
  | "helper-crashed"
  | "invalid-protocol"
  | "native-failure"
  | "dialog-timeout"
  | "submission-timeout"
  | "interrupted";

/** Information about a hidden window that failed to render a document. */
export interface PreparationDiagnostics {
  phase: "capture-snapshot" | "load-renderer" | "render-pdf";
  webContentsId?: number;
  /** The system's id of the renderer process. */
  processId?: number;
  crashReason?: string;
  exitCode?: number;
  message?: string;
}

export interface PrintFailure {
  code: PrintFailureCode;
  stage: PrintStage;
  /** Whether the job may have reached the printer nevertheless. */
  submissionUncertain: boolean;
  /** The helper's own code for a "native-failure". */
  nativeCode?: string;
  preparation?: PreparationDiagnostics;
  /** Whether an unfinished file couldn't be removed. */
  cleanupFailed?: boolean;
}

/** "accepted" means that the printing system has the job, not that it is printed. */
export type PrintResult = Result<"accepted" | "cancelled", PrintFailure>;

/** The helper's code for a job that the printing system has refused, so that nothing was printed. */
const REFUSED = "submission-refused";

/** Returns a failed print. It is uncertain if the job was being submitted and wasn't refused. */
export function printFailure(
  code: PrintFailureCode,
  stage: PrintStage = "preparing",
  details?: Pick<PrintFailure, "nativeCode" | "preparation" | "cleanupFailed">,
): Failure<PrintFailure> {
  return err({
    code,
    stage,
    submissionUncertain: stage === "submitting" && details?.nativeCode !== REFUSED,
    ...details,
  });
}
