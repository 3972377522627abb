/*
 * Gives a framed page a share action with its header button, and brings along the service that
 * keeps the host in step; a click goes through `tell` to the host, which does the sharing.
 */
import { type Action, type Feature, lazyComponent } from "@zorvy/editor-shared";
import { createMessages } from "@zorvy/i18n";
import { frameGuest, tell } from "./FrameGuest.ts";
import { hostFrame } from "./HostFrame.ts";

const { t } = createMessages({
  share: { ru: "Поделиться", en: "Share", tr: "Paylaş", kk: "Бөлісу" },
});

export const share: Action = {
  name: "share",
  label: t("share"),
  worksAnywhere: true,
  run: () => tell("handleShare"),
};

/** What a page has in the frame of another one. */
export const frameFeature: Feature = {
  actions: [share],
  slots: {
    headerRight: [
      {
        order: 95,
        // Only an explicit `true` shows the button, so nothing appears while the setting is
        // absent.
        isShown: () => hostFrame().settings.isSharable === true,
        component: lazyComponent(() => import("./ShareButton.tsx"), "ShareButton"),
      },
    ],
  },
  services: [frameGuest],
};
