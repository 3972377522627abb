import type { Plugin } from "../host/Plugin.ts";
import { consolePlugin } from "../tools/console/consolePlugin.ts";
import { desktopPlugins } from "../tools/desktop/desktopPlugins.ts";
import { flagsTab } from "../tools/flags/flagsTab.tsx";
import { freezeWarningPlugin } from "../tools/freeze/freezeWarningPlugin.tsx";
import { locations } from "../tools/locations/locations.tsx";
import { onboardingsTab } from "../tools/onboardings/onboardingsTab.tsx";
import { pluginsTab } from "../tools/plugins/pluginsTab.tsx";
import { profilingTab } from "../tools/profiling/profilingTab.tsx";
import { recoveryPlugin } from "../tools/recovery/recoveryPlugin.tsx";
import { appState } from "../tools/session/appState.tsx";
import { language } from "../tools/session/language.tsx";
import { localRights } from "../tools/session/localRights.ts";
import { permissionsMode } from "../tools/session/permissionsMode.tsx";
import { sessionInfo } from "../tools/session/sessionInfo.tsx";
import { storesWindow } from "../tools/stores/storesWindow.tsx";
import { mainWindow } from "../windows/mainWindow.tsx";

/** The plugins for all windows and web pages. */
export const profilePlugins: readonly Plugin[] = [
  consolePlugin,
  mainWindow,
  pluginsTab,
  flagsTab,
  freezeWarningPlugin,
  sessionInfo,
  storesWindow,
];

/** The plugins for both editors. */
export const editorPlugins: readonly Plugin[] = [...profilePlugins, appState, language];

/** The plugins that both editors have only in windows of the application. */
export const localEditorPlugins: readonly Plugin[] = [
  ...desktopPlugins,
  profilingTab,
  permissionsMode(localRights),
  onboardingsTab(),
  locations(),
  recoveryPlugin(),
];
