import type { Action, Feature } from "@zorvy/editor-shared";
import { t } from "./messages.ts";
import { sheetsStore } from "./SheetsStore.ts";
import {
  addNewSheet,
  colorSheet,
  duplicateSheet,
  hideSheet,
  removeSheet,
  renameSheetInTab,
  showSheet,
} from "./sheetActions.ts";

const nextSheet: Action = {
  name: "nextSheet",
  label: t("next_sheet"),
  keys: ["Mod+PageDown"],
  repeats: true,
  isEnabled: () => sheetsStore.neighbour(1) !== undefined,
  run: () => sheetsStore.setActiveSheetByIndex(sheetsStore.neighbour(1)!),
};

const previousSheet: Action = {
  name: "previousSheet",
  label: t("previous_sheet"),
  keys: ["Mod+PageUp"],
  repeats: true,
  isEnabled: () => sheetsStore.neighbour(-1) !== undefined,
  run: () => sheetsStore.setActiveSheetByIndex(sheetsStore.neighbour(-1)!),
};

/** The sheets of a workbook, and the way from one to the other. */
export const sheetsFeature: Feature = {
  actions: [
    nextSheet,
    previousSheet,
    addNewSheet,
    duplicateSheet,
    renameSheetInTab,
    removeSheet,
    hideSheet,
    showSheet,
    colorSheet,
  ],
  menus: {
    view: [{ order: 20, entries: [nextSheet, previousSheet] }],
    insert: [{ order: 30, entries: [addNewSheet] }],
  },
  services: [sheetsStore],
};
