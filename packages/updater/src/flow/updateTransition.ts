/*
 * Computes the state that follows from a state and an event, without changing its input or causing
 * side effects. `nextState` answers with a state, a mismatch or `undefined`, and
 * `updateTransition` turns that answer into a result. From idle, an update goes through check,
 * download, verification and ready to the preparation for quitting. A health check, a required
 * recovery and a restored update also begin at idle. A failure wraps the way back in an `ERROR`
 * state, from which `RETRY` and `DISMISS_ERROR` take it.
 */
import { err, isNewerVersion, ok, type Result, VError } from "@zorvy/utils";
import {
  isSameCandidate,
  type ReadyUpdate,
  type UpdateCandidate,
  validateReadyUpdate,
} from "../manifests/ReadyUpdate.ts";
import type { OperationReference } from "../operation/OperationReference.ts";
import { operationBindingMatches } from "../operation/OperationReference.ts";
import type { ActiveOperation } from "../state/InstallState.ts";
import {
  type AppUpdateState,
  type HealthCheckState,
  idleState,
  type PreparedOperation,
  type RecoveryReason,
  type UpdateFailure,
} from "./AppUpdateState.ts";

export type AppUpdateEvent =
  | { type: "START_CHECK" | "CHECK_CANCELLED" | "NO_UPDATE" | "DOWNLOAD_COMPLETED" | "HANDOFF_CANCELLED" }
  | { type: "COMMIT_SUCCEEDED" | "RETRY" | "DISMISS_ERROR" }
  | { type: "CANDIDATE_VERIFIED"; candidate: UpdateCandidate }
  | { type: "ARTIFACTS_VERIFIED" | "READY_REPLACED" | "RESTORE_READY"; update: ReadyUpdate }
  | { type: "INSTALL_REQUESTED"; operation: PreparedOperation }
  | { type: "OPERATION_REQUEST_PERSISTED"; reference: OperationReference }
  | { type: "START_HEALTH_CHECK"; operation: ActiveOperation }
  | { type: "REQUIRE_RECOVERY"; operation: ActiveOperation; reason: RecoveryReason }
  | { type: "HEALTH_ACKNOWLEDGED"; at: number }
  | { type: "COMMIT_RECOVERED"; operationId: string }
  | { type: "NATIVE_OWNER_ABSENCE_RESOLVED"; operation: OperationReference }
  | { type: "FAIL"; failure: UpdateFailure };

/** Thrown for an event that isn't valid in the current state, or whose data doesn't match it. */
export class AppUpdateFlowError extends VError {
  override name = "AppUpdateFlowError";

  constructor(readonly code: "INVALID_TRANSITION" | "PAYLOAD_MISMATCH") {
    super(`APP update transition rejected: ${code}`, { additional: { code } });
  }
}

type Next = AppUpdateState | "PAYLOAD_MISMATCH" | undefined;

/** Returns the state after an event. All state changes of the updater use this function. */
export function updateTransition(
  state: AppUpdateState,
  event: AppUpdateEvent,
): Result<AppUpdateState, AppUpdateFlowError> {
  const next = nextState(state, event);
  // `typeof null` is "object" too, so `nextState` must turn a missing retry or dismiss state into
  // `undefined` before it gets here.
  if (typeof next === "object") return ok(next);
  return err(new AppUpdateFlowError(next ?? "INVALID_TRANSITION"));
}

