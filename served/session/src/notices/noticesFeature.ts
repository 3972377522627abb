import { toastStore } from "@zorvy/design-system/core";
import { type Feature, lazyComponent } from "@zorvy/editor-shared";

/**
 * Leads back to the notices about what others have done to the user's text. They would cover the page if they stayed.
 */
export const noticesFeature: Feature = {
  slots: {
    statusLeft: [
      {
        order: 60,
        isShown: () => toastStore.toasts.some(({ isLasting }) => isLasting),
        component: lazyComponent(() => import("./NoticesButton.tsx"), "NoticesButton"),
      },
    ],
  },
};
