import { logger } from "@zorvy/signals";
import { ok } from "@zorvy/utils";
import { ZorvyDialog } from "../ZorvyDialog.ts";
import { type CycleOutcome, UpdateCycle } from "./UpdateCycle.ts";
import { updateFeedback } from "./UpdateFeedback.ts";
import type { UpdateManager } from "./UpdateManager.ts";
import { diagnosticDialog } from "./updateDialogs.ts";

/** Looks for updates from now on. What went wrong with one is in the log; only what the user has to see to is shown. */
export function startUpdateCycle(manager: UpdateManager): UpdateCycle {
  let hasShownDiagnostic = false;
  updateFeedback.source = manager;
  const cycle = new UpdateCycle(
    () => runCycle(manager),
    (outcome, { delayMs, reason, consecutiveRetries }) => {
      const failureCode = outcome.ok ? null : outcome.error.code;
      const additional = { delayMs, reason, consecutiveRetries, failureCode };
      logger.info("Updater cycle completed", "desktop", { additional: { outcome: outcome.ok && outcome.payload } });
      if (delayMs === null) logger.warn("Automatic updater polling stopped by policy", "desktop", { additional });
      else logger.info("Next updater cycle scheduled", "desktop", { additional });
      updateFeedback.show(manager.takeNotice());
      const { diagnostic } = manager;
      if (!diagnostic || hasShownDiagnostic) return;
      hasShownDiagnostic = true;
      logger.warn("Startup updater requires user action", "desktop", { additional: { diagnostic } });
      void new ZorvyDialog().show({ ...diagnosticDialog(diagnostic), leavesKeyboard: true });
    },
  );
  cycle.start();
  return cycle;
}

async function runCycle(manager: UpdateManager): Promise<CycleOutcome> {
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
