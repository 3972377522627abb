import type { Plugin } from "../../host/Plugin.ts";
import { desktopPlugins } from "../../tools/desktop/desktopPlugins.ts";
import { profilePlugins } from "../profilePlugins.ts";

/** The plugins for the start window. */
export const hubPlugins: readonly Plugin[] = [...profilePlugins, ...desktopPlugins];
