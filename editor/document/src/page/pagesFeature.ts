import { type Feature, lazyComponent } from "@zorvy/editor-shared";
import { documentView } from "../view/DocumentView.ts";

/** What the frame says of the pages. */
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
