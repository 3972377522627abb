import { type Feature, lazyComponent } from "@zorvy/editor-shared";
import { desktopAppBannerStore } from "./DesktopAppBannerStore.ts";

/** Offers the desktop application during a campaign of the server. */
export const bannerFeature: Feature = {
  slots: {
    banners: [
      {
        order: 30,
        isShown: () => desktopAppBannerStore.isVisible,
        component: lazyComponent(() => import("./DesktopAppDownloadBanner.tsx"), "DesktopAppDownloadBanner"),
      },
    ],
  },
};
