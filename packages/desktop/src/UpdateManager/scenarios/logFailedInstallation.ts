/*
 * Reports how an installation ended to the funnel log. Results that allow another try are logged
 * as attempts, and final ones as terminal outcomes. Both failures and commits build their fields
 * with `describe`, which derives an outcome id from the offer and the operation. If the offer is
 * unknown, it logs a skipped outcome and the funnel event is left out.
 */
import {
  type ActiveOperation,
  type FunnelTerminal,
  funnelOutcomeId,
  type InstallState,
  logFunnelAttempt,
  logFunnelStage,
  logFunnelTerminal,
  logUpdateEvent,
  type OperationFailureCode,
  type OperationResult,
} from "@zorvy/updater";

/** Failures that mean, or may mean, that the update was tampered with. */
const SECURITY_FAILURES: readonly OperationFailureCode[] = [
  "INVALID_REQUEST",
  "REQUEST_SUBSTITUTION",
  "OPERATION_REPLAY",
  "COORDINATOR_INTEGRITY_FAILURE",
  "PROCESS_IDENTITY_MISMATCH",
  "HELPER_AUTHENTICATION_FAILED",
  "MANIFEST_VERIFICATION_FAILED",
  "ARTIFACT_VERIFICATION_FAILED",
];

/** Logs the result of an installation that didn't install the new version. */
export function logFailedInstallation(state: InstallState, operation: ActiveOperation, result: OperationResult): void {
  const { status, completedAt } = result;
  const failure = "failure" in result ? result.failure : undefined;
  // A cancelled authorization carries its phase on the result itself, not in a `failure`.
  const phase = failure?.phase ?? (status === "AUTHORIZATION_CANCELLED" ? result.phase : null);
  // A function, because the outcome is part of the id and is chosen further down.
  const fieldsOf = (outcome: string) =>
    describe(
      offerIdOf(state),
      operation,
      { outcome, completedAt, status, code: failure?.code ?? null, phase },
      "durableResult",
    );
  if (status === "RETRY_READY" || status === "AUTHORIZATION_CANCELLED") {
    const outcome = status === "RETRY_READY" ? "retryReady" : "authorizationCancelled";
    const fields = fieldsOf(outcome);
    if (fields) logFunnelAttempt(outcome, fields);
    return;
  }
  // Matters for `TERMINAL_FAILURE` alone. A `ROLLED_BACK` result with
  // `ARTIFACT_VERIFICATION_FAILED` is still logged as `rolledBack`.
  const isAttack = failure && SECURITY_FAILURES.includes(failure.code);
  const outcomes: Partial<Record<OperationResult["status"], FunnelTerminal>> = {
    ROLLED_BACK: "rolledBack",
    REPAIR_REQUIRED: "repairRequired",
    TERMINAL_FAILURE: isAttack ? "securityRejected" : "terminalFailure",
  };
  // The assertion relies on the caller: a committed result has no entry in the table and must go
  // to `logCommit`.
  const outcome = outcomes[status]!;
  const fields = fieldsOf(outcome);
  if (fields) logFunnelTerminal(outcome, fields);
}

/**
 * Logs that a new version is installed and works. `offerId` is the digest of its release manifest, if that is still
 * known.
 */
export function logCommit(
  offerId: string | undefined,
  operation: Omit<ActiveOperation, "startedAt">,
  completedAt: number,
  source: "healthAcknowledgement" | "durableResult" | "nativeOwnerAbsent" | "persistedCommit",
): void {
  const stage = { offerId, targetVersion: operation.targetVersion, source };
  // Both stages are logged even without an offer id. Only the terminal event below depends on it.
  logFunnelStage("installed", stage);
  logFunnelStage("committed", stage);
  const outcome = "committed";
  const ending = { outcome, completedAt, status: "COMMITTED", code: null, phase: null };
  const fields = describe(offerId, operation, ending, source);
  if (fields) logFunnelTerminal(outcome, fields);
}

/** Returns `undefined` if the offer is no longer known. */
function describe(
  offerId: string | undefined,
  { operationId, requestDigest, targetVersion }: Omit<ActiveOperation, "startedAt">,
  ending: { outcome: string; completedAt: number; status: string; code: string | null; phase: string | null },
  source: string,
): Record<string, unknown> | undefined {
  const { outcome, completedAt, status: coordinatorStatus, code: failureCode, phase: failurePhase } = ending;
  if (!offerId) {
    // For these two sources, the skipped outcome gets a reason of its own, so that it can be told
    // apart in the log.
    const isWithoutWord = source === "nativeOwnerAbsent" || source === "persistedCommit";
    const reason = isWithoutWord ? "committedOutcomeIdentityUnavailable" : "offerIdentityUnavailable";
    logUpdateEvent("funnel.outcome.skipped", { reason, coordinatorStatus }, "warn");
    return;
  }
  // The target version, phase and source aren't part of the id, so they don't tell two outcomes
  // apart.
  const identity = { offerId, operationId, requestDigest, outcome, completedAt, reasonCode: failureCode };
  const outcomeId = funnelOutcomeId(identity);
  return { offerId, outcomeId, targetVersion, coordinatorStatus, completedAt, failureCode, failurePhase, source };
}

/** Returns the digest of the release manifest that offered the pending update. */
export function offerIdOf(state: InstallState): string | undefined {
  // Gives `undefined` when no candidate is pending, which `describe` treats as an unknown offer.
  return state.pendingCandidate?.releaseManifest.sha256;
}
