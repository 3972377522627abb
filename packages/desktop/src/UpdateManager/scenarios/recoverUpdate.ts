import {
  type ActiveOperation,
  baselineInstallState,
  createUpdateError,
  type InstallState,
  logUpdateEvent,
  logUpdateWarning,
  measureDuration,
  type OperationReference,
  operationBindingMatches,
  UpdateError,
  withUpdateLogContext,
} from "@zorvy/updater";
import { isEqual } from "@zorvy/utils";
import { abandonOperation } from "./abandonOperation.ts";
import type { RecoveredState } from "./RecoveredState.ts";
import { resolveOperation } from "./resolveOperation.ts";
import { restoreReadyUpdate } from "./restoreReadyUpdate.ts";
import { logAndUnwrap, type UpdateStepContext } from "./UpdateStepContext.ts";

export interface RecoveryOptions {
  /**
   * Set if the coordinator has started this process to check whether it works. Old command lines don't name the
   * operation, so it is then taken from the stored state.
   */
  healthLaunch?: { operation: OperationReference | null };
  /** Whether an interrupted installation may be resumed. Must be `false` while documents are open. */
  mayResume?: boolean;
}

/** Restores the state of the updates from the stored data, and completes an installation that was started. */
export async function recoverUpdate(scenario: UpdateStepContext, options: RecoveryOptions): Promise<RecoveredState> {
  const measured = measureDuration();
  logUpdateEvent("recovery.stateLoad.started", { runningVersion: scenario.updater.identity.version });
  const state = await loadState(scenario);
  const operation = state.activeOperation;
  if (!operation) {
    const loaded = { outcome: "inactive", pendingCandidate: !!state.pendingCandidate, ...measured() };
    logUpdateEvent("recovery.stateLoad.completed", loaded);
    return restoreReadyUpdate(scenario, state);
  }
  const launched = options.healthLaunch?.operation;
  if (launched && !operationBindingMatches(operation, launched)) {
    throw createUpdateError("HEALTH_OPERATION_MISMATCH", { reason: "launchBindingMismatch" });
  }
  const { operationId, targetVersion } = operation;
  return withUpdateLogContext({ operationId }, async () => {
    logUpdateEvent("recovery.stateLoad.completed", { outcome: "activeOperation", targetVersion, ...measured() });
    const recovery = await settleOrAbandon(scenario, state, operation, options).catch((error) => {
      const code = error instanceof UpdateError ? error.code : null;
      logUpdateWarning("recovery.operation.completed", error, { outcome: "failed", code, ...measured() });
      throw error;
    });
    const { event, isOwned = false, diagnostic } = recovery;
    const fields = { outcome: event?.type ?? "idle", isOwned, diagnostic: diagnostic?.kind ?? null, ...measured() };
    logUpdateEvent("recovery.operation.completed", fields);
    return recovery;
  });
}

/** If the stored state is missing, or as empty as after a loss, looks for the backup stored with an operation. */
async function loadState({ adapters: { state, processes }, updater }: UpdateStepContext): Promise<InstallState> {
  const loaded = await state.load();
  if (loaded.ok) {
    const isBare = isEqual(loaded.payload, baselineInstallState(loaded.payload.installedVersion));
    if (!isBare) return loaded.payload;
  } else {
    const { code } = loaded.error;
    logUpdateWarning("recovery.stateLoad.completed", loaded.error, { outcome: "failed", code });
    if (code !== "INVALID_STORED_STATE") return logAndUnwrap(loaded, { as: "STATE_UNAVAILABLE" });
  }
  const anchor = await processes.discoverRecoveryAnchor();
  const restored = anchor.ok && anchor.payload ? await state.restoreActiveOperation(anchor.payload) : undefined;
  if (restored?.ok) return restored.payload;
  // A missing backup must not block the application.
  const problem = anchor.ok ? restored?.error : anchor.error;
  if (problem) logUpdateWarning("recovery.anchor.rejected", problem);
  if (loaded.ok) return loaded.payload;
  return logAndUnwrap(state.replaceWithBaseline(updater.identity.version), { as: "STATE_UNAVAILABLE" });
}

async function settleOrAbandon(
  scenario: UpdateStepContext,
  state: InstallState,
  operation: ActiveOperation,
  options: RecoveryOptions,
): Promise<RecoveredState> {
  try {
    return await resolveOperation(scenario, state, operation, options);
  } catch (error) {
    if (await scenario.adapters.processes.isCoordinatorAlive(operation.operationId)) {
      return { state, isOwned: true, event: { type: "REQUIRE_RECOVERY", operation, reason: "operation" } };
    }
    const isLasting = error instanceof UpdateError && error.retryability === "terminal";
    if (!isLasting) throw error;
    return { ...(await abandonOperation(scenario, operation, error)), notice: { kind: "failed" } };
  }
}
