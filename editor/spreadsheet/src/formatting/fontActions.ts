import type { Action } from "@zorvy/editor-shared";
import { fitRowHeights, setFill, setFont } from "@zorvy/sheet-operations";
import { changeCells, selectedPaths } from "../editing/changeCells.ts";
import { activeCellStyleStore as active } from "./ActiveCellStyleStore.ts";
import { t } from "./messages.ts";

export type FontChange = Parameters<typeof setFont>[2];

export const setCellFont: Action<FontChange> = {
  name: "SetFont",
  edits: true,
  run: (change) =>
    void changeCells("SetFont", selectedPaths(), (context, paths) => {
      setFont(context, paths, change);
      // Letters of another size need rows of another height.
      if (change.sz || change.name) for (const path of paths) fitRowHeights(context, path);
    }),
};

/** Without a colour, it takes the fill away. */
export const setCellFill: Action<Parameters<typeof setFill>[2]> = {
  name: "SetFill",
  edits: true,
  run: (color) => void changeCells("SetFill", selectedPaths(), (context, paths) => setFill(context, paths, color)),
};

/** A switch that gives all selected cells what the active one lacks, or takes it from all. */
const toggle = (
  look: Omit<Action, "run" | "edits">,
  isOn: () => boolean,
  change: (on: boolean) => FontChange,
): Action => ({
  ...look,
  edits: true,
  isActive: isOn,
  run: () => void changeCells(look.name, selectedPaths(), (context, paths) => setFont(context, paths, change(!isOn()))),
});

export const fontSwitches: readonly Action[] = [
  toggle(
    { name: "FontBold", label: t("bold"), icon: "bold", keys: ["Mod+KeyB"] },
    () => active.bold,
    (b) => ({ b }),
  ),
  toggle(
    { name: "FontItalic", label: t("italic"), icon: "italic", keys: ["Mod+KeyI"] },
    () => active.italic,
    (i) => ({ i }),
  ),
  toggle(
    { name: "FontUnderline", label: t("underline"), icon: "underline", keys: ["Mod+KeyU"] },
    () => active.underline !== "none",
    (on) => ({ u: on && "single" }),
  ),
  toggle(
    { name: "FontStrike", label: t("strike"), icon: "strikethrough", keys: ["Mod+Shift+KeyX"] },
    () => active.strike,
    (strike) => ({ strike }),
  ),
];
