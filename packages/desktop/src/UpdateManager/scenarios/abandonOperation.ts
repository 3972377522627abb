import { type ActiveOperation, logUpdateEvent } from "@zorvy/updater";
import type { Recovery } from "./Recovery.ts";
import { type Scenario, take } from "./Scenario.ts";

/**
 * Archives an operation that can't be completed, and starts over with the running version. Otherwise, the operation
 * would block the application or return at every start.
 */
export async function abandonOperation(
  { adapters: { processes, state }, updater }: Scenario,
  { operationId }: ActiveOperation,
  reason: unknown,
): Promise<Recovery> {
  const { version } = updater.identity;
  logUpdateEvent("recovery.operation.abandoned", { runningVersion: version }, "warn", reason);
  await processes.abandonOperation(operationId);
  return { state: await take(state.replaceWithBaseline(version), { as: "STATE_UNAVAILABLE" }) };
}
