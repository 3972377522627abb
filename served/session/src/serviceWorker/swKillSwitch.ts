import { staticSettingsStore } from "../settings/StaticSettingsStore.ts";

/** Whether the server allows a service worker for its web pages. Observable. */
export const swKillSwitch = {
  /** "waiting" until the server's settings have been loaded. */
  get channel(): "waiting" | "loaded" {
    return staticSettingsStore.isLoaded ? "loaded" : "waiting";
  },
  get killed(): boolean {
    return staticSettingsStore.values.swMode === "kill";
  },
};
