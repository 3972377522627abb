import type { Plugin } from "../host/Plugin.ts";
import { editorPlugins } from "../profiles/profilePlugins.ts";

/** The plugins of the window that shows a text document. */
export const documentPlugins: readonly Plugin[] = [...editorPlugins];
