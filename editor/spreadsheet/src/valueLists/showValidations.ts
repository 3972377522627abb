/*
 * Defines the action that opens the validation panel and decides from the selection what it shows
 * first. The panel and its draft store are imported dynamically, and the draft is prepared before
 * the sidebar is shown.
 */
import {
  type Action,
  actionTable,
  lazyComponent,
  runBeforeInput,
  type SidebarData,
  sidebarStore,
} from "@zorvy/editor-shared";
import { validationIndexOf } from "@zorvy/sheet-operations";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { t } from "./messages.ts";

const panel: SidebarData = {
  id: "validation-panel",
  title: t("validations"),
  component: lazyComponent(() => import("./panel/ValidationPanel.tsx"), "ValidationPanel"),
  onClose: () => actionTable.count("DataValidationCloseRulesList", "Sidebar"),
};

/**
 * Opens the validation of the selected cells, or begins a new one. If they have several, shows all validations of the
 * sheet.
 */
export const showValidations: Action = {
  name: "ShowValidations",
  badge: "DROPDOWN_LISTS_NEW_TAG",
  label: t("validations"),
  icon: "bulletList",
  edits: true,
  isEnabled: () => sheetsStore.worksheet !== undefined,
  run(_, place) {
    return runBeforeInput(import("./panel/ValidationDraftStore.ts"), ({ validationDraftStore }) => {
      const index = validationIndexOf(sheetsStore.worksheet!);
      // A set, so that a validation found in several selected ranges counts once.
      const found = new Set(selectionStore.selections.flatMap((range) => index.search(range)));
      // A draft with the user's changes is shown again as it was, whatever is selected now.
      if (!validationDraftStore.isTouched) {
        validationDraftStore.cancel();
        // An empty set calls `begin()` for a new list. With two or more, the cancelled draft
        // leaves the cards visible.
        if (found.size < 2) validationDraftStore.begin(...found);
        const name = ["CreateRule", "OpenRule"][found.size] ?? "OpenRulesList";
        actionTable.count(`DataValidation${name}`, place === "Menu" || found.size ? place : "Sidebar");
      }
      return sidebarStore.show(panel);
    });
  },
};
