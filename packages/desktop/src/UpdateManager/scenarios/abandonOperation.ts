import { type ActiveOperation, logUpdateEvent } from "@zorvy/updater";
import type { Recovery } from "./Recovery.ts";
import { type Scenario, take } from "./Scenario.ts";

/**
 * Puts an operation aside that nobody can bring to its end, and begins anew with the running version. It would keep the
 * user out for good, or come up at every start.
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
