/*
 * Puts the hover card over the pages, with a component that is loaded lazily, and registers the
 * store that decides when there is content to show.
 */
import { type Feature, lazyComponent } from "@zorvy/editor-shared";
import { hoverCardStore } from "./HoverCardStore.ts";

/** The card of the cell under the pointer. */
export const hoverCardFeature: Feature = {
  slots: {
    overPages: [
      {
        order: 10,
        isShown: () => !!hoverCardStore.content,
        component: lazyComponent(() => import("./HoverCard.tsx"), "HoverCard"),
      },
    ],
  },
  services: [hoverCardStore],
};
