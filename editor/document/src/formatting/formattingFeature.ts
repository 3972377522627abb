/*
 * Builds the character formatting menus and toolbar groups from the shared actions. Fonts, sizes
 * and letter spacings become lists of choices, each of which runs setFontStyle with one property
 * and is marked by comparing its value with selectionFontStyleStore. The colour panels and font
 * fields are separate components that load through one dynamic import.
 */
import { FONT_SIZES, formatDecimal } from "@zorvy/design-system/core";
import {
  actionChoice,
  type Choice,
  type Feature,
  lazyComponent,
  listAvailableFonts,
  type Submenu,
} from "@zorvy/editor-shared";
import { pointsToPixels } from "@zorvy/graphics";
import {
  bold,
  clearFormattingAction,
  italic,
  setFontStyle,
  strike,
  subscript,
  superscript,
  underline,
} from "./formattingActions.ts";
import { t } from "./messages.ts";
import { selectionFontStyleStore } from "./SelectionFontStyleStore.ts";

/** In points. */
const LETTER_SPACINGS = [-1, -0.5, 0, 0.5, 1, 2, 3, 5];

/**
 * It stays a function so that the import starts on a call, not when this module loads.
 */
const controls = () => import("./FontControls.tsx");

function choiceOf<Key extends "fontFamily" | "fontSize" | "spacing">(
  key: Key,
  value: string | number,
  label: string,
): Choice {
  // A shown size of 11.996 still selects 12, as the difference is 0.004. With font names or an
  // undefined value the subtraction yields NaN, and the comparison is false, so only strict
  // equality can select them.
  const shown = selectionFontStyleStore.values[key];
  // A length may have a rounding error after saving and reopening.
  const isSelected = shown === value || Math.abs(Number(shown) - Number(value)) < 0.01;
  return actionChoice(setFontStyle, { [key]: value }, { key: `${key}.${value}`, label, isSelected });
}

const fonts: Submenu = {
  name: "font",
  label: t("font"),
  icon: "font",
  edits: true,
  // Being a function, this reads the font list and the current selection on each call instead of
  // once at load.
  entries: () => listAvailableFonts().map((name) => choiceOf("fontFamily", name, name)),
};

const sizes: Submenu = {
  name: "fontSize",
  label: t("size"),
  icon: "fontLarger",
  edits: true,
  entries: () => FONT_SIZES.map((points) => choiceOf("fontSize", points, String(points))),
};

const letterSpacing: Submenu = {
  name: "letterSpacing",
  label: t("spacing"),
  icon: "letterSpacing",
  edits: true,
  entries: () =>
    LETTER_SPACINGS.map((points) => {
      const amount = { points: formatDecimal(Math.abs(points), 1) };
      // The sign is expressed by the choice of message, which is why the amount is absolute: -0.5
      // becomes "condensed" with 0.5. Zero is falsy and gets the "normal" label.
      const label = points ? t(points < 0 ? "condensed" : "expanded", amount) : t("normal");
      // Spacing is compared and applied in pixels, although the label shows points. Font sizes are
      // passed on in points.
      return choiceOf("spacing", pointsToPixels(points), label);
    }),
};

const textMenu: Submenu = {
  name: "text",
  label: t("text"),
  icon: "bold",
  edits: true,
  entries: [
    ...[bold, italic, underline, strike, superscript, subscript],
    "-",
    { name: "color", label: t("color"), icon: "textColor", panel: lazyComponent(controls, "TextColorPanel") },
    { name: "shading", label: t("shading"), icon: "highlight", panel: lazyComponent(controls, "ShadingPanel") },
    letterSpacing,
  ],
};

/** Character formatting. */
export const formattingFeature: Feature = {
  actions: [bold, italic, underline, strike, superscript, subscript, setFontStyle, clearFormattingAction],
  menus: {
    format: [
      { order: 20, entries: [fonts, sizes, textMenu] },
      { order: 90, entries: [clearFormattingAction] },
    ],
  },
  toolbar: [
    { order: 30, entries: [lazyComponent(controls, "FontFields")] },
    { order: 40, entries: [bold, italic, underline] },
    { order: 40, entries: [lazyComponent(controls, "ColorButtons")] },
    {
      order: 45,
      isRarelyNeeded: true,
      entries: [strike, superscript, subscript, letterSpacing, clearFormattingAction],
    },
  ],
};
