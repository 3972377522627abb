import { frameStore } from "@zorvy/editor-shared";
import { service } from "@zorvy/signals";
import type { Plugin } from "../host/Plugin.ts";
import { devtoolsFeature } from "../settings/devtoolsFeature.ts";
import { runDevtools } from "./runDevtools.ts";

/** Adds the developer tools and their menu entries to an editor that hasn't started yet. */
export function startEditorDevtools(loadPlugins: () => Promise<readonly Plugin[]>): void {
  service.configure(frameStore, (store) => store.extras.push(devtoolsFeature));
  runDevtools(loadPlugins);
}
