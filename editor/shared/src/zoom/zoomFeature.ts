/*
 * Builds the zoom actions for a view and offers them as shortcuts, in the View menu and in the
 * status bar. The view owns the zoom: the actions read it when they are checked or run, and pass
 * the new value to `setZoom`.
 */
import { createMessages } from "@zorvy/i18n";
import type { Action } from "../actions/Action.ts";
import type { Feature } from "../Feature.ts";
import { lazyComponent } from "../rendering/lazyComponent.ts";

const { t } = createMessages({
  zoom_in: { ru: "Увеличить", en: "Zoom in", tr: "Yakınlaştır", kk: "Үлкейту" },
  zoom_out: { ru: "Уменьшить", en: "Zoom out", tr: "Uzaklaştır", kk: "Кішірейту" },
  zoom_reset: { ru: "Масштаб 100 %", en: "Actual size", tr: "Gerçek boyut", kk: "Нақты өлшем" },
});

/**
 * Added to the zoom, not multiplied with it: 1 becomes 1.1, and 2 becomes 2.1.
 */
const STEP = 0.1;

/** A view with a zoom, where 1 is the actual size. Its properties are observed. */
export interface ZoomableView {
  readonly zoom: number;
  readonly zoomMin: number;
  readonly zoomMax: number;
  /**
   * The value may lie outside the limits, as the actions don't clamp it: at 1.95 with a maximum of
   * 2, zooming in passes about 2.05.
   */
  setZoom(zoom: number): void;
}

interface ZoomOptions {
  /** Additional zoom actions of the editor. */
  readonly others?: readonly Action[];
  /** The shortcuts, for an editor that uses the default ones otherwise. */
  readonly keys?: typeof KEYS;
}

/**
 * A table in the options replaces this one as a whole, so it must name the keys of all three
 * actions.
 */
const KEYS: Readonly<Record<"zoomIn" | "zoomOut" | "reset", readonly string[]>> = {
  zoomIn: ["Mod+Equal", "Mod+Shift+Equal", "Mod+NumpadAdd"],
  zoomOut: ["Mod+Minus", "Mod+NumpadSubtract"],
  reset: ["Mod+Digit0"],
};

/** Zooming the document. */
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

  /** Without options, resets the zoom to the actual size. */
  const setZoom: Action<number | undefined> = {
    name: "setZoom",
    label: t("zoom_reset"),
    keys: keys.reset,
    worksAnywhere: true,
    tallyoPath: { Footer: ["zoom"] },
    // The default applies when the shortcut or the menu passes no value; the zoom picker passes
    // its own.
    run: (zoom = 1) => view.setZoom(zoom),
  };

  // `zoomIn` must be last, because the controls put the percentage before the last button.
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
