import { app, workerProcesses } from "@zorvy/desktop-shell";
import { detectSystemTarget, type RelatedProcess, type SourceProcessType, type UpdaterConfig } from "@zorvy/updater";
import { createUpdateAdapters } from "./createUpdateAdapters.ts";
import { UpdateManager } from "./UpdateManager.ts";

/** How the coordinator calls the browser's processes. */
const PROCESS_TYPES: Readonly<Record<string, SourceProcessType>> = {
  browser: "Browser",
  renderer: "Tab",
  utility: "Utility",
  zygote: "Zygote",
  GPU: "GPU",
};

/** The updates of this installed copy. A coordinator that has started it waits at `healthEndpoint`. */
export function createUpdateManager(updater: UpdaterConfig, healthEndpoint: string | null = null): UpdateManager {
  const { product: name } = updater.identity;
  const adapters = createUpdateAdapters({
    userDataPath: app.path("userData"),
    resourcesPath: app.path("resources"),
    updater,
    installation: { linux: { kind: "linux", packageName: name, executableName: name } },
    healthEndpoint,
    // It answers only once the browser really runs.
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
