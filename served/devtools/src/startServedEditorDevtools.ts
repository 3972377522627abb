import type { DevtoolsSurface } from "@zorvy/desktop-ipc/devtools";
import type { Plugin } from "@zorvy/devtools/plugins";
import { startEditorDevtools } from "@zorvy/devtools/start";

/** Like `startEditorDevtools`, for a web page. Adds further plugins, and stores the settings in the browser. */
export async function startServedEditorDevtools(
  surface: DevtoolsSurface,
  loadPlugins: () => Promise<readonly Plugin[]>,
): Promise<void> {
  const { keepSettingsInBrowser } = await import("./keepSettingsInBrowser.ts");
  keepSettingsInBrowser(surface);
  startEditorDevtools(async () => {
    const [own, { loadServedPlugins }] = await Promise.all([loadPlugins(), import("./servedPlugins.ts")]);
    return [...own, ...(await loadServedPlugins())];
  });
}
