import type { Action, Feature } from "@zorvy/editor-shared";
import { mergeIndexOf, mergeSelections, setAlignment, setFont, unmergeCells } from "@zorvy/sheet-operations";
import { changeCells, selectedPaths } from "../editing/changeCells.ts";
import { selectionStore } from "../grid/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { activeCellStyleStore as active } from "./ActiveCellStyleStore.ts";
import { t } from "./messages.ts";

type Change<Operation extends (...values: any[]) => unknown> = Parameters<Operation>[2];

/** A switch that gives all selected cells what the active one lacks, or takes it from all. */
const toggle = (
  look: Omit<Action, "run" | "edits">,
  isOn: () => boolean,
  change: (on: boolean) => Change<typeof setFont>,
): Action => ({
  ...look,
  edits: true,
  isActive: isOn,
  run: () => void changeCells(look.name, selectedPaths(), (context, paths) => setFont(context, paths, change(!isOn()))),
});

const font: Action[] = [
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

const align = (look: Pick<Action, "name" | "label" | "icon" | "keys">, change: Change<typeof setAlignment>): Action => {
  const [[field, value]] = Object.entries(change) as [[keyof typeof change, unknown]];
  const isOn = () => active.format?.alignment[field as "horizontal"] === value;
  return {
    ...look,
    edits: true,
    isActive: isOn,
    run: () =>
      void changeCells(look.name, selectedPaths(), (context, paths) =>
        setAlignment(context, paths, isOn() ? { [field]: false } : change),
      ),
  };
};

const horizontal: Action[] = [
  align(
    { name: "AlignLeft", label: t("align_left"), icon: "alignLeft", keys: ["Mod+Shift+KeyL"] },
    { horizontal: "left" },
  ),
  align(
    { name: "AlignCenter", label: t("align_center"), icon: "alignCenter", keys: ["Mod+Shift+KeyE"] },
    { horizontal: "center" },
  ),
  align(
    { name: "AlignRight", label: t("align_right"), icon: "alignRight", keys: ["Mod+Shift+KeyR"] },
    { horizontal: "right" },
  ),
];
const vertical: Action[] = [
  align({ name: "AlignTop", label: t("align_top"), icon: "alignTop" }, { vertical: "top" }),
  align({ name: "AlignMiddle", label: t("align_middle"), icon: "alignMiddle" }, { vertical: "center" }),
  align({ name: "AlignBottom", label: t("align_bottom"), icon: "alignBottom" }, { vertical: "bottom" }),
];
const wrap = align({ name: "TextWrap", label: t("wrap"), icon: "wrapText" }, { wrapText: true });

const isMerged = () => !!sheetsStore.worksheet && mergeIndexOf(sheetsStore.worksheet).meets(selectionStore.selection);
const merge: Action = {
  name: "MergeCells",
  label: t("merge"),
  icon: "mergeCells",
  edits: true,
  isActive: isMerged,
  isEnabled: () => isMerged() || !selectionStore.isOneCellSelected,
  run: () =>
    void changeCells("MergeCells", selectedPaths(), (context, paths) => {
      if (isMerged()) return unmergeCells(context, paths);
      return mergeSelections(context, sheetsStore.activeSheetIndex, selectionStore.selections);
    }),
};

/** How cells look. */
export const formattingFeature: Feature = {
  actions: [...font, ...horizontal, ...vertical, wrap, merge],
  menus: {
    format: [
      { order: 10, entries: font },
      { order: 20, entries: horizontal },
      { order: 30, entries: vertical },
      { order: 40, entries: [wrap, merge] },
    ],
  },
  toolbar: [
    { order: 30, entries: font },
    { order: 50, entries: horizontal },
    { order: 60, entries: [...vertical, wrap, merge] },
  ],
};
