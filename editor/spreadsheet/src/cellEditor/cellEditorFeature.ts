import type { Action, Feature } from "@zorvy/editor-shared";
import { formulaBarStore } from "./FormulaBarStore.ts";
import { formulaReferencesStore } from "./FormulaReferencesStore.ts";
import { t } from "./messages.ts";

const editCell: Action = {
  name: "EditCell",
  label: t("edit_cell"),
  keys: ["F2"],
  edits: true,
  run: () => formulaBarStore.setEditMode("textComponent", { fastenCell: true }),
};

const whileEditing = (name: string, keys: string, run: () => void): Action => ({
  name,
  keys: [keys],
  isEnabled: () => formulaBarStore.isEditing,
  run,
});

/** Typing into cells. */
export const cellEditorFeature: Feature = {
  actions: [
    editCell,
    whileEditing("CancelInput", "Escape", () => formulaBarStore.cancelEdit()),
    whileEditing("ToggleAbsoluteReference", "F4", () => formulaReferencesStore.toggleAbsolute()),
    whileEditing("InsertLineBreak", "Alt+Enter", () => formulaBarStore.insertText("\n")),
  ],
  menus: { edit: [{ order: 40, entries: [editCell] }] },
  services: [formulaBarStore],
};
