/*
 * Finishes a health check by storing the commit between two transitions. If the write fails,
 * `COMMIT_SUCCEEDED` and the funnel log are never reached. One timestamp is shared by the
 * acknowledgement, the stored commit and the log.
 */
import { type ActiveOperation, createUpdateError } from "@zorvy/updater";
import { logCommit, offerIdOf } from "./logFailedInstallation.ts";
import { logAndUnwrap, type UpdateStepContext } from "./UpdateStepContext.ts";

/** Makes the running version the installed one after the coordinator has been told that it works. */
export async function commitHealth(scenario: UpdateStepContext, operation: ActiveOperation): Promise<void> {
  const { adapters, transition, installState } = scenario;
  const healthAcknowledgedAt = Date.now();
  const state = transition({ type: "HEALTH_ACKNOWLEDGED", at: healthAcknowledgedAt });
  if (state.scenario !== "HEALTH_CHECK") throw createUpdateError("INVALID_TRANSITION", { action: "commitHealth" });
  const committed = adapters.state.commitHealthyUpdate(operation, healthAcknowledgedAt);
  await scenario.keep(await logAndUnwrap(committed, { as: "COMMIT_STATE_FAILED" }));
  transition({ type: "COMMIT_SUCCEEDED" });
  // Reads the offer from the state taken before the commit, not from the one just kept.
  logCommit(offerIdOf(installState), operation, healthAcknowledgedAt, "healthAcknowledgement");
}
