/*
 * Hands a ready update to the coordinator in fixed steps: the request, the stored operation, its
 * backup and the launch. The scenario moves along with them through `INSTALL_REQUESTED` and
 * `OPERATION_REQUEST_PERSISTED`, and goes back with `HANDOFF_CANCELLED`. As long as no operation
 * is stored, `undoing` only has to send that event. Later, `cancel` must remove the backup and the
 * stored operation first. If the coordinator may already own the operation, nothing is undone.
 */
import { randomUUID } from "node:crypto";
import {
  createUpdateError,
  type InstallState,
  logFunnelStage,
  logUpdateEvent,
  measureDuration,
  offerIdOf,
  type ReadyUpdate,
  type RequestNotPersistedState,
  type RequestPersistedState,
  withUpdateLogContext,
} from "@zorvy/updater";
import { isEqual } from "@zorvy/utils";
import { logAndUnwrap, type UpdateStepContext } from "./UpdateStepContext.ts";

/**
 * Passes a ready update to the coordinator, which installs it as soon as the application has ended. If this is
 * interrupted, the next start finds either no operation or a complete one. If the coordinator refuses, the update stays
 * ready.
 */
export function startInstallation(scenario: UpdateStepContext, update: ReadyUpdate): Promise<void> {
  // Created outside the log context, so that the entries of all steps carry the same id as the
  // operation.
  const operationId = randomUUID();
  return withUpdateLogContext({ operationId }, async () => {
    const targetVersion = update.candidate.release.version;
    logUpdateEvent("installation.preparation.started", {
      targetVersion,
      readyTargetBytes: update.targetArtifact.size,
      readyRollbackBytes: update.rollback.artifact.size,
    });
    const operation = { operationId, targetVersion, startedAt: Date.now() };
    const requested = scenario.transition({ type: "INSTALL_REQUESTED", operation });
    const state = await storeRequest(scenario, requested as RequestNotPersistedState);
    await launch(scenario, state);
    logFunnelStage("handoff", { offerId: offerIdOf(update.candidate), targetVersion });
    logUpdateEvent("installation.preparation.completed", { outcome: "success" });
  });
}

/** Writes the request, then the state that refers to it, and then the backup of that state. */
async function storeRequest(
  scenario: UpdateStepContext,
  requested: RequestNotPersistedState,
): Promise<RequestPersistedState> {
  const { processes } = scenario.adapters;
  const event = "installation.operation.persisted";
  const as = "HANDOFF_STATE_FAILED";
  const measured = measureDuration();
  // No operation is stored yet, so going back in the scenario is enough if this fails.
  const reference = await undoing(scenario, logAndUnwrap(processes.createOperation(requested), { as, event }));
  logSuccess(event, { requestDigest: reference.requestDigest, ...measured() });
  const persisted = scenario.transition({ type: "OPERATION_REQUEST_PERSISTED", reference }) as RequestPersistedState;
  const state = await begin(scenario, persisted);
  await scenario.keep(state);
  const anchor = logAndUnwrap(processes.persistRecoveryAnchor(state), {
    as,
    event: "installation.recoveryAnchor.persisted",
  });
  // The operation is stored by now, so `undoing` would leave it behind. The caller gets the
  // original error, unless `cancel` itself rejects.
  await anchor.catch(async (error) => {
    await cancel(scenario, persisted);
    throw error;
  });
  logSuccess("installation.recoveryAnchor.persisted");
  logSuccess("installation.handoff.persisted");
  return persisted;
}

/** A write may fail after it has reached the disk, so the stored state decides. */
async function begin(scenario: UpdateStepContext, { update, operation }: RequestPersistedState): Promise<InstallState> {
  const { state } = scenario.adapters;
  const first = await state.beginOperation(update, operation);
  if (first.ok) return first.payload;
  // Repeats the same operation with the same id, in case the first failure was a passing one.
  const second = await state.beginOperation(update, operation);
  if (second.ok) return second.payload;
  const stored = await state.load();
  // Compares the whole operation, not just its id. If it is equal, a write has arrived despite the
  // reported failure, and the handoff goes on as if it had succeeded.
  if (stored.ok && isEqual(stored.payload.activeOperation, operation)) {
    logUpdateEvent("installation.handoff.reconciled", { outcome: "active" });
    return stored.payload;
  }
  if (stored.ok && !stored.payload.activeOperation)
    logUpdateEvent("installation.handoff.reconciled", { outcome: "ready" }, "warn");
  // The caller gets the error of the first attempt. The scenario goes back only if the store was
  // read and holds no operation; if it can't be read, the event isn't sent, because an operation
  // might be there.
  const failure = logAndUnwrap<InstallState>(first, {
    as: "HANDOFF_STATE_FAILED",
    event: "installation.handoff.persisted",
  });
  // If another operation is stored instead, only the next start can resolve that.
  return stored.ok && !stored.payload.activeOperation ? undoing(scenario, failure) : failure;
}

async function launch(scenario: UpdateStepContext, persisted: RequestPersistedState): Promise<void> {
  const measured = measureDuration();
  const launched = await scenario.adapters.processes.launchCoordinator(persisted.operation);
  // Three groups follow: "ready" is a success, "ownershipUnknown" throws without undoing, and
  // everything else, including a failed launch, is cancelled before it throws.
  const outcome = launched.ok ? launched.payload : "failed";
  const event = "installation.coordinator.launch.completed";
  logUpdateEvent(
    event,
    { outcome, ...measured() },
    outcome === "ready" ? "info" : "warn",
    launched.ok ? undefined : launched.error,
  );
  if (outcome === "ready") return;
  if (outcome === "ownershipUnknown") {
    // Must not be undone, as the coordinator may already be working.
    throw createUpdateError("COORDINATOR_LAUNCH_FAILED", { reason: "coordinatorOwnershipUnknown" });
  }
  await cancel(scenario, persisted);
  const reason = launched.ok ? "coordinatorHandoffRejected" : "coordinatorProcessFailed";
  throw createUpdateError("COORDINATOR_LAUNCH_FAILED", { reason }, launched.ok ? undefined : launched.error);
}

/** Undoes all steps in reverse order. */
async function cancel(scenario: UpdateStepContext, { operation }: RequestPersistedState): Promise<void> {
  const { processes, state } = scenario.adapters;
  const as = "HANDOFF_STATE_FAILED";
  // If this rejects, the operation stays stored and the event below isn't sent, so the scenario
  // doesn't claim a cancellation that hasn't happened.
  await logAndUnwrap(processes.discardRecoveryAnchor(operation), {
    as,
    event: "installation.recoveryAnchor.discarded",
  });
  logSuccess("installation.recoveryAnchor.discarded");
  const cancelled = state.cancelOperation(operation.operationId);
  await scenario.keep(await logAndUnwrap(cancelled, { as, event: "installation.handoff.cancelled" }));
  logSuccess("installation.handoff.cancelled");
  // Sent last, when the backup and the stored operation are gone.
  scenario.transition({ type: "HANDOFF_CANCELLED" });
}

function logSuccess(event: string, fields: Record<string, unknown> = {}): void {
  logUpdateEvent(event, { outcome: "success", ...fields });
}

/**
 * Takes a promise that is already running and passes its value through. `transition` is called
 * apart from the scenario, so it must not depend on `this`.
 */
async function undoing<T>({ transition }: UpdateStepContext, step: Promise<T>): Promise<T> {
  try {
    return await step;
  } catch (error) {
    transition({ type: "HANDOFF_CANCELLED" });
    throw error;
  }
}
