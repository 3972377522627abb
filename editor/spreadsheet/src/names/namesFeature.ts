/*
 * Adds a command to the data menu that shows the panel of defined names.
 */
import { createPanelAction, type Feature, lazyComponent, type SidebarData } from "@zorvy/editor-shared";
import { t } from "./messages.ts";

/**
 * The dynamic import loads the panel's code only when the component is needed.
 */
const panel: SidebarData = {
  id: "names-panel",
  title: t("names"),
  isBare: true,
  component: lazyComponent(() => import("./NamesPanel.tsx"), "NamesPanel"),
};

const showNames = createPanelAction(panel, { name: "showNames", icon: "bookmark" });

/** Defined names for cells and formulas. */
export const namesFeature: Feature = {
  actions: [showNames],
  menus: { data: [{ order: 60, entries: [showNames] }] },
};
