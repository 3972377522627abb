import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { app } from "@zorvy/desktop-shell";
import { logger } from "@zorvy/signals";
import type { UpdateError, UpdaterConfig } from "@zorvy/updater";
import { sleep, startTimer } from "@zorvy/utils";
import type { QuitIntent } from "../appSession.ts";
import type { UpdateCycle } from "./UpdateCycle.ts";
import type { UpdateManager } from "./UpdateManager.ts";
import type { HealthLaunch, StartOutcome, Updater, UpdaterDescription, UpdaterLaunch } from "./Updater.ts";

/**
 * Pauses between the attempts of a new version to get the application's lock, and then to reach the coordinator: about
 * ten seconds each.
 */
const PAUSES_MS = [50, 100, 200, 400, 800, 1600, 3200, 3650];
/** Time before the first search for updates. By then, the first document is visible. */
const FIRST_CYCLE_MS = 5000;

/** Updates an installed copy of the application. Loads everything that isn't needed at startup later. */
export class ApplicationUpdater implements Updater {
  readonly supportsHealthLaunch = true;
  readonly #config: UpdaterConfig;
  #manager: Promise<UpdateManager> | undefined;
  #cycle: UpdateCycle | undefined;

  constructor(config: UpdaterConfig) {
    this.#config = config;
  }

  async runUpdaterStartup(launch: UpdaterLaunch): Promise<StartOutcome> {
    if (launch.kind === "health") return this.#startForCoordinator(launch.launch);
    if (!mayHaveOperation()) return app.acquireInstanceLock({ opensWindow: true }) ? "ready" : "secondary";

    // A browser process would block the coordinator if that is installing an update.
    if (!app.acquireInstanceLock({ startsBrowser: false })) return "secondary";
    await openLog();
    const manager = await this.#loadManager();
    const initialized = await manager.initialize({ mayResume: true });
    if (!initialized.ok) {
      // This version works, whatever has happened to the update.
      reportFailedStart(initialized.error);
      const { updateFeedback } = await import("./UpdateFeedback.ts");
      updateFeedback.show({ kind: "failed" });
    }
    if (manager.isOwned) {
      reportOwner();
      if (manager.isResumed) return "owned";
      app.releaseInstanceLock();
      const { awaitInstallation } = await import("./awaitInstallation.ts");
      await awaitInstallation(() => manager.isInstalling());
      return "secondary";
    }
    app.startBrowser({ opensWindow: true });
    return "ready";
  }

  start(): void {
    void this.#manager?.then(showNotice);
    startTimer(async () => {
      const { startUpdateCycle } = await import("./startUpdateCycle.ts");
      this.#cycle = startUpdateCycle(await this.#loadManager());
    }, FIRST_CYCLE_MS);
  }

  async describe(): Promise<UpdaterDescription> {
    const { describeUpdater } = await import("./describeUpdater.ts");
    return describeUpdater(await this.#manager, this.#cycle);
  }

  async prepareUpdate(intent: QuitIntent): Promise<boolean> {
    if (intent !== "update") return true;
    const { authorizeUpdate } = await import("./authorizeUpdate.ts");
    return authorizeUpdate(await this.#loadManager());
  }

  async finishUpdate(intent: QuitIntent): Promise<boolean> {
    const manager = await this.#manager;
    if (intent === "update" && !(await manager!.prepareToInstall()).ok) {
      await showNotice(manager!);
      return false;
    }
    this.#cycle?.stop();
    await manager?.cancelUpdateCheck("Application is quitting");
    return true;
  }

  /**
   * Started by the coordinator, which waits for the message that this version works, and otherwise restores the old
   * one.
   */
  async #startForCoordinator({ endpoint, operation }: HealthLaunch): Promise<StartOutcome> {
    if (!(await persist(() => app.acquireInstanceLock({ startsBrowser: false })))) return "secondary";
    await openLog();
    app.startBrowser({ opensWindow: true });
    const manager = await this.#loadManager(endpoint);
    const initialized = await manager.initialize({ healthLaunch: { operation } });
    if (!initialized.ok) reportFailedStart(initialized.error);
    if (!initialized.ok && initialized.error.code === "HEALTH_OPERATION_MISMATCH") return "owned";
    // If the coordinator no longer waits, this is an ordinary start.
    const isFree = await persist(
      async () => (await manager.acknowledgeHealth(operation)).ok || !(await manager.isAwaited(operation)),
    );
    if (isFree) return "ready";
    reportOwner();
    return "owned";
  }

  #loadManager(healthEndpoint?: string): Promise<UpdateManager> {
    this.#manager ??= import("./createUpdateManager.ts").then(({ createUpdateManager }) =>
      createUpdateManager(this.#config, healthEndpoint),
    );
    return this.#manager;
  }
}

async function openLog(): Promise<void> {
  const { openMainLog } = await import("../logging/openMainLog.ts");
  openMainLog();
}

function reportFailedStart(error: UpdateError): void {
  const isOwnerUnknown = error.code === "COORDINATOR_INSPECTION_UNAVAILABLE";
  const failure = isOwnerUnknown ? "Updater native ownership could not be established" : "Updater early startup failed";
  logger.error(failure, "desktop", { error });
}

/** The process ends now, so the log must contain the reason. */
function reportOwner(): void {
  logger.warn("Updater operation owns desktop startup", "desktop");
}

async function showNotice(manager: UpdateManager): Promise<void> {
  const { updateFeedback } = await import("./UpdateFeedback.ts");
  updateFeedback.show(manager.takeNotice());
}

/** Whether an installation may be in progress. Every start waits for this check, so it must be fast. */
function mayHaveOperation(): boolean {
  const folder = join(app.path("userData"), "updater");
  try {
    return JSON.parse(readFileSync(join(folder, "state.json"), "utf8")).activeOperation !== null;
  } catch {
    return existsSync(join(folder, "operations"));
  }
}

async function persist(attempt: () => boolean | Promise<boolean>): Promise<boolean> {
  for (const pause of PAUSES_MS) {
    if (await attempt()) return true;
    await sleep(pause);
  }
  return attempt();
}
