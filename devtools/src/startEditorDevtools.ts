import { frameStore } from "@zorvy/editor-shared";
import type { Plugin } from "./host/Plugin.ts";
import { runDevtools } from "./runDevtools.ts";
import { devtoolsFeature } from "./settings/devtoolsFeature.ts";

/** Gives an editor that hasn't started yet the developer's entries in its help menu, and the tools that they switch. */
export function startEditorDevtools(loadPlugins: () => Promise<readonly Plugin[]>): void {
  frameStore.extras.push(devtoolsFeature);
  runDevtools(loadPlugins);
}
