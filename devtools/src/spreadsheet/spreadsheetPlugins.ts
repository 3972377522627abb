import { desktopPlugins } from "../desktop/desktopPlugins.ts";
import type { Plugin } from "../host/Plugin.ts";
import { editorPlugins } from "../profiles/profilePlugins.ts";
import { profilingTab } from "../profiling/profilingTab.tsx";

/** What a workbook has in the application's own window, and in a page that a server serves. */
export const sharedSpreadsheetPlugins: readonly Plugin[] = [...editorPlugins];

/** The plugins of the window that shows a workbook. */
export const spreadsheetPlugins: readonly Plugin[] = [...sharedSpreadsheetPlugins, ...desktopPlugins, profilingTab];
