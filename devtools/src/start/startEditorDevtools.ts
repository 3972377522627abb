import type { DevtoolsSurface } from "@zorvy/desktop-ipc/devtools";
import { frameStore } from "@zorvy/editor-shared";
import { service } from "@zorvy/signals";
import type { Plugin } from "../host/Plugin.ts";
import { devtoolsFeature } from "../settings/devtoolsFeature.ts";
import { runDevtools } from "./runDevtools.ts";

type LoadPlugins = () => Promise<readonly Plugin[]>;

/** Gives an editor that hasn't started yet the developer's entries in its help menu, and the tools that they switch. */
export function startEditorDevtools(loadPlugins: LoadPlugins): void {
  service.configure(frameStore, (store) => store.extras.push(devtoolsFeature));
  runDevtools(loadPlugins);
}

/** The same for a page that a server serves. It has further plugins, and nobody but the browser to keep its settings. */
export async function startServedEditorDevtools(surface: DevtoolsSurface, loadPlugins: LoadPlugins): Promise<void> {
  const { keepSettingsInBrowser } = await import("../pages/served/keepSettingsInBrowser.ts");
  keepSettingsInBrowser(surface);
  startEditorDevtools(async () => {
    const [own, { loadServedPlugins }] = await Promise.all([loadPlugins(), import("../pages/served/servedPlugins.ts")]);
    return [...own, ...(await loadServedPlugins())];
  });
}
