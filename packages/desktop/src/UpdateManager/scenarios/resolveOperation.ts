/*
 * Turns a stored operation into the state and event with which recovery goes on. A written
 * coordinator result takes precedence. Without one, the launch options, the coordinator's
 * inspection and the running version decide between a health check, a wait, giving up and
 * resuming. Results go through `applyResult`, which checks that they belong to the operation
 * before it commits, abandons, records or settles it. Events are only returned here, so the caller
 * has to send them.
 */
import {
  type ActiveOperation,
  type CoordinatorInspection,
  type CoordinatorOutcome,
  createUpdateError,
  type InstallState,
  type OperationResult,
  operationBindingMatches,
  type ResumeMode,
} from "@zorvy/updater";
import { isEqual } from "@zorvy/utils";
import { abandonOperation } from "./abandonOperation.ts";
import { logCommit, logFailedInstallation, offerIdOf } from "./logFailedInstallation.ts";
import { type RecoveredState, updateDiagnosticOf } from "./RecoveredState.ts";
import type { RecoveryOptions } from "./recoverUpdate.ts";
import { restoreReadyUpdate } from "./restoreReadyUpdate.ts";
import { logAndUnwrap, type UpdateStepContext } from "./UpdateStepContext.ts";

/** Processes the result of an installation or, if it is unfinished, decides how it continues. */
export async function resolveOperation(
  scenario: UpdateStepContext,
  state: InstallState,
  operation: ActiveOperation,
  options: RecoveryOptions,
): Promise<RecoveredState> {
  const { processes } = scenario.adapters;
  const running = scenario.updater.identity.version;
  const isTarget = running === operation.targetVersion;
  // Read before anything else, so that an existing result settles the operation even on a health
  // launch.
  const result = await logAndUnwrap(processes.readCoordinatorResult(operation));
  if (result) return applyResult(scenario, state, operation, result);
  // A health launch of any version but the target goes on to the inspection below.
  if (options.healthLaunch && isTarget) return { state, event: { type: "START_HEALTH_CHECK", operation } };

  // Shared by three answers: unchanged while somebody else works on the operation, with `isOwned:
  // false` if resuming isn't allowed, and with `isResumed` after a resume.
  const owned: RecoveredState = {
    state,
    isOwned: true,
    event: { type: "REQUIRE_RECOVERY", operation, reason: "operation" },
  };
  const inspection = await logAndUnwrap(processes.inspectCoordinator(operation));
  switch (inspection.status) {
    case "LIVE":
    case "EXTERNALLY_OWNED":
      return owned;
    case "NATIVE_OWNER_ABSENT":
      // Resolved after the application has started.
      return { state, event: { type: "REQUIRE_RECOVERY", operation, reason: "nativeOwnerAbsent" } };
    case "COMPLETED": {
      // The result may have been written between the first read and the inspection, so it is read
      // once more. If it is still absent, the operation is rejected, as its end can't be known.
      const late = await logAndUnwrap(processes.readCoordinatorResult(operation));
      if (late) return applyResult(scenario, state, operation, late);
      throw createUpdateError("OPERATION_RESULT_REJECTED", { reason: "completedResultMissing" });
    }
    case "RESUMABLE":
      break;
  }
  // With 1.0 installed and 1.1 as the target, running either of them is a normal stage of the
  // operation. If 1.2 runs, neither continuing nor rolling back fits any more.
  if (!isTarget && running !== state.installedVersion) {
    return abandonOperation(scenario, operation, "Another version was installed by hand");
  }
  const mode = resumeModeFor(inspection, isTarget);
  // Checked before `mayResume`, so the user learns about the restart even when resuming isn't
  // allowed.
  if (!mode) return { state, event: { type: "REQUIRE_RECOVERY", operation, reason: "restartRequired" } };
  if (!options.mayResume) return { ...owned, isOwned: false };
  // Asked last, directly before the resume. Any answer but "enabled" throws while the coordinator
  // hasn't been resumed yet.
  const { kind: authorization } = await scenario.adapters.authorization.authorize();
  if (authorization !== "enabled") {
    const context = { reason: "recoveryAuthorizationUnavailable", authorization };
    throw createUpdateError("COORDINATOR_RESUME_FAILED", context);
  }
  await logAndUnwrap(processes.resumeCoordinator(operation, inspection, mode));
  return { ...owned, isResumed: true };
}

