/*
 * Adds the navigation pane to the editor: one action opens it and is also the entry in the View
 * menu, and the frame layer runs as a service.
 */
import { createPanelAction, type Feature, lazyComponent, leftPaneStore, type SidebarData } from "@zorvy/editor-shared";
import { t } from "./messages.ts";
import { navigationFrameLayer } from "./NavigationFrameLayer.ts";

/**
 * The dynamic import keeps the component out of the code loaded at startup.
 */
const pane: SidebarData = {
  id: "navigation-pane",
  title: t("navigation"),
  component: lazyComponent(() => import("./NavigationPane.tsx"), "NavigationPane"),
};

const showNavigation = createPanelAction(pane, { name: "showNavigation", icon: "outline" }, leftPaneStore);

/** The navigation pane with the headings of the document. */
export const outlineFeature: Feature = {
  actions: [showNavigation],
  menus: { view: [{ order: 20, entries: [showNavigation] }] },
  services: [navigationFrameLayer],
};
