import type { DevtoolsSurface } from "@zorvy/desktop-ipc/devtools";
import type { Plugin } from "@zorvy/devtools/plugins";
import { startEditorDevtools } from "@zorvy/devtools/start";

/**
 * Does what `startEditorDevtools` does, for a page that a server serves. It has further plugins, and nobody but the
 * browser to keep its settings.
 */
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
