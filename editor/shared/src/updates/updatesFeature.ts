/*
 * Adds the update notices to the banners, shows them only while the store has one, and loads their
 * component through a dynamic import.
 */
import { desktopUpdateNoticeStore } from "@zorvy/desktop-ipc";
import type { Feature } from "../Feature.ts";
import { lazyComponent } from "../rendering/lazyComponent.ts";

/** The notices about updates of the application. */
export const updatesFeature: Feature = {
  slots: {
    banners: [
      {
        order: 30,
        isShown: () => desktopUpdateNoticeStore.hasNotice,
        component: lazyComponent(() => import("./UpdateNotices.tsx"), "UpdateNotices"),
      },
    ],
  },
};
