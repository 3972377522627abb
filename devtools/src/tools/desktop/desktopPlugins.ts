import type { Plugin } from "../../host/Plugin.ts";
import { desktopTab } from "./desktopTab.tsx";
import { updateSimulation } from "./updateSimulation.tsx";

/** What all windows of the application have. A page that a server serves has no application around it. */
export const desktopPlugins: readonly Plugin[] = [desktopTab, updateSimulation];
