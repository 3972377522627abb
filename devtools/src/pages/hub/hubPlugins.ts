import type { Plugin } from "../../host/Plugin.ts";
import { desktopPlugins } from "../../tools/desktop/desktopPlugins.ts";
import { commonPlugins } from "../commonPlugins.ts";

/** The plugins for the start window. */
export const hubPlugins: readonly Plugin[] = [...commonPlugins, ...desktopPlugins];
