/*
 * Assigns a component to each supported format, separately for desktop and touch screens. The sets
 * differ: only the desktop has `tooltip`, `sideSheet`, `cornerPopup` and `multistepPopup`, and
 * only touch screens have `multistepFullscreen`. `PromoRenderer` picks one of the maps and shows
 * nothing for an absent format, unless a plugin supplies it. A `popup` is a drawer on touch
 * screens.
 */
import { lazyComponent } from "@zorvy/editor-shared";
import type { FormatRegistry } from "../content/FormatProps.ts";

/**
 * Both registries share this component, so the top line has no separate version for touch screens.
 */
const topline = lazyComponent(() => import("../formats/topLine/TopLinePromo.tsx"), "TopLinePromo");

/** The component of each format is loaded on first use. */
export const desktopRegistry: FormatRegistry = {
  topline,
  tooltip: lazyComponent(() => import("../formats/tooltip/TooltipPromo.tsx"), "TooltipPromo"),
  sideSheet: lazyComponent(() => import("../formats/sideSheet/SideSheetPromo.tsx"), "SideSheetPromo"),
  fullscreen: lazyComponent(() => import("../formats/fullscreen/DesktopFullscreenPromo.tsx"), "DesktopFullscreenPromo"),
  popup: lazyComponent(() => import("../formats/popup/PopupPromo.tsx"), "PopupPromo"),
  cornerPopup: lazyComponent(() => import("../formats/cornerPopup/CornerPopupPromo.tsx"), "CornerPopupPromo"),
  multistepPopup: lazyComponent(
    () => import("../formats/multistepPopup/MultistepPopupPromo.tsx"),
    "MultistepPopupPromo",
  ),
};

/** The formats for touch screens. */
export const mobileRegistry: FormatRegistry = {
  topline,
  popup: lazyComponent(() => import("../formats/drawer/DrawerPromo.tsx"), "DrawerPromo"),
  fullscreen: lazyComponent(
    () => import("../formats/mobileFullscreen/MobileFullscreenPromo.tsx"),
    "MobileFullscreenPromo",
  ),
  multistepFullscreen: lazyComponent(
    () => import("../formats/multistepFullscreen/MultistepFullscreenPromo.tsx"),
    "MultistepFullscreenPromo",
  ),
};
