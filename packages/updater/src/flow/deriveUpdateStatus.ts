/*
 * Reduces the state of the updater to the flat status that is shown outside it. The first switch
 * settles the scenarios that need no look at the fetch phase, and only `FETCH_UPDATE` goes on to
 * the second one. The state holds no download progress, so the caller passes it in, and it is used
 * only while downloading.
 */
import { VUnreachableError } from "@zorvy/utils";
import type { AppUpdateState, UpdateFailure } from "./AppUpdateState.ts";

export interface DownloadProgress {
  /** Whether this is the installer of the new version or that of the installed one, which is kept for a rollback. */
  item: "target" | "rollback";
  transferredBytes: number;
  totalBytes: number;
}

/** The status of the updater for the rest of the application. */
export type UpdateStatus =
  | { kind: "idle" | "checking" }
  | { kind: "downloading"; version: string; progress: DownloadProgress | null }
  | {
      kind:
        | "verifying"
        | "ready"
        | "preparingToQuit"
        | "healthCheck"
        | "committing"
        | "recoveryRequired"
        | "restartRequired";
      version: string;
    }
  | { kind: "repairRequired"; version: string; manualRecovery: "lastKnownGoodInstaller" }
  | ({ kind: "error"; canRetry: boolean; canDismiss: boolean } & UpdateFailure);

export function deriveUpdateStatus(state: AppUpdateState, progress: DownloadProgress | null): UpdateStatus {
  switch (state.scenario) {
    case "NO_UPDATES":
      return { kind: "idle" };
    case "ERROR": {
      const { failure, retryState, dismissState } = state;
      // Only the existence of the two states is passed on. A retryable failure of a health check
      // gives `canRetry: true` and `canDismiss: false`.
      return { kind: "error", ...failure, canRetry: !!retryState, canDismiss: !!dismissState };
    }
    case "HEALTH_CHECK":
      return { kind: state.phase === "CHECK" ? "healthCheck" : "committing", version: state.operation.targetVersion };
    case "RECOVERY_REQUIRED": {
      const version = state.operation.targetVersion;
      if (state.reason === "repairRequired") {
        return { kind: "repairRequired", version, manualRecovery: "lastKnownGoodInstaller" };
      }
      // The reasons "operation" and "nativeOwnerAbsent" share one status.
      return { kind: state.reason === "restartRequired" ? "restartRequired" : "recoveryRequired", version };
    }
    case "FETCH_UPDATE":
      break;
    default:
      // The cases above cover each scenario of the type, so only a value that breaks the type at
      // run time gets here.
      throw new VUnreachableError(state, "Updater status cannot be derived from an unknown state");
  }
  // There is no default, so under strict null checks the compiler reports a phase that has no
  // case.
  switch (state.phase) {
    case "CHECK":
      return { kind: "checking" };
    case "DOWNLOAD":
      return { kind: "downloading", version: state.candidate.release.version, progress };
    case "VERIFY":
      return { kind: "verifying", version: state.candidate.release.version };
    case "READY":
      return { kind: "ready", version: state.update.candidate.release.version };
    case "PREPARE_TO_QUIT":
      return { kind: "preparingToQuit", version: state.update.candidate.release.version };
  }
}
