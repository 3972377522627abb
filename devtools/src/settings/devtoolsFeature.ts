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

/** The application disables the browser's own shortcuts for the console. */
const toggleBrowserConsole: Action = {
  name: "toggleBrowserConsole",
  label: "Browser console",
  icon: "keyboard",
  needsNoDocument: true,
  run: () => devtoolsSettingsStore.api.ToggleConsole.ask(),
};

export const devtoolsActions = [toggleDevtools, toggleBrowserConsole];

/** The developer tools' entries in the help menu of an editor. */
export const devtoolsFeature: Feature = {
  actions: devtoolsActions,
  menus: { help: [{ order: 80, entries: devtoolsActions }] },
};
