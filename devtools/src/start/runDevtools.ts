import { reaction } from "@zorvy/signals";
import { devtoolsLogger } from "../diagnostics/DevtoolsLogger.ts";
import type { Plugin } from "../host/Plugin.ts";
import { devtoolsSettingsStore } from "../settings/DevtoolsSettingsStore.ts";

/** Loads the tools into a page when the developer wants them, or has to hear why they don't come. */
export function runDevtools(loadPlugins: () => Promise<readonly Plugin[]>): void {
  let unmount: Promise<() => void> | undefined;
  reaction(
    () => devtoolsSettingsStore.preferencesReady || devtoolsLogger.diagnostics.length > 0,
    (isNeeded) => {
      if (isNeeded) unmount = import("./mountDevtools.tsx").then(({ mountDevtools }) => mountDevtools(loadPlugins));
      else void unmount?.then((run) => run());
    },
    { fireImmediately: true },
  );
}
