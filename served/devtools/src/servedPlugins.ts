import type { Plugin } from "@zorvy/devtools/plugins";
import { locations, onboardingsTab, permissionsMode, recoveryPlugin } from "@zorvy/devtools/plugins";
import { appSettings, hostFrame } from "@zorvy/session-editor";
import { commandBackEnd } from "./commandBackEnd.tsx";
import { showOldViewer, uploadCopy } from "./servedDocument.ts";
import { servedRights } from "./servedRights.ts";

/** Loads the additional plugins for both editors in a web page. */
export async function loadServedPlugins(): Promise<readonly Plugin[]> {
  const { promotions, services, profile } = appSettings();
  const isEditor = profile === "web";
  const hasNews = isEditor && services?.onboardings;
  return [
    locations(showOldViewer()),
    recoveryPlugin(uploadCopy),
    permissionsMode(isEditor ? servedRights : undefined),
    onboardingsTab({
      Lists: hasNews ? (await import("./onboardings/OnboardingLists.tsx")).OnboardingLists : undefined,
      reset: () => void hostFrame().api?.handleOnboardingReset(),
    }),
    ...(isEditor ? [commandBackEnd] : []),
    ...(promotions ? [(await import("./promotionSettings.tsx")).promotionSettings] : []),
  ];
}
