/*
 * In the web profile, registers two components with the frame store, one for the banner slot and
 * one for the slot over the page. Both come from a single module, imported dynamically.
 */
import { frameStore, lazyComponent } from "@zorvy/editor-shared";
import { appSettings } from "@zorvy/session-editor";
import { service } from "@zorvy/signals";

const importMount = () => import("./queue/RuntimeMount.tsx");

/** Adds promotions to a web page. Call it before the editor starts. */
export function setUpPromotions(): void {
  if (appSettings().profile !== "web") return;
  service.configure(frameStore, (store) =>
    store.extras.push({
      slots: {
        banners: [{ order: 40, component: lazyComponent(importMount, "BannerPromos") }],
        overPage: [{ order: 30, component: lazyComponent(importMount, "OverlayPromos") }],
      },
    }),
  );
}
