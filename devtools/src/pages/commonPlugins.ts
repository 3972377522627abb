import type { Plugin } from "../host/Plugin.ts";
import { consolePlugin } from "../tools/console/consolePlugin.ts";
import { desktopPlugins } from "../tools/desktop/desktopPlugins.ts";
import { flagsTab } from "../tools/flags/flagsTab.tsx";
import { freezeWarningPlugin } from "../tools/freeze/freezeWarningPlugin.tsx";
import { locationsPlugin } from "../tools/locations/locationsPlugin.tsx";
import { onboardingsTab } from "../tools/onboardings/onboardingsTab.tsx";
import { pluginsTab } from "../tools/plugins/pluginsTab.tsx";
import { profilingTab } from "../tools/profiling/profilingTab.tsx";
import { recoveryPlugin } from "../tools/recovery/recoveryPlugin.tsx";
import { appStatePlugin } from "../tools/session/appStatePlugin.tsx";
import { languagePlugin } from "../tools/session/languagePlugin.tsx";
import { localRights } from "../tools/session/localRights.ts";
import { permissionsPlugin } from "../tools/session/permissionsPlugin.tsx";
import { sessionInfoPlugin } from "../tools/session/sessionInfoPlugin.tsx";
import { storesWindow } from "../tools/stores/storesWindow.tsx";
import { mainWindowPlugin } from "../windows/mainWindowPlugin.tsx";

/** The plugins for all windows and web pages. */
export const commonPlugins: readonly Plugin[] = [
  consolePlugin,
  mainWindowPlugin,
  pluginsTab,
  flagsTab,
  freezeWarningPlugin,
  sessionInfoPlugin,
  storesWindow,
];

/** The plugins for both editors. */
export const editorPlugins: readonly Plugin[] = [...commonPlugins, appStatePlugin, languagePlugin];

/** The plugins that both editors have only in windows of the application. */
export const localEditorPlugins: readonly Plugin[] = [
  ...desktopPlugins,
  profilingTab,
  permissionsPlugin(localRights),
  onboardingsTab(),
  locationsPlugin(),
  recoveryPlugin(),
];
