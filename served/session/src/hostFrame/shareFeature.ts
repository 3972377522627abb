/*
 * Offers sharing as an action and as a button at the right of the header. The action only notifies
 * the host, so it does nothing when there is no host connection.
 */
import { type Action, editorSettings, type Feature, lazyComponent } from "@zorvy/editor-shared";
import { createMessages } from "@zorvy/i18n";
import { notifyHost } from "./notifyHost.ts";

const { t } = createMessages({
  share: { ru: "Поделиться", en: "Share", tr: "Paylaş", kk: "Бөлісу" },
});

export const shareAction: Action = {
  name: "share",
  label: t("share"),
  worksAnywhere: true,
  run: () => notifyHost("handleShare"),
};

/** Lets the user share the document through the host. */
export const shareFeature: Feature = {
  actions: [shareAction],
  slots: {
    headerRight: [
      {
        order: 95,
        // Anything but `true`, including a setting that is still undefined, keeps the button
        // hidden.
        isShown: () => editorSettings.values.isSharable === true,
        component: lazyComponent(() => import("./ShareButton.tsx"), "ShareButton"),
      },
    ],
  },
};
