/*
 * Assembles plugins according to the settings of the served page, read on each call. Plugins that
 * some pages lack are imported dynamically, so a page loads their code only if its settings call
 * for it.
 */
import { appSettings } from "@zorvy/session-editor";
import type { Plugin } from "../../host/Plugin.ts";
import { locations } from "../../tools/locations/locations.tsx";
import { onboardingsTab } from "../../tools/onboardings/onboardingsTab.tsx";
import { recoveryPlugin } from "../../tools/recovery/recoveryPlugin.tsx";
import { permissionsMode } from "../../tools/session/permissionsMode.tsx";
import { commandBackEnd } from "./commandBackEnd.tsx";
import { showOldViewer, uploadCopy } from "./servedDocument.ts";
import { servedRights } from "./servedRights.ts";

/** What both editors have in a page that a server serves, beside their own plugins. */
export async function loadServedPlugins(): Promise<readonly Plugin[]> {
  const { promotions, services, profile } = appSettings();
  const isEditor = profile === "web";
  // Both conditions must hold: with the profile "viewer", `onboardingsTab` gets undefined even if
  // the onboardings service is set, and the lists aren't imported.
  const hasNews = isEditor && services?.onboardings;
  return [
    locations(showOldViewer()),
    recoveryPlugin(uploadCopy),
    permissionsMode(isEditor ? servedRights : undefined),
    onboardingsTab(hasNews ? (await import("./onboardings/OnboardingLists.tsx")).OnboardingLists : undefined),
    ...(isEditor ? [commandBackEnd] : []),
    ...(promotions ? [(await import("./promotionSettings.tsx")).promotionSettings] : []),
  ];
}
