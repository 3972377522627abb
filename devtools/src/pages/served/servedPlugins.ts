import { appSettings } from "@zorvy/session-editor";
import type { Plugin } from "../../host/Plugin.ts";
import { locations } from "../../tools/locations/locations.tsx";
import { recoveryPlugin } from "../../tools/recovery/recoveryPlugin.tsx";
import { commandBackEnd } from "./commandBackEnd.tsx";
import { showOldViewer, uploadCopy } from "./servedDocument.ts";
import { sessionPermissions } from "./sessionPermissions.tsx";

/** What both editors have in a page that a server serves, beside their own plugins. */
export async function loadServedPlugins(): Promise<readonly Plugin[]> {
  const { promotions, services, profile } = appSettings();
  return [
    locations(showOldViewer()),
    recoveryPlugin(uploadCopy),
    ...(profile === "web" ? [sessionPermissions, commandBackEnd] : []),
    ...(profile === "web" && services?.onboardings
      ? [(await import("./onboardings/onboardingsTab.tsx")).onboardingsTab]
      : []),
    ...(promotions ? [(await import("./promotionSettings.tsx")).promotionSettings] : []),
  ];
}