/**
 * The inspections whose `state.phase` can be read. `resolveOperation` passes only "RESUMABLE"
 * ones, as "LIVE" has returned before.
 */
type Resumable = Extract<CoordinatorInspection, { status: "LIVE" | "RESUMABLE" }>;

/** Returns `undefined` if the computer must restart first. */
function resumeModeFor({ state }: Resumable, isTarget: boolean): ResumeMode | undefined {
  // The running version shows whether the restart has taken effect. An installation waits until
  // the target runs, a rollback until the target no longer runs. If the old version still runs in
  // phase "RESTART_REQUIRED", there is no mode yet.
  if (state.phase === "RESTART_REQUIRED") return isTarget ? "restartRequired" : undefined;
  if (state.phase === "ROLLBACK_RESTART_REQUIRED") return isTarget ? undefined : "rollbackRestartRequired";
  return "continue";
}

async function applyResult(
  scenario: UpdateStepContext,
  state: InstallState,
  operation: ActiveOperation,
  result: OperationResult,
): Promise<RecoveredState> {
  // A result of another operation must not change the stored state, so this comes before any use
  // of the store.
  if (!operationBindingMatches(operation, result)) {
    throw createUpdateError("OPERATION_RESULT_REJECTED", { reason: "adapterBindingMismatch" });
  }
  const { state: store, processes } = scenario.adapters;
  const running = scenario.updater.identity.version;
  const { status, operationId, requestDigest, completedAt } = result;
  // Only these four fields are stored and compared, so differences in the other fields of the
  // result don't make an outcome new.
  const outcome: CoordinatorOutcome = { status, operationId, requestDigest, completedAt };
  const diagnostic = updateDiagnosticOf(result);
  switch (result.status) {
    case "COMMITTED":
      // Three versions must agree: the reported, the running and the target one. If 2.0 was the
      // target and is reported as installed, but 1.9 runs, the operation is abandoned instead.
      if (result.installedVersion === running && running === operation.targetVersion) {
        return commit(scenario, state, operation, completedAt);
      }
      return abandonOperation(scenario, operation, "Another version was installed by hand");
    case "REPAIR_REQUIRED": {
      if (await processes.isCompletelyInstalled()) {
        return abandonOperation(scenario, operation, "The application was installed anew");
      }
      // Compared with the state from before the recording below. If the same outcome is found
      // again, the log entry and the notice aren't repeated, while the event and the diagnostic
      // are still returned.
      const isKnown = isEqual(state.lastOutcome, outcome);
      const recorded = await logAndUnwrap(store.recordCoordinatorOutcome(outcome), { as: "STATE_UNAVAILABLE" });
      if (!isKnown) logFailedInstallation(state, operation, result);
      const event = { type: "REQUIRE_RECOVERY", operation, reason: "repairRequired" } as const;
      return { state: recorded, event, diagnostic, notice: isKnown ? undefined : { kind: "failed" } };
    }
    case "ROLLED_BACK":
      if (result.restoredVersion !== running) {
        return abandonOperation(scenario, operation, "Another version was installed by hand");
      }
      break;
  }
  // Reached by a rollback to the version that runs and by the statuses without a case above, such
  // as "AUTHORIZATION_CANCELLED".
  const settled = await logAndUnwrap(store.settleCoordinatorOutcome(outcome), { as: "STATE_UNAVAILABLE" });
  logFailedInstallation(state, operation, result);
  // Works on the settled state, so a candidate that is still pending there can become ready again.
  const restored = await restoreReadyUpdate(scenario, settled);
  return { ...restored, diagnostic, notice: status === "AUTHORIZATION_CANCELLED" ? undefined : { kind: "failed" } };
}

/** Makes the running version the installed one. */
async function commit(
  { adapters }: UpdateStepContext,
  state: InstallState,
  operation: ActiveOperation,
  completedAt: number,
): Promise<RecoveredState> {
  // Uses the completion time from the result, not the current time, and the log entry below gets
  // the same one.
  const committed = await logAndUnwrap(adapters.state.commitHealthyUpdate(operation, completedAt), {
    as: "COMMIT_STATE_FAILED",
  });
  logCommit(offerIdOf(state), operation, completedAt, "durableResult");
  return { state: committed, notice: { kind: "installed", version: operation.targetVersion } };
}
