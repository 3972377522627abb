import { consolePlugin } from "../console/consolePlugin.ts";
import { flagsTab } from "../flags/flagsTab.tsx";
import { freezeWarningPlugin } from "../freeze/freezeWarningPlugin.tsx";
import type { Plugin } from "../host/Plugin.ts";
import { language } from "../session/language.tsx";
import { permissionsMode } from "../session/permissionsMode.tsx";
import { sessionInfo } from "../session/sessionInfo.tsx";
import { storesWindow } from "../stores/storesWindow.tsx";
import { mainWindow } from "./mainWindow.tsx";
import { pluginsTab } from "./pluginsTab.tsx";

/** The plugins of every page. */
export const profilePlugins: readonly Plugin[] = [
  consolePlugin,
  mainWindow,
  pluginsTab,
  flagsTab,
  freezeWarningPlugin,
  sessionInfo,
  storesWindow,
];

/** The plugins of both editors. */
export const editorPlugins: readonly Plugin[] = [...profilePlugins, permissionsMode, language];
