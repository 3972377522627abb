/*
 * Registers the rulers with the editor: an action in the view menu toggles them, and two slots
 * hold them above and beside the pages. The action and the slots ask the same `isShown`, so the
 * menu entry agrees with what is visible.
 */
import { type Action, type Feature, lazyComponent } from "@zorvy/editor-shared";
import { t } from "./messages.ts";
import { rulerStore } from "./RulerStore.ts";

/** In pixels. Must match the style sheet. */
const THICKNESS = 24;

const rulers = () => import("./Rulers.tsx");
const isShown = () => rulerStore.isShown;

const showRulers: Action = {
  name: "showRulers",
  label: t("rulers"),
  icon: "ruler",
  isActive: isShown,
  run: () => rulerStore.toggle(),
};

/** The rulers above and next to the pages. */
export const rulersFeature: Feature = {
  actions: [showRulers],
  menus: { view: [{ order: 20, entries: [showRulers] }] },
  slots: {
    abovePages: [
      { order: 90, isShown, component: lazyComponent(rulers, "HorizontalRuler"), size: { height: THICKNESS } },
    ],
    besidePages: [
      { order: 90, isShown, component: lazyComponent(rulers, "VerticalRuler"), size: { width: THICKNESS } },
    ],
  },
};
