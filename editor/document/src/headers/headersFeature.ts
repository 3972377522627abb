import { activeHeaderFooter } from "@zorvy/core";
import { type Feature, lazyComponent } from "@zorvy/editor-shared";
import { headerAreas } from "./HeaderAreas.ts";
import { headerEditing } from "./HeaderEditing.ts";
import { editActions, leave, pageNumbers, restingKeys, switches } from "./headerActions.ts";

/** Headers, footers and page numbers. */
export const headersFeature: Feature = {
  actions: [...editActions, leave, restingKeys, ...switches, pageNumbers],
  menus: {
    insert: [{ order: 40, entries: [...editActions, pageNumbers] }],
    // Makes the switches of `HeaderBar` accessible by keyboard.
    page: [{ order: 20, isShown: () => activeHeaderFooter.isActive, entries: switches }],
  },
  slots: {
    overPages: [
      {
        order: 20,
        isShown: () => activeHeaderFooter.isActive,
        component: lazyComponent(() => import("./HeaderBar.tsx"), "HeaderBar"),
      },
    ],
  },
  services: [headerEditing, headerAreas],
};
