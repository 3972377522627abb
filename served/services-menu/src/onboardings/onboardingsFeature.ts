/*
 * Connects onboardingsService to the editor. It gives the service its tables when the service is
 * created, lets the menus ask it for badges, and returns a slot that shows the current onboarding
 * over the page.
 */
import { type Feature, featureBadges, frameStore, lazyComponent } from "@zorvy/editor-shared";
import { appSettings } from "@zorvy/session-editor";
import { service } from "@zorvy/signals";
import { createElement } from "react";
import { onboardingsService } from "./OnboardingsService.ts";
import {
  commonOnboardingsConfig,
  documentOnboardingsConfig,
  draftOnboarding,
  spreadsheetOnboardingsConfig,
} from "./onboardingTables.ts";

const NewFeatureBadge = lazyComponent(() => import("./NewFeatureBadge.tsx"), "NewFeatureBadge");

/** Introduces new features once, and marks them in the menus for some time. */
export function onboardingsFeature(): Feature {
  service.configure(onboardingsService, (onboardings) => {
    const { appName, profile } = appSettings();
    // The key names the setting that stores what was shown, so documents and spreadsheets remember
    // it separately.
    const [key, config] =
      appName === "document"
        ? (["onboardingDocument", documentOnboardingsConfig] as const)
        : (["onboardingSpreadsheet", spreadsheetOnboardingsConfig] as const);
    // Other profiles, such as the viewer, explain only drafts and get no common onboardings.
    if (profile === "web") onboardings.configure(key, config, commonOnboardingsConfig);
    else onboardings.configure(key, [draftOnboarding], []);
  });
  service.configure(featureBadges, (badges) => {
    // Gives `false` instead of an element while the flag may not be shown. The service is asked at
    // each call, so an expired badge disappears.
    badges.badgeOf = (flag) => onboardingsService.canShow(flag) && createElement(NewFeatureBadge, { flag });
  });
  return {
    services: [onboardingsService],
    slots: {
      overPage: [
        {
          order: 10,
          // Wait for the header, which is loaded last, because the onboarding points at its controls.
          isShown: () => !!frameStore.parts?.Header && onboardingsService.onboardingToShow !== null,
          component: lazyComponent(() => import("./CurrentOnboarding.tsx"), "CurrentOnboarding"),
        },
      ],
    },
  };
}
