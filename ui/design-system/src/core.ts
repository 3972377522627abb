/** What a page may use before its components are there: nothing here loads React, icons or a style sheet. */
export { CustomColorStore, customColorStore } from "./colors/CustomColorStore.ts";
export { answerKeyOf, type UnsentTexts } from "./comments/UnsentTexts.ts";
export { formatDecimal, parseDecimal } from "./fields/decimalText.ts";
export type { IconName } from "./icons/icons.ts";
export { type Layer, LayerStack, layerStack } from "./layers/LayerStack.ts";
export { PopupFocusKeeper } from "./layers/PopupFocusKeeper.ts";
export type { Anchor, AnchorRect, Placement } from "./layers/positioning.ts";
export { initialsOf } from "./marks/initialsOf.ts";
export { ownPortrait } from "./marks/OwnPortrait.ts";
export type { MenuEntries, MenuGroup, MenuItem, MenuSource } from "./menus/MenuItem.ts";
export { type ModalOptions, ModalStore, modalStore } from "./modal/ModalStore.ts";
export { FONT_SIZES } from "./pickers/fontSizes.ts";
export { getThemeVariable } from "./theme/getThemeVariable.ts";
export type { Tone } from "./theme/Tone.ts";
export { type NoticeAction, type ToastOptions, ToastStore, toastStore } from "./toasts/ToastStore.ts";
