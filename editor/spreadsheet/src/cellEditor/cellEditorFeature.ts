import type { Action, Feature } from "@zorvy/editor-shared";
import type { Direction } from "@zorvy/sheet-operations";
import { formulaBarStore } from "./FormulaBarStore.ts";
import { formulaHelperStore } from "./FormulaHelperStore.ts";
import { formulaReferencesStore } from "./FormulaReferencesStore.ts";
import { insertCellByKey } from "./insertCellByKey.ts";
import { t } from "./messages.ts";
import { textFontStore } from "./TextFontStore.ts";

const editCell: Action = {
  name: "EditCell",
  label: t("edit_cell"),
  keys: ["F2"],
  edits: true,
  run: () =>
    formulaBarStore.isEditing ? formulaBarStore.toggleFastenCell() : formulaBarStore.setEditMode("textComponent"),
};

const whileEditing = (name: string, keys: string, run: () => void): Action => ({
  name,
  keys: [keys],
  isEnabled: () => formulaBarStore.isEditing,
  run,
});

const hasSuggestions = () => formulaHelperStore.suggestions.length > 0;

/** Returns an action that is enabled while the list of suggestions is open. */
const suggesting = (name: string, keys: string, run: () => void, isEnabled = hasSuggestions): Action => ({
  name,
  keys: [keys],
  repeats: true,
  isEnabled,
  run,
});

const helperKeys: readonly Action[] = [
  suggesting("NextSuggestion", "ArrowDown", () => formulaHelperStore.select(1)),
  suggesting("PreviousSuggestion", "ArrowUp", () => formulaHelperStore.select(-1)),
  suggesting("CompleteFormula", "Tab", () => formulaHelperStore.complete()),
  suggesting(
    "CompleteChosen",
    "Enter",
    () => formulaHelperStore.complete(),
    () => hasSuggestions() && formulaHelperStore.isChosen,
  ),
  suggesting("CloseSuggestions", "Escape", () => formulaHelperStore.dismiss()),
];

/** Where a formula needs a range, the arrow keys select cells, like the pointer. */
const pointingKeys = (
  [
    ["Point", "", {}],
    ["ExtendPointed", "Shift+", { extends: true }],
    ["JumpPointed", "Mod+", { jumps: true }],
    ["ExtendPointedToEdge", "Mod+Shift+", { jumps: true, extends: true }],
  ] as const
).flatMap(([name, modifiers, step]) =>
  (["Up", "Down", "Left", "Right"] as const).map(
    (way): Action => ({
      name: name + way,
      keys: [`${modifiers}Arrow${way}`],
      repeats: true,
      isEnabled: () => formulaReferencesStore.canInsertRangeByKeys,
      run: () => insertCellByKey(way.toLowerCase() as Direction, step),
    }),
  ),
);

/** Editing the text of cells. */
export const cellEditorFeature: Feature = {
  actions: [
    ...helperKeys,
    ...pointingKeys,
    editCell,
    whileEditing("CancelInput", "Escape", () => formulaBarStore.cancelEdit()),
    whileEditing("ToggleAbsoluteReference", "F4", () => formulaReferencesStore.toggleAbsolute()),
    whileEditing("CompleteArray", "Mod+Shift+Enter", () => formulaBarStore.completeEdit({ becomesArray: true })),
    whileEditing("InsertLineBreak", "Alt+Enter", () => formulaBarStore.insertText("\n", textFontStore.next)),
  ],
  menus: { edit: [{ order: 40, entries: [editCell] }] },
  services: [formulaBarStore, formulaHelperStore],
};
