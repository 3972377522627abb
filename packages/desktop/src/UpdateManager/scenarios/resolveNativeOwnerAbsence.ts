/*
 * Settles an operation that has lost its installer, by comparing the running version with the
 * target: a match commits the update, anything else abandons it. Both ways store the new state
 * through `keep` first and send `NATIVE_OWNER_ABSENCE_RESOLVED` afterwards, so a failed write
 * never leaves the scenario ahead of the store.
 */
import { type ActiveOperation, createUpdateError, logUpdateEvent, operationBindingMatches } from "@zorvy/updater";
import type { UpdateNotice } from "../UpdateFeedback.ts";
import { abandonOperation } from "./abandonOperation.ts";
import { logCommit, offerIdOf } from "./logFailedInstallation.ts";
import { logAndUnwrap, type UpdateStepContext } from "./UpdateStepContext.ts";

/**
 * Resolves an installation that the system's installer has abandoned. The running version shows whether it succeeded.
 * Returns `undefined` if a coordinator is working on it after all.
 */
export async function resolveNativeOwnerAbsence(
  scenario: UpdateStepContext,
  operation: ActiveOperation,
): Promise<UpdateNotice | undefined> {
  const { adapters, installState, updater } = scenario;
  const { processes, state: store } = adapters;
  const { version } = updater.identity;
  const isTarget = version === operation.targetVersion;
  const { activeOperation, pendingCandidate } = installState;
  const isStored = !!activeOperation && operationBindingMatches(activeOperation, operation);
  // The operation must still be the stored one. If the target runs, the pending candidate must
  // also have its version: with 2.1 running as the target, a stored candidate 2.0, or none, is
  // rejected.
  if (!isStored || (isTarget && pendingCandidate?.version !== version)) {
    throw createUpdateError("COORDINATOR_INSPECTION_REJECTED", { reason: "nativeOwnerAbsentStateMismatch" });
  }
  await logAndUnwrap(processes.awaitStartupReadiness());
  const { status } = await logAndUnwrap(processes.inspectCoordinator(operation));
  // Up to here no state has been kept and no event sent, so the caller can go on as before.
  if (status !== "NATIVE_OWNER_ABSENT") return;

  if (!isTarget) {
    const { state } = await abandonOperation(scenario, operation, "The system's installer has gone");
    await scenario.keep(state);
    scenario.transition({ type: "NATIVE_OWNER_ABSENCE_RESOLVED", operation });
    logUpdateEvent("recovery.nativeOwnerAbsent.baselineReplaced", { runningVersion: version });
    return { kind: "failed" };
  }
  // If this step rejects, the commit below isn't reached and the operation stays stored.
  await logAndUnwrap(processes.discardRecoveryAnchor(operation));
  const healthAcknowledgedAt = Date.now();
  const committed = store.commitHealthyUpdate(operation, healthAcknowledgedAt);
  await scenario.keep(await logAndUnwrap(committed, { as: "COMMIT_STATE_FAILED" }));
  scenario.transition({ type: "NATIVE_OWNER_ABSENCE_RESOLVED", operation });
  logCommit(offerIdOf(installState), operation, healthAcknowledgedAt, "nativeOwnerAbsent");
  return { kind: "installed", version };
}
