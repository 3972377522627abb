/*
 * Mounts and unmounts the tools as the need for them changes, and imports their code only at the
 * first need.
 */
import { reaction } from "@zorvy/signals";
import { devtoolsLogger } from "../diagnostics/DevtoolsLogger.ts";
import type { Plugin } from "../host/Plugin.ts";
import { devtoolsSettingsStore } from "../settings/DevtoolsSettingsStore.ts";

/** Loads the developer tools when they are switched on, or when their settings can't be loaded. */
export function runDevtools(loadPlugins: () => Promise<readonly Plugin[]>): void {
  // Set before anything is awaited, so a switch-off during the import waits for that same mount
  // and then undoes it. It is undefined as long as nothing was needed.
  let unmount: Promise<() => void> | undefined;
  const apply = async (isNeeded: boolean) => {
    try {
      if (isNeeded) unmount = import("./mountDevtools.tsx").then(({ mountDevtools }) => mountDevtools(loadPlugins));
      const run = await unmount;
      if (!isNeeded) run?.();
    } catch (error) {
      devtoolsLogger.report("enabled-state-apply-failed", error);
    }
  };
  reaction(
    () => devtoolsSettingsStore.preferencesReady || devtoolsLogger.diagnostics.length > 0,
    (isNeeded) => void apply(isNeeded),
    { fireImmediately: true },
  );
}
