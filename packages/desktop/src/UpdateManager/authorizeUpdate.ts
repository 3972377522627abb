import { logger } from "@zorvy/signals";
import { appSession } from "../appSession.ts";
import { ZorvyDialog } from "../ZorvyDialog.ts";
import { updateFeedback } from "./UpdateFeedback.ts";
import type { UpdateManager } from "./UpdateManager.ts";
import { authorizationDialog } from "./updateDialogs.ts";

/**
 * Asks the system whether the update may be installed, and prepares the installation. Tells the user if that is
 * impossible.
 */
export async function authorizeUpdate(manager: UpdateManager): Promise<boolean> {
  const authorization = await manager.authorizeInstallation();
  if (authorization === "enabled") {
    appSession.quit = { intent: "update", phase: "preparing-update-source" };
    const prepared = await manager.prepareInstallation();
    updateFeedback.show(manager.takeNotice());
    return prepared.ok;
  }
  const answer = await new ZorvyDialog().show(authorizationDialog(authorization));
  if (answer === "PLAIN" && !(await manager.openAuthorizationSettings())) {
    logger.warn("Failed to open macOS updater approval settings", "desktop");
  }
  return false;
}
