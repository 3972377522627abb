/*
 * Adds fitting to the page width to the shared zoom actions, with `zoomStore` as the state behind
 * them.
 */
import { type Action, zoomFeature as sharedZoomFeature } from "@zorvy/editor-shared";
import { createMessages } from "@zorvy/i18n";
import { zoomStore } from "./ZoomStore.ts";

const { t } = createMessages({
  fit_width: { ru: "По ширине страницы", en: "Fit page width", tr: "Sayfa genişliğine sığdır", kk: "Бет ені бойынша" },
});

const fitWidth: Action = {
  name: "fitWidth",
  label: t("fit_width"),
  icon: "fitWidth",
  isActive: () => zoomStore.autoZoom,
  // Switching it on fits the pages at once; switching it off keeps the present zoom.
  run: () => zoomStore.setAutoZoom(!zoomStore.autoZoom),
};

/** The zoom of the pages. */
export const zoomFeature = sharedZoomFeature(zoomStore, { others: [fitWidth] });
