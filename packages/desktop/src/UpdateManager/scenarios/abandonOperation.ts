import { type ActiveOperation, logUpdateEvent } from "@zorvy/updater";
import type { RecoveredState } from "./RecoveredState.ts";
import { logAndUnwrap, type UpdateStepContext } from "./UpdateStepContext.ts";

/**
 * Archives an operation that can't be completed, and starts over with the running version. Otherwise, the operation
 * would block the application or return at every start.
 */
export async function abandonOperation(
  { adapters: { processes, state }, updater }: UpdateStepContext,
  { operationId }: ActiveOperation,
  reason: unknown,
): Promise<RecoveredState> {
  const { version } = updater.identity;
  logUpdateEvent("recovery.operation.abandoned", { runningVersion: version }, "warn", reason);
  await processes.abandonOperation(operationId);
  return { state: await logAndUnwrap(state.replaceWithBaseline(version), { as: "STATE_UNAVAILABLE" }) };
}
