import { type Action, type Feature, lazyComponent, type SidebarData, sidebarStore } from "@zorvy/editor-shared";
import { t } from "./messages.ts";

const panel: SidebarData = {
  id: "names-panel",
  title: t("names"),
  isBare: true,
  component: lazyComponent(() => import("./NamesPanel.tsx"), "NamesPanel"),
};

const showNames: Action = {
  name: "showNames",
  label: t("names"),
  icon: "bookmark",
  isActive: () => sidebarStore.isShowing(panel),
  run: () => sidebarStore.toggle(panel),
};

/** The names that stand for cells in formulas. */
export const namesFeature: Feature = {
  actions: [showNames],
  menus: { data: [{ order: 60, entries: [showNames] }] },
};
