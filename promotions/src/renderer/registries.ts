import { lazyComponent } from "@zorvy/editor-shared";
import type { Registry } from "./FormatProps.ts";

/** Each format is loaded when a promotion needs it. */
export const desktopRegistry: Registry = {
  popup: lazyComponent(() => import("../formats/popup/PopupPromo.tsx"), "PopupPromo"),
  cornerPopup: lazyComponent(() => import("../formats/cornerPopup/CornerPopupPromo.tsx"), "CornerPopupPromo"),
  multistepPopup: lazyComponent(
    () => import("../formats/multistepPopup/MultistepPopupPromo.tsx"),
    "MultistepPopupPromo",
  ),
};

/** The formats for fingers. */
export const mobileRegistry: Registry = {};
