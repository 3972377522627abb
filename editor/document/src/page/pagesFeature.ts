import { type Feature, lazyComponent } from "@zorvy/editor-shared";
import { documentView } from "../view/DocumentView.ts";

/** The page number in the status bar, and the banner for a failed layout. */
export const pagesFeature: Feature = {
  slots: {
    statusLeft: [{ order: 10, component: lazyComponent(() => import("./PageNumber.tsx"), "PageNumber") }],
    banners: [
      {
        order: 30,
        isShown: () => documentView.builder?.state === "failed",
        component: lazyComponent(() => import("./LayoutFailure.tsx"), "LayoutFailure"),
      },
    ],
  },
};
