import type { Registry } from "./FormatProps.ts";

/** Each format is loaded when a promotion needs it: `cornerPopup: lazy(() => import("../formats/…"))`. */
export const desktopRegistry: Registry = {};

/** The formats for fingers. */
export const mobileRegistry: Registry = {};
