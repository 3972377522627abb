/*
 * Defines the actions for the font and fill of cells. Font changes from the setter, the toggles
 * and the size steps all pass through changeFont, which sends them either to the text being edited
 * or to the selected cells. Toggles and steps work out one new value from the active cell's style
 * and give it to the whole selection. Fills skip that switch and go to the cells in either case.
 */
import { FONT_SIZES } from "@zorvy/design-system/core";
import type { Action } from "@zorvy/editor-shared";
import type { SegmentFont } from "@zorvy/grid";
import { hexOfColor, setFill, setFont } from "@zorvy/sheet-operations";
import { textFontStore } from "../cellEditor/TextFontStore.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { changeCells } from "../editing/changeCells.ts";
import { selectedPaths } from "../selection/selectedPaths.ts";
import { activeCellStyleStore as active } from "./ActiveCellStyleStore.ts";
import { t } from "./messages.ts";

export type FontChange = Parameters<typeof setFont>[2];

/** Changes the font of the selection: of the text in an edited cell, or otherwise of the selected cells. */
function changeFont(actionName: string, change: FontChange): void {
  // During text editing the change must stop here; without the return it would also be applied to
  // the whole cells.
  if (textFontStore.isActive) {
    textFontStore.format(toTextFont(change));
    return;
  }
  changeCells(actionName, selectedPaths(), (context, paths) => setFont(context, paths, change));
}

/**
 * Translates a font change into the terms of the text font store. Only properties present in the
 * change get a key, so the others stay out of it: { b: false } gives { bold: false } and nothing
 * else. Any truthy underline kind becomes single, and a colour without a hex value leaves the
 * color key set to undefined.
 */
function toTextFont({ b, i, strike, u, name, sz, color }: FontChange): SegmentFont {
  const hex = color && hexOfColor(commandManager.model, color);
  return {
    ...(b !== undefined && { bold: b }),
    ...(i !== undefined && { italic: i }),
    ...(strike !== undefined && { strikethrough: strike }),
    ...(u !== undefined && { underline: u ? "single" : "none" }),
    ...(name !== undefined && { fontFamily: name }),
    ...(sz !== undefined && { fontSize: sz }),
    ...(color !== undefined && { color: hex ? `#${hex}` : undefined }),
  };
}

export const setCellFont: Action<FontChange> = {
  name: "SetFont",
  edits: true,
  run: (change) => changeFont("SetFont", change),
};

/** Without a colour, the fill is removed. */
export const setCellFill: Action<Parameters<typeof setFill>[2]> = {
  name: "SetFill",
  edits: true,
  run: (color) => void changeCells("SetFill", selectedPaths(), (context, paths) => setFill(context, paths, color)),
};

const stepFontSize = (look: Omit<Action, "run" | "edits">, next: (size: number) => number | undefined): Action => ({
  ...look,
  edits: true,
  repeats: true,
  // The command is off if the size is unknown or no further size exists, which is what lets run
  // use the size without a check.
  isEnabled: () => active.font.size !== undefined && next(active.font.size) !== undefined,
  run: () => changeFont(look.name, { sz: next(active.font.size!) }),
});

/** The commands that change the font size to the next usual one. */
export const fontSizeActions: readonly Action[] = [
  stepFontSize({ name: "FontLarger", label: t("larger"), icon: "fontLarger", keys: ["Mod+Shift+Period"] }, (size) =>
    FONT_SIZES.find((other) => other > size),
  ),
  stepFontSize({ name: "FontSmaller", label: t("smaller"), icon: "fontSmaller", keys: ["Mod+Shift+Comma"] }, (size) =>
    FONT_SIZES.findLast((other) => other < size),
  ),
];

/** Returns an action that toggles a font property of the active cell, and sets all selected cells to the same value. */
const toggle = (
  look: Omit<Action, "run" | "edits">,
  isOn: () => boolean,
  change: (on: boolean) => FontChange,
): Action => ({
  ...look,
  edits: true,
  isActive: isOn,
  // With a bold active cell, FontBold gives { b: false } to the whole selection, even if other
  // cells were not bold.
  run: () => changeFont(look.name, change(!isOn())),
});

export const fontToggles: readonly Action[] = [
  toggle(
    { name: "FontBold", label: t("bold"), icon: "bold", keys: ["Mod+KeyB"] },
    () => active.font.bold,
    (b) => ({ b }),
  ),
  toggle(
    { name: "FontItalic", label: t("italic"), icon: "italic", keys: ["Mod+KeyI"] },
    () => active.font.italic,
    (i) => ({ i }),
  ),
  toggle(
    { name: "FontUnderline", label: t("underline"), icon: "underline", keys: ["Mod+KeyU"] },
    () => active.font.isUnderlined,
    (on) => ({ u: on && "single" }),
  ),
  toggle(
    { name: "FontStrike", label: t("strike"), icon: "strikethrough", keys: ["Mod+Shift+KeyX"] },
    () => active.font.strike,
    (strike) => ({ strike }),
  ),
];
