import type { Retryability, UpdateErrorCode, UpdateErrorContext, UpdatePhase } from "../errors/UpdateError.ts";
import type { ReadyUpdate, UpdateCandidate } from "../manifests/ReadyUpdate.ts";
import type { ActiveOperation } from "../state/InstallState.ts";

/** An installation that is being prepared. The request isn't written yet, so it has no digest. */
export type PreparedOperation = Omit<ActiveOperation, "requestDigest">;

/** The fields of an `UpdateError` in the state. */
export interface UpdateFailure {
  code: UpdateErrorCode;
  phase: UpdatePhase;
  retryability: Retryability;
  context: UpdateErrorContext;
}

/** Why the user must check an earlier installation before the application can update itself again. */
export type RecoveryReason = "operation" | "nativeOwnerAbsent" | "restartRequired" | "repairRequired";

type PrepareToQuit = { scenario: "FETCH_UPDATE"; phase: "PREPARE_TO_QUIT"; update: ReadyUpdate };
export type RequestNotPersistedState = PrepareToQuit & { operation: PreparedOperation; requestPersisted: false };
export type RequestPersistedState = PrepareToQuit & { operation: ActiveOperation; requestPersisted: true };

export type HealthCheckState = { scenario: "HEALTH_CHECK"; operation: ActiveOperation } & (
  | { phase: "CHECK" }
  | { phase: "COMMIT"; healthAcknowledgedAt: number }
);

/** The state of the updater. It is idle at each start of the application. */
export type AppUpdateState =
  | { scenario: "NO_UPDATES" }
  | { scenario: "FETCH_UPDATE"; phase: "CHECK" }
  | { scenario: "FETCH_UPDATE"; phase: "DOWNLOAD" | "VERIFY"; candidate: UpdateCandidate }
  | { scenario: "FETCH_UPDATE"; phase: "READY"; update: ReadyUpdate }
  | RequestNotPersistedState
  | RequestPersistedState
  | HealthCheckState
  | { scenario: "RECOVERY_REQUIRED"; operation: ActiveOperation; reason: RecoveryReason }
  | {
      scenario: "ERROR";
      failure: UpdateFailure;
      /** The state for another attempt, or `null` if retrying can't help. */
      retryState: AppUpdateState | null;
      /** The state after the user dismisses the failure. */
      dismissState: AppUpdateState | null;
    };

export const idleState: AppUpdateState = { scenario: "NO_UPDATES" };
