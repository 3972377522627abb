/*
 * Contributes a status view beside the title and a reporter service.
 */
import { type Feature, lazyComponent } from "@zorvy/editor-shared";
import { syncStuckReporter } from "./SyncStuckReporter.ts";

/**
 * The reporter's module loads with this one, the view's only through its dynamic import.
 */
export const syncStatusFeature: Feature = {
  slots: {
    besideTitle: [
      {
        order: 10,
        needsNoDocument: true,
        component: lazyComponent(() => import("./SyncStatusView.tsx"), "SyncStatusView"),
      },
    ],
  },
  services: [syncStuckReporter],
};
