import type { Action, Feature } from "@zorvy/editor-shared";
import { devtoolsSettingsStore } from "./DevtoolsSettingsStore.ts";

const toggleDevtools: Action = {
  name: "toggleDevtools",
  label: "Developer tools",
  icon: "settings",
  needsNoDocument: true,
  isActive: () => devtoolsSettingsStore.preferencesReady,
  run: () => devtoolsSettingsStore.setEnabled(!devtoolsSettingsStore.preferencesReady),
};

/** The application keeps the browser's own keys for this from users. */
const toggleBrowserConsole: Action = {
  name: "toggleBrowserConsole",
  label: "Browser console",
  icon: "keyboard",
  needsNoDocument: true,
  run: () => devtoolsSettingsStore.api.ToggleConsole.ask(),
};

export const devtoolsActions = [toggleDevtools, toggleBrowserConsole];

/** What a developer finds in the help menu of an editor. */
export const devtoolsFeature: Feature = {
  actions: devtoolsActions,
  menus: { help: [{ order: 80, entries: devtoolsActions }] },
};
