import type { Action } from "@zorvy/editor-shared";
import { mergeIndexOf, mergeSelections, setAlignment, unmergeCells } from "@zorvy/sheet-operations";
import { changeCells, selectedPaths } from "../editing/changeCells.ts";
import { selectionStore } from "../grid/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { activeCellStyleStore as active } from "./ActiveCellStyleStore.ts";
import { t } from "./messages.ts";

type AlignmentChange = Parameters<typeof setAlignment>[2];

/** Sets one field of the alignment, or takes it away where the active cell has it. */
const align = <Field extends keyof AlignmentChange>(
  look: Pick<Action, "name" | "label" | "icon" | "keys">,
  field: Field,
  value: AlignmentChange[Field],
): Action => {
  const isOn = () => (active.format?.alignment as AlignmentChange | undefined)?.[field] === value;
  return {
    ...look,
    edits: true,
    isActive: isOn,
    run: () =>
      void changeCells(look.name, selectedPaths(), (context, paths) =>
        setAlignment(context, paths, { [field]: isOn() ? false : value }),
      ),
  };
};

export const horizontalAlignments: readonly Action[] = [
  align(
    { name: "AlignLeft", label: t("align_left"), icon: "alignLeft", keys: ["Mod+Shift+KeyL"] },
    "horizontal",
    "left",
  ),
  align(
    { name: "AlignCenter", label: t("align_center"), icon: "alignCenter", keys: ["Mod+Shift+KeyE"] },
    "horizontal",
    "center",
  ),
  align(
    { name: "AlignRight", label: t("align_right"), icon: "alignRight", keys: ["Mod+Shift+KeyR"] },
    "horizontal",
    "right",
  ),
];

export const verticalAlignments: readonly Action[] = [
  align({ name: "AlignTop", label: t("align_top"), icon: "alignTop" }, "vertical", "top"),
  align({ name: "AlignMiddle", label: t("align_middle"), icon: "alignMiddle" }, "vertical", "center"),
  align({ name: "AlignBottom", label: t("align_bottom"), icon: "alignBottom" }, "vertical", "bottom"),
];

export const textWrap = align({ name: "TextWrap", label: t("wrap"), icon: "wrapText" }, "wrapText", true);

const isMerged = () => !!sheetsStore.worksheet && mergeIndexOf(sheetsStore.worksheet).meets(selectionStore.selection);

/** Merges each selected range, or takes apart those that are merged. */
export const mergeCells: Action = {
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
