/*
 * Puts together the plugins of a web page from its settings: editors get more than the viewer.
 * Promotions and onboarding lists are imported dynamically, so their code loads only where it is
 * needed.
 */
import type { Plugin } from "@zorvy/devtools/plugins";
import { locationsPlugin, onboardingsTab, permissionsPlugin, recoveryPlugin } from "@zorvy/devtools/plugins";
import { appSettings, hostFrame } from "@zorvy/session-editor";
import { sendingDelayPlugin } from "./sendingDelayPlugin.tsx";
import { showOldViewer, uploadCopy } from "./servedDocument.ts";
import { sessionRights } from "./sessionRights.ts";

/** Loads the additional plugins for both editors in a web page. */
export async function loadServedPlugins(): Promise<readonly Plugin[]> {
  const { promotions, services, profile } = appSettings();
  const isEditor = profile === "web";
  // Holds the `onboardings` setting itself or a falsy value, so even an empty object turns the
  // lists on.
  const hasNews = isEditor && services?.onboardings;
  return [
    locationsPlugin(showOldViewer()),
    recoveryPlugin(uploadCopy),
    permissionsPlugin(isEditor ? sessionRights : undefined),
    onboardingsTab({
      Lists: hasNews ? (await import("./onboardings/OnboardingLists.tsx")).OnboardingLists : undefined,
      // Does nothing if no host frame provides an `api`.
      reset: () => void hostFrame().api?.handleOnboardingReset(),
    }),
    ...(isEditor ? [sendingDelayPlugin] : []),
    ...(promotions ? [(await import("./promotionsPlugin.tsx")).promotionsPlugin] : []),
  ];
}
