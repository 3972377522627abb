/*
 * Registers the actions, menu entries, bar and services for headers and footers with the editor.
 * The edit actions and page numbers are offered in the insert menu at any time, while the settings
 * in the page menu and the bar over the pages depend on an active header or footer.
 */
import { activeHeaderFooter } from "@zorvy/core";
import { type Feature, lazyComponent } from "@zorvy/editor-shared";
import { headerAreas } from "./HeaderAreas.ts";
import { headerEditing } from "./HeaderEditing.ts";
import { disabledKeys, editActions, headerSettings, leaveHeaderAction, openPageNumbers } from "./headerActions.ts";

/** Headers, footers and page numbers. */
export const headersFeature: Feature = {
  actions: [...editActions, leaveHeaderAction, disabledKeys, ...headerSettings, openPageNumbers],
  menus: {
    insert: [{ order: 40, entries: [...editActions, openPageNumbers] }],
    // Makes the switches of `HeaderBar` accessible by keyboard.
    page: [{ order: 20, isShown: () => activeHeaderFooter.isActive, entries: headerSettings }],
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