/** Returns `undefined` if the event isn't valid in this state. */
function nextState(state: AppUpdateState, event: AppUpdateEvent): Next {
  const isIdle = state.scenario === "NO_UPDATES";
  // This is `undefined` in other scenarios, so `fetching?.phase` tests the scenario and the phase
  // at once.
  const fetching = state.scenario === "FETCH_UPDATE" ? state : undefined;
  const failed = state.scenario === "ERROR" ? state : undefined;
  switch (event.type) {
    case "START_CHECK":
      return isIdle ? { scenario: "FETCH_UPDATE", phase: "CHECK" } : undefined;
    case "CHECK_CANCELLED":
      // Idle is accepted too, so a cancellation that arrives after the check has already ended
      // changes nothing.
      return isIdle || isFetching(state) ? idleState : undefined;
    case "NO_UPDATE":
      return fetching?.phase === "CHECK" ? idleState : undefined;
    case "CANDIDATE_VERIFIED":
      if (fetching?.phase !== "CHECK") return;
      return { scenario: "FETCH_UPDATE", phase: "DOWNLOAD", candidate: event.candidate };
    case "DOWNLOAD_COMPLETED":
      return fetching?.phase === "DOWNLOAD" ? { ...fetching, phase: "VERIFY" } : undefined;
    case "ARTIFACTS_VERIFIED":
      if (fetching?.phase !== "VERIFY") return;
      // The verified files must belong to the candidate that was downloaded, not just to some
      // valid update.
      return ready(event.update, ({ candidate }) => isSameCandidate(candidate, fetching.candidate));
    case "READY_REPLACED":
      if (fetching?.phase !== "READY") return;
      // With 1.1.0 ready, 1.2.0 replaces it, but another 1.1.0 is a mismatch.
      return ready(event.update, (update) => isNewerVersion(versionOf(update), versionOf(fetching.update)));
    case "RESTORE_READY":
      return isIdle ? ready(event.update) : undefined;
    case "INSTALL_REQUESTED":
      if (fetching?.phase !== "READY") return;
      if (event.operation.targetVersion !== versionOf(fetching.update)) return "PAYLOAD_MISMATCH";
      return { ...fetching, phase: "PREPARE_TO_QUIT", operation: event.operation, requestPersisted: false };
    case "OPERATION_REQUEST_PERSISTED": {
      const { operationId, requestDigest } = event.reference;
      // This refuses a wrong phase, a second report and the id of another operation alike.
      // TypeScript also narrows `fetching` through this constant, which the spread below relies
      // on.
      const isOurs =
        fetching?.phase === "PREPARE_TO_QUIT" &&
        !fetching.requestPersisted &&
        fetching.operation.operationId === operationId;
      if (!isOurs) return "PAYLOAD_MISMATCH";
      return { ...fetching, operation: { ...fetching.operation, requestDigest }, requestPersisted: true };
    }
    case "HANDOFF_CANCELLED":
      if (fetching?.phase !== "PREPARE_TO_QUIT") return;
      // The operation is dropped, even if its request was persisted, so another installation needs
      // a new `INSTALL_REQUESTED`.
      return { scenario: "FETCH_UPDATE", phase: "READY", update: fetching.update };
    case "START_HEALTH_CHECK":
      return isIdle ? { scenario: "HEALTH_CHECK", phase: "CHECK", operation: event.operation } : undefined;
    case "REQUIRE_RECOVERY":
      if (!isIdle) return;
      return { scenario: "RECOVERY_REQUIRED", operation: event.operation, reason: event.reason };
    case "HEALTH_ACKNOWLEDGED":
      if (state.scenario !== "HEALTH_CHECK" || state.phase !== "CHECK") return;
      return { ...state, phase: "COMMIT", healthAcknowledgedAt: event.at };
    case "COMMIT_SUCCEEDED":
      return state.scenario === "HEALTH_CHECK" && state.phase === "COMMIT" ? idleState : undefined;
    case "COMMIT_RECOVERED":
      // Without a health check the left side is `undefined`, which equals no id, so the event is
      // refused.
      return healthCheckOf(state)?.operation.operationId === event.operationId ? idleState : undefined;
    case "NATIVE_OWNER_ABSENCE_RESOLVED":
      if (state.scenario !== "RECOVERY_REQUIRED" || state.reason !== "nativeOwnerAbsent") return;
      return operationBindingMatches(state.operation, event.operation) ? idleState : undefined;
    case "FAIL":
      return failed ? undefined : failure(state, event.failure);
    case "RETRY":
      // If the failure has neither a retry nor a dismiss state, no event leaves the error.
      return failed?.retryState ?? undefined;
    case "DISMISS_ERROR":
      return failed?.dismissState ?? undefined;
  }
}

/**
 * Shared by the events that bring an update into `READY`. `isExpected` receives the validated
 * payload, and that same payload enters the state, so what was compared is what is kept.
 */
function ready(update: ReadyUpdate, isExpected: (update: ReadyUpdate) => boolean = () => true): Next {
  const valid = validateReadyUpdate(update, update.rollback.version);
  if (!valid.ok || !isExpected(valid.payload)) return "PAYLOAD_MISMATCH";
  return { scenario: "FETCH_UPDATE", phase: "READY", update: valid.payload };
}

/** After a failure while the coordinator takes over an installation, the updater continues only at the next start. */
function failure(state: AppUpdateState, failure: UpdateFailure): AppUpdateState {
  const isReady = state.scenario === "FETCH_UPDATE" && state.phase === "READY";
  // Unfinished fetching is given up and starts over from idle. The scenarios left with `null` are
  // the handover, the health check and the required recovery.
  const beginning = state.scenario === "NO_UPDATES" || isFetching(state) ? idleState : null;
  const dismissState = isReady ? state : beginning;
  // A failed health check can be repeated but not dismissed, so the user can't skip it. Elsewhere
  // both ways lead to the same state.
  const retryState = state.scenario === "HEALTH_CHECK" ? state : dismissState;
  return {
    scenario: "ERROR",
    failure,
    retryState: failure.retryability === "retryable" ? retryState : null,
    dismissState,
  };
}

/**
 * `READY` and `PREPARE_TO_QUIT` are left out on purpose: otherwise a cancelled check would throw
 * away a verified update or an installation that is being handed over.
 */
function isFetching(state: AppUpdateState): boolean {
  return state.scenario === "FETCH_UPDATE" && ["CHECK", "DOWNLOAD", "VERIFY"].includes(state.phase);
}

/**
 * Looks through an error at the health check that a retry would resume. After a terminal failure
 * there is no retry state, so none is found.
 */
function healthCheckOf(state: AppUpdateState): HealthCheckState | undefined {
  if (state.scenario === "HEALTH_CHECK") return state;
  return state.scenario === "ERROR" && state.retryState?.scenario === "HEALTH_CHECK" ? state.retryState : undefined;
}

function versionOf(update: ReadyUpdate): string {
  return update.candidate.release.version;
}
