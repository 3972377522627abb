import { app, workerProcesses } from "@zorvy/desktop-shell";
import { detectSystemTarget, type RelatedProcess, type SourceProcessType, type UpdaterConfig } from "@zorvy/updater";
import { createUpdateAdapters } from "./createUpdateAdapters.ts";
import { UpdateManager } from "./UpdateManager.ts";

/** The coordinator's names of the browser's process types. */
const PROCESS_TYPES: Readonly<Record<string, SourceProcessType>> = {
  browser: "Browser",
  renderer: "Tab",
  utility: "Utility",
  zygote: "Zygote",
  GPU: "GPU",
};

/**
 * Returns the update manager of this installed copy. `healthEndpoint` is the address of the coordinator that started
 * it, if any.
 */
export function createUpdateManager(updater: UpdaterConfig, healthEndpoint: string | null = null): UpdateManager {
  const { product: name } = updater.identity;
  const adapters = createUpdateAdapters({
    userDataPath: app.path("userData"),
    resourcesPath: app.path("resources"),
    updater,
    installation: { linux: { kind: "linux", packageName: name, executableName: name } },
    healthEndpoint,
    // Resolves only once the browser is running.
    healthReadiness: () => app.processMetrics(),
    relatedProcesses,
    target: () => detectSystemTarget(name),
  });
  return new UpdateManager(adapters, updater);
}

async function relatedProcesses(): Promise<RelatedProcess[]> {
  const ofBrowser = (await app.processMetrics()).map(({ pid, type }) => ({
    pid,
    type: PROCESS_TYPES[type] ?? "Unknown",
  }));
  return [...ofBrowser, ...workerProcesses().map((pid) => ({ pid, type: "Utility" as const }))];
}
