import { toastStore } from "@zorvy/design-system/core";
import { type Feature, lazyComponent } from "@zorvy/editor-shared";

/**
 * A button for the permanent notices about edits of the user that other users have affected. Expanded, the notices
 * would cover the document.
 */
export const noticesFeature: Feature = {
  slots: {
    statusLeft: [
      {
        order: 60,
        isShown: () => toastStore.toasts.some(({ isPersistent }) => isPersistent),
        component: lazyComponent(() => import("./NoticesButton.tsx"), "NoticesButton"),
      },
    ],
  },
};
