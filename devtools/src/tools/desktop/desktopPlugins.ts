import type { Plugin } from "../../host/Plugin.ts";
import { desktopTab } from "./desktopTab.tsx";
import { updateSimulationPlugin } from "./updateSimulationPlugin.tsx";

/** The plugins for all windows of the application. Web pages don't have them. */
export const desktopPlugins: readonly Plugin[] = [desktopTab, updateSimulationPlugin];
