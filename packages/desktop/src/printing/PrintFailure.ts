import { err, type Failure, type Result } from "@zorvy/utils";

/** Where a print stands. All that happens before the helper's first word is "preparing". */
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

/** What is known of a hidden page that has failed to render a document. */
export interface PreparationDiagnostics {
  phase: "capture-snapshot" | "load-renderer" | "render-pdf";
  webContentsId?: number;
  /** Of the page, as the system numbers it. */
  processId?: number;
  crashReason?: string;
  exitCode?: number;
  message?: string;
}

export interface PrintFailure {
  code: PrintFailureCode;
  stage: PrintStage;
  /** The job may have reached the printer all the same. */
  submissionUncertain: boolean;
  /** The helper's own name for a "native-failure". */
  nativeCode?: string;
  preparation?: PreparationDiagnostics;
  /** A half-written file could not be removed. */
  cleanupFailed?: boolean;
}

/** "accepted" says that the printing system has the job, not that it is on paper. */
export type PrintResult = Result<"accepted" | "cancelled", PrintFailure>;

/** The helper's word for a job that the printing system has turned away, of which nothing can be on paper. */
const REFUSED = "submission-refused";

/** A failed print, which is uncertain when the job was on its way and nobody has turned it away. */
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
