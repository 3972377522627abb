import { desktopPlugins } from "../desktop/desktopPlugins.ts";
import type { Plugin } from "../host/Plugin.ts";
import { profilePlugins } from "../profiles/profilePlugins.ts";

/** The plugins of the start window. */
export const hubPlugins: readonly Plugin[] = [...profilePlugins, ...desktopPlugins];
