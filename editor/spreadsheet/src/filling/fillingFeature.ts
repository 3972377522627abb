/*
 * Connects keyboard shortcuts and the edit menu to the fill functions. Filling down or right is
 * available only outside of cell editing, whereas filling with typed text needs an open edit. The
 * date and time actions work in both states, and write text formatted for the user's locale.
 */
import type { Action, Feature } from "@zorvy/editor-shared";
import { createMessages, numericDateLocale } from "@zorvy/i18n";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { fillFromFirstLine, fillWithEditedText } from "./fillSelection.ts";

const { t } = createMessages({
  fill_down: { ru: "Заполнить вниз", en: "Fill down", tr: "Aşağı doldur", kk: "Төмен толтыру" },
  fill_right: { ru: "Заполнить вправо", en: "Fill right", tr: "Sağa doldur", kk: "Оңға толтыру" },
});

const filling = (name: string, label: string, key: string, direction: "down" | "right"): Action => ({
  name,
  label,
  keys: [key],
  edits: true,
  // `fillFromFirstLine` doesn't complete an open edit, so it is disabled until the edit has ended.
  isEnabled: () => !formulaBarStore.isEditing,
  run: () => fillFromFirstLine(direction),
});

const fillings = [
  filling("FillDown", t("fill_down"), "Mod+KeyD", "down"),
  filling("FillRight", t("fill_right"), "Mod+KeyR", "right"),
];

/** Returns an action that inserts the current date or time as a fixed value. */
const stamp = (name: string, key: string, textOf: (now: Date) => string): Action => ({
  name,
  keys: [key],
  edits: true,
  run() {
    // An open edit receives the text as part of what is being typed. Otherwise an edit is started
    // first, and if that fails, nothing is inserted.
    if (formulaBarStore.isEditing || formulaBarStore.setEditMode("textComponent", { isProxy: true })) {
      formulaBarStore.insertText(textOf(new Date()));
    }
  },
});

/** Filling many cells at once, and inserting the current date and time. */
export const fillingFeature: Feature = {
  actions: [
    ...fillings,
    {
      name: "FillSelection",
      keys: ["Mod+Enter"],
      edits: true,
      isEnabled: () => formulaBarStore.isEditing,
      run: fillWithEditedText,
    },
    stamp("InsertDate", "Mod+Semicolon", (now) => now.toLocaleDateString(numericDateLocale())),
    stamp("InsertTime", "Mod+Shift+Semicolon", (now) =>
      now.toLocaleTimeString(numericDateLocale(), { hour: "2-digit", minute: "2-digit" }),
    ),
  ],
  menus: { edit: [{ order: 35, entries: fillings }] },
};
