import type { Retryability, UpdateErrorCode, UpdateErrorContext, UpdatePhase } from "../errors/UpdateError.ts";
import type { ReadyUpdate, UpdateCandidate } from "../manifests/ReadyUpdate.ts";
import type { ActiveOperation } from "../state/InstallState.ts";

/** An installation that is being prepared. Its request has no digest before it is written. */
export type PreparedOperation = Omit<ActiveOperation, "requestDigest">;

/** What an `UpdateError` leaves behind in the state. */
export interface UpdateFailure {
  code: UpdateErrorCode;
  phase: UpdatePhase;
  retryability: Retryability;
  context: UpdateErrorContext;
}

/** Why the application can't go on updating itself before the user has looked after an earlier installation. */
export type RecoveryReason = "operation" | "nativeOwnerAbsent" | "restartRequired" | "repairRequired";

type PrepareToQuit = { scenario: "FETCH_UPDATE"; phase: "PREPARE_TO_QUIT"; update: ReadyUpdate };
export type RequestNotPersistedState = PrepareToQuit & { operation: PreparedOperation; requestPersisted: false };
export type RequestPersistedState = PrepareToQuit & { operation: ActiveOperation; requestPersisted: true };

export type HealthCheckState = { scenario: "HEALTH_CHECK"; operation: ActiveOperation } & (
  | { phase: "CHECK" }
  | { phase: "COMMIT"; healthAcknowledgedAt: number }
);

/** Where the updater stands. It starts idle with each start of the application. */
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
      /** Where another attempt begins, if one may help. */
      retryState: AppUpdateState | null;
      /** Where the updater goes on when the failure is left alone. */
      dismissState: AppUpdateState | null;
    };

export const idleState: AppUpdateState = { scenario: "NO_UPDATES" };
