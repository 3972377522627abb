import { createMessages } from "@zorvy/i18n";
import type { Action } from "../actions/Action.ts";
import type { Feature } from "../Feature.ts";
import { lazyComponent } from "../rendering/lazyComponent.ts";

const { t } = createMessages({
  zoom_in: { ru: "Увеличить", en: "Zoom in", tr: "Yakınlaştır", kk: "Үлкейту" },
  zoom_out: { ru: "Уменьшить", en: "Zoom out", tr: "Uzaklaştır", kk: "Кішірейту" },
  zoom_reset: { ru: "Масштаб 100 %", en: "Actual size", tr: "Gerçek boyut", kk: "Нақты өлшем" },
});

const STEP = 0.1;

/** What the user sees of the document, at some zoom: 1 is the actual size. All but the method is observed. */
export interface ZoomableView {
  readonly zoom: number;
  readonly zoomMin: number;
  readonly zoomMax: number;
  setZoom(zoom: number): void;
}

interface ZoomOptions {
  /** The editor's own ways to choose the zoom. */
  readonly others?: readonly Action[];
  /** For an editor that has another use for the everyday ones. */
  readonly keys?: typeof KEYS;
}

const KEYS: Readonly<Record<"zoomIn" | "zoomOut" | "reset", readonly string[]>> = {
  zoomIn: ["Mod+Equal", "Mod+Shift+Equal", "Mod+NumpadAdd"],
  zoomOut: ["Mod+Minus", "Mod+NumpadSubtract"],
  reset: ["Mod+Digit0"],
};

/** How large the document is shown. */
export function zoomFeature(view: ZoomableView, { others = [], keys = KEYS }: ZoomOptions = {}): Feature {
  const zoomIn: Action = {
    name: "zoomIn",
    label: t("zoom_in"),
    icon: "zoomIn",
    keys: keys.zoomIn,
    repeats: true,
    worksAnywhere: true,
    isEnabled: () => view.zoom < view.zoomMax,
    run: () => view.setZoom(view.zoom + STEP),
  };

  const zoomOut: Action = {
    name: "zoomOut",
    label: t("zoom_out"),
    icon: "zoomOut",
    keys: keys.zoomOut,
    repeats: true,
    worksAnywhere: true,
    isEnabled: () => view.zoom > view.zoomMin,
    run: () => view.setZoom(view.zoom - STEP),
  };

  /** Without options, to the actual size. */
  const setZoom: Action<number | undefined> = {
    name: "setZoom",
    label: t("zoom_reset"),
    keys: keys.reset,
    worksAnywhere: true,
    tallyoPath: { Footer: ["zoom"] },
    run: (zoom = 1) => view.setZoom(zoom),
  };

  const load = async () => {
    const { createZoomControls } = await import("./ZoomControls.tsx");
    return { ZoomControls: createZoomControls(view, setZoom, [...others, zoomOut, zoomIn]) };
  };
  return {
    actions: [zoomIn, zoomOut, setZoom, ...others],
    menus: { view: [{ order: 50, entries: [zoomIn, zoomOut, setZoom, ...others] }] },
    slots: { statusRight: [{ order: 90, component: lazyComponent(load, "ZoomControls") }] },
  };
}
