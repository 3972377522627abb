/*
 * Connects an `UpdateManager` to an `UpdateCycle`: the first callback does the work of one cycle,
 * the second reports its outcome and the delay before the next. `runCycle` goes step by step and
 * stops at the first failure or unmet condition. A cycle that resolves an absent installer doesn't
 * search as well; that is left to a later one.
 */
import { logger } from "@zorvy/signals";
import { createUpdateError, toUpdateCause } from "@zorvy/updater";
import { err, ok } from "@zorvy/utils";
import { ZorvyDialog } from "../ZorvyDialog.ts";
import { type CycleOutcome, UpdateCycle } from "./UpdateCycle.ts";
import { updateFeedback } from "./UpdateFeedback.ts";
import type { UpdateManager } from "./UpdateManager.ts";
import { diagnosticDialog } from "./updateDialogs.ts";

/** Starts the regular search for updates. Failures are only logged; the user sees only what they must solve. */
export function startUpdateCycle(manager: UpdateManager): UpdateCycle {
  // The manager may hold the same diagnostic after many cycles. This flag limits the dialog to one
  // for each call of `startUpdateCycle`.
  let hasShownDiagnostic = false;
  updateFeedback.source = manager;
  const cycle = new UpdateCycle(
    () => runCycle(manager).catch(reportRejection),
    (outcome, { delayMs, reason, consecutiveRetries }) => {
      updateFeedback.show(manager.takeNotice());
      logger.info("Updater cycle completed", "desktop", { additional: { outcome: outcome.ok && outcome.payload } });
      const { diagnostic } = manager;
      if (diagnostic && !hasShownDiagnostic) {
        hasShownDiagnostic = true;
        logger.warn("Startup updater requires user action", "desktop", { additional: { diagnostic } });
        // Not awaited, so an open dialog doesn't hold up the log entries below.
        void new ZorvyDialog().show({ ...diagnosticDialog(diagnostic), leavesFocus: true });
      }
      const failureCode = outcome.ok ? null : outcome.error.code;
      const additional = { delayMs, reason, consecutiveRetries, failureCode };
      // Only `null` means that no cycle follows; a delay of 0 still counts as scheduled.
      if (delayMs === null) logger.warn("Automatic updater polling stopped by policy", "desktop", { additional });
      else logger.info("Next updater cycle scheduled", "desktop", { additional });
    },
  );
  cycle.start();
  return cycle;
}

/** Returned as an outcome, so that another cycle follows. */
function reportRejection(error: unknown): CycleOutcome {
  logger.error("Updater cycle rejected unexpectedly", "desktop", { error });
  return err(createUpdateError("UNEXPECTED_FAILURE", {}, toUpdateCause(error)));
}

async function runCycle(manager: UpdateManager): Promise<CycleOutcome> {
  // "deferred" is a success without a search, so it is logged without a failure code.
  if (!manager.clearError()) return ok("deferred");
  const initialized = await manager.initialize();
  if (!initialized.ok) return initialized;
  if (manager.isNativeOwnerAbsent) {
    const resolved = await manager.resolveNativeOwnerAbsence();
    return resolved.ok ? ok("deferred") : resolved;
  }
  if (!manager.canCheck) return ok("deferred");
  const checked = await manager.checkForUpdates("automatic");
  return checked.ok ? ok("checked") : checked;
}
