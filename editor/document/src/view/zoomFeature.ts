import { type Action, type Feature, lazyComponent } from "@zorvy/editor-shared";
import { viewport } from "@zorvy/graphics";
import { createMessages } from "@zorvy/i18n";
import { zoomStore } from "./ZoomStore.ts";

const { t } = createMessages({
  zoom_in: { ru: "Увеличить", en: "Zoom in", tr: "Yakınlaştır", kk: "Үлкейту" },
  zoom_out: { ru: "Уменьшить", en: "Zoom out", tr: "Uzaklaştır", kk: "Кішірейту" },
  zoom_reset: { ru: "Исходный размер", en: "Actual size", tr: "Gerçek boyut", kk: "Нақты өлшем" },
  fit_width: { ru: "По ширине", en: "Fit width", tr: "Genişliğe sığdır", kk: "Ені бойынша" },
});

export const zoomIn: Action = {
  name: "zoomIn",
  label: t("zoom_in"),
  icon: "zoomIn",
  keys: ["Mod+Equal", "Mod+Shift+Equal", "Mod+NumpadAdd"],
  repeats: true,
  worksAnywhere: true,
  isEnabled: () => zoomStore.zoom < viewport.zoom.zoomMax,
  run: () => zoomStore.step(1),
};

export const zoomOut: Action = {
  name: "zoomOut",
  label: t("zoom_out"),
  icon: "zoomOut",
  keys: ["Mod+Minus", "Mod+NumpadSubtract"],
  repeats: true,
  worksAnywhere: true,
  isEnabled: () => zoomStore.zoom > viewport.zoom.zoomMin,
  run: () => zoomStore.step(-1),
};

/** Without options, to the actual size. */
export const setZoom: Action<number | undefined> = {
  name: "setZoom",
  label: t("zoom_reset"),
  keys: ["Mod+Digit0", "Mod+Numpad0"],
  worksAnywhere: true,
  run: (zoom = 1) => zoomStore.setZoom(zoom),
};

export const fitWidth: Action = {
  name: "fitWidth",
  label: t("fit_width"),
  icon: "fitWidth",
  isActive: () => zoomStore.autoZoom,
  run: () => zoomStore.setAutoZoom(!zoomStore.autoZoom),
};

/** How large the pages are shown. */
export const zoomFeature: Feature = {
  actions: [zoomIn, zoomOut, setZoom, fitWidth],
  menus: { view: [{ order: 50, entries: [zoomIn, zoomOut, setZoom, fitWidth] }] },
  slots: { statusRight: [{ order: 90, component: lazyComponent(() => import("./ZoomControls.tsx"), "ZoomControls") }] },
};
