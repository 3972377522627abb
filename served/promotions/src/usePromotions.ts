import { frameStore, lazyComponent } from "@zorvy/editor-shared";
import { appSettings } from "@zorvy/session-editor";
import { service } from "@zorvy/signals";

const importMount = () => import("./queue/RuntimeMount.tsx");

/** Lets a served page show promotions, once its document is there. The editor hasn't started yet. */
export function usePromotions(): void {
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
