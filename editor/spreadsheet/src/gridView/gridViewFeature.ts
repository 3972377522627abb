import { type Feature, lazyComponent, zoomFeature } from "@zorvy/editor-shared";
import { viewport } from "@zorvy/graphics";
import { collaboratorsOverlayStore } from "../collaborators/CollaboratorsOverlayStore.ts";
import { dragStore } from "../grid/DragStore.ts";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { zoomedSheet } from "./zoomedSheet.ts";

/** With Alt, because without it these keys insert and delete cells, and hide columns. */
const zoom = zoomFeature(zoomedSheet, {
  keys: {
    zoomIn: ["Mod+Alt+Equal", "Mod+Alt+NumpadAdd"],
    zoomOut: ["Mod+Alt+Minus", "Mod+Alt+NumpadSubtract"],
    reset: ["Mod+Alt+Digit0"],
  },
});

/** The grid of the active sheet, and its zoom. */
export const gridViewFeature: Feature = {
  ...zoom,
  slots: {
    ...zoom.slots,
    overPages: [
      {
        order: 40,
        isShown: () => dragStore.label !== undefined,
        component: lazyComponent(() => import("./DragLabel.tsx"), "DragLabel"),
      },
    ],
  },
  services: [viewport, gridDataStore, collaboratorsOverlayStore],
};
