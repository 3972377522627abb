/*
 * Registers the sheet actions, their menu entries and the two stores with the editor, and defines
 * the actions that step to the next or previous sheet. Stepping asks `sheetsStore` for the
 * neighbour, so hidden sheets and chart sheets are skipped.
 */
import type { Action, Feature, Submenu } from "@zorvy/editor-shared";
import { t } from "./messages.ts";
import { sheetsStore } from "./SheetsStore.ts";
import {
  addNewSheet,
  colorSheet,
  duplicateSheet,
  goToSheet,
  hideSheet,
  openSheetMenu,
  removeSheet,
  renameSheetInTab,
  sheetEntries,
  sheetTabsState,
  showSheet,
} from "./sheetActions.ts";

const nextSheet: Action = {
  name: "nextSheet",
  label: t("next_sheet"),
  keys: ["Mod+PageDown"],
  repeats: true,
  // There is no neighbour after the last visible sheet, so stepping doesn't wrap around. `run`
  // relies on this check when it asserts that an index exists.
  isEnabled: () => sheetsStore.adjacentSheet(1) !== undefined,
  run: () => sheetsStore.setActiveSheetByIndex(sheetsStore.adjacentSheet(1)!),
};

const previousSheet: Action = {
  name: "previousSheet",
  label: t("previous_sheet"),
  keys: ["Mod+PageUp"],
  repeats: true,
  isEnabled: () => sheetsStore.adjacentSheet(-1) !== undefined,
  run: () => sheetsStore.setActiveSheetByIndex(sheetsStore.adjacentSheet(-1)!),
};

/**
 * `sheetEntries` is passed uncalled, since the entries depend on the current sheets and the active
 * one.
 */
const list: Submenu = { name: "allSheets", label: t("all_sheets"), entries: sheetEntries };

/** The sheets of a workbook, and switching between them. */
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
    openSheetMenu,
    goToSheet,
  ],
  menus: {
    view: [{ order: 20, entries: [nextSheet, previousSheet, list, openSheetMenu] }],
    insert: [{ order: 30, entries: [addNewSheet] }],
  },
  services: [sheetsStore, sheetTabsState],
};
