/** The parts that a page can use before its components are loaded. Must not import React, icons or style sheets. */
export { customColorStore } from "./colors/CustomColorStore.ts";
export { type FocusedText, focusedText, replyKeyOf, restoreFocusIn } from "./comments/UnsentTexts.ts";
export { formatDecimal, parseDecimal } from "./fields/decimalText.ts";
export type { IconName } from "./icons/icons.ts";
export { focusRegion } from "./layers/focusRegion.ts";
export { layerStack } from "./layers/LayerStack.ts";
export type { AnchorRect } from "./layers/positioning.ts";
export { colorOfPerson } from "./marks/colorOfPerson.ts";
export { initialsOf } from "./marks/initialsOf.ts";
export { userPortrait } from "./marks/UserPortrait.ts";
export type { MenuEntries, MenuItem } from "./menus/MenuItem.ts";
export { type ModalOptions, modalStore } from "./modal/ModalStore.ts";
export { FONT_SIZES } from "./pickers/fontSizes.ts";
export { type ToastOptions, toastStore } from "./toasts/ToastStore.ts";
