/*
 * Gives the editor a panel of linked files, with an action and a menu entry that show it.
 */
import { createPanelAction, type Feature, lazyComponent, type SidebarData, sidebarStore } from "@zorvy/editor-shared";
import { currentImportRanges } from "./currentImportRanges.ts";
import { t } from "./messages.ts";

/**
 * The action and `openLinkedFiles` share this object. The component is behind a dynamic import, so
 * its code isn't loaded along with the feature.
 */
const panel: SidebarData = {
  id: "linkedFiles",
  title: t("sidebar_title"),
  component: lazyComponent(() => import("./panel/LinkedFilesPanel.tsx"), "LinkedFilesPanel"),
};

export function openLinkedFiles(): void {
  sidebarStore.show(panel);
}

const showLinkedFiles = createPanelAction(panel, { name: "ShowLinkedFiles", icon: "link" });

/** Data imported from other workbooks. */
export const importRangesFeature: Feature = {
  actions: [showLinkedFiles],
  menus: {
    data: [
      {
        order: 90,
        // Hidden both without a store and with an empty list.
        isShown: () => !!currentImportRanges.store?.linkedFiles.length,
        entries: [showLinkedFiles],
      },
    ],
  },
};
