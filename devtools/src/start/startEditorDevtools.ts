import { frameStore } from "@zorvy/editor-shared";
import { service } from "@zorvy/signals";
import type { Plugin } from "../host/Plugin.ts";
import { devtoolsFeature } from "../settings/devtoolsFeature.ts";
import { runDevtools } from "./runDevtools.ts";

/** Gives an editor that hasn't started yet the developer's entries in its help menu, and the tools that they switch. */
export function startEditorDevtools(loadPlugins: () => Promise<readonly Plugin[]>): void {
  service.configure(frameStore, (store) => store.extras.push(devtoolsFeature));
  runDevtools(loadPlugins);
}
