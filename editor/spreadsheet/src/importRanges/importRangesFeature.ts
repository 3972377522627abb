import { type Action, type Feature, lazyComponent, type SidebarData, sidebarStore } from "@zorvy/editor-shared";
import { outsideAnswers } from "../outside/outsideAnswers.ts";
import { t } from "./messages.ts";

const panel: SidebarData = {
  id: "linkedFiles",
  title: t("sidebar_title"),
  component: lazyComponent(() => import("./panel/LinkedFilesPanel.tsx"), "LinkedFilesPanel"),
};

export function openLinkedFiles(): void {
  sidebarStore.show(panel);
}

const showLinkedFiles: Action = {
  name: "ShowLinkedFiles",
  label: t("sidebar_title"),
  icon: "link",
  isActive: () => sidebarStore.isShowing(panel),
  run: () => sidebarStore.toggle(panel),
};

/** Data that come from other spreadsheets. */
export const importRangesFeature: Feature = {
  actions: [showLinkedFiles],
  menus: {
    data: [
      {
        order: 90,
        isShown: () => !!outsideAnswers.current?.importRanges.linkedFiles.length,
        entries: [showLinkedFiles],
      },
    ],
  },
};
