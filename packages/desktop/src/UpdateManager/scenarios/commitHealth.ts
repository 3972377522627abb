import { type ActiveOperation, createUpdateError } from "@zorvy/updater";
import { logCommit, offerIdOf } from "./logOutcome.ts";
import { type Scenario, take } from "./Scenario.ts";

/** Makes the running version the installed one after the coordinator has been told that it works. */
export async function commitHealth(scenario: Scenario, operation: ActiveOperation): Promise<void> {
  const { adapters, transition, installState } = scenario;
  const healthAcknowledgedAt = Date.now();
  const state = transition({ type: "HEALTH_ACKNOWLEDGED", at: healthAcknowledgedAt });
  if (state.scenario !== "HEALTH_CHECK") throw createUpdateError("INVALID_TRANSITION", { action: "commitHealth" });
  const committed = adapters.state.commitHealthyUpdate(operation, healthAcknowledgedAt);
  await scenario.keep(await take(committed, { as: "COMMIT_STATE_FAILED" }));
  transition({ type: "COMMIT_SUCCEEDED" });
  logCommit(offerIdOf(installState), operation, healthAcknowledgedAt, "healthAcknowledgement");
}
