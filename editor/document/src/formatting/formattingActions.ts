/*
 * Turns the formatting commands into actions that menus, the toolbar and shortcuts can run. The
 * toggles read their state from selectionFontStyleStore and write through toggleFontStyle, while
 * setFontStyle hands any partial style to formatText.
 */
import type { IconName } from "@zorvy/design-system/core";
import type { Action } from "@zorvy/editor-shared";
import { fontRegistry } from "@zorvy/graphics";
import type { FontStyle } from "./FontStyle.ts";
import { clearFormatting, formatText, toggleFontStyle } from "./formatText.ts";
import { t } from "./messages.ts";
import { selectionFontStyleStore } from "./SelectionFontStyleStore.ts";

function switchOf(key: "bold" | "italic" | "underline" | "strike", icon: IconName, keys?: string[]): Action {
  return {
    name: key,
    label: t(key),
    icon,
    keys,
    edits: true,
    // Only null and undefined become "mixed", so a known false still shows the action as off.
    isActive: () => selectionFontStyleStore.values[key] ?? "mixed",
    run: () => toggleFontStyle(key, true, false),
  };
}

function placeOf(name: "superscript" | "subscript"): Action {
  return {
    name,
    label: t(name),
    icon: name,
    edits: true,
    isActive() {
      const { vertAlign } = selectionFontStyleStore.values;
      // Ordinary text has the truthy value "baseline", which gives false for both actions.
      // Superscript text gives true for one and false for the other.
      return vertAlign ? vertAlign === name : "mixed";
    },
    // Both actions write vertAlign, so turning one on replaces the other. Running an active one
    // again sets "baseline".
    run: () => toggleFontStyle("vertAlign", name, "baseline"),
  };
}

export const bold = switchOf("bold", "bold", ["Mod+KeyB"]);
export const italic = switchOf("italic", "italic", ["Mod+KeyI"]);
export const underline = switchOf("underline", "underline", ["Mod+KeyU"]);
export const strike = switchOf("strike", "strikethrough");
export const superscript = placeOf("superscript");
export const subscript = placeOf("subscript");

export const setFontStyle: Action<Partial<FontStyle>> = {
  name: "setFontStyle",
  label: t("text"),
  edits: true,
  run(change) {
    // Measuring text loads its font too, but at a caret that would happen only when the first character is displayed.
    if (change.fontFamily) fontRegistry.loadFace(change.fontFamily, "normal_400");
    formatText(change);
  },
};

export const clearFormattingAction: Action = {
  name: "clearFormatting",
  label: t("clear"),
  icon: "clearFormatting",
  keys: ["Mod+Space"],
  edits: true,
  run: () => clearFormatting(),
};
