import { staticSettingsStore } from "../settings/StaticSettingsStore.ts";

/** Whether the server wants its pages to have a service worker. It is observed. */
export const swKillSwitch = {
  /** Until the server's settings are there, nothing is known. */
  get channel(): "waiting" | "loaded" {
    return staticSettingsStore.isLoaded ? "loaded" : "waiting";
  },
  get killed(): boolean {
    return staticSettingsStore.values.swMode === "kill";
  },
};
