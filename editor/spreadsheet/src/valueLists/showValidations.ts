import {
  type Action,
  actBeforeInput,
  actionTable,
  lazyComponent,
  type SidebarData,
  sidebarStore,
} from "@zorvy/editor-shared";
import { validationIndexOf } from "@zorvy/sheet-operations";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { t } from "./messages.ts";

const component = lazyComponent(() => import("./panel/ValidationPanel.tsx"), "ValidationPanel");
const panel: SidebarData = {
  id: "validation-panel",
  title: t("validations"),
  component,
  onClose: () => actionTable.count("DataValidationCloseRulesList", "Sidebar"),
};

/** Opens the list of the selected cells, or begins one for them. Where they have several, all of the sheet are shown. */
export const showValidations: Action = {
  name: "ShowValidations",
  badge: "DROPDOWN_LISTS_NEW_TAG",
  label: t("validations"),
  icon: "bulletList",
  edits: true,
  isEnabled: () => sheetsStore.worksheet !== undefined,
  run(_, place) {
    const loading = Promise.all([import("./panel/ValidationDraftStore.ts"), component.load()]);
    return actBeforeInput(loading, ([{ validationDraftStore }]) => {
      const index = validationIndexOf(sheetsStore.worksheet!);
      const found = new Set(selectionStore.selections.flatMap((range) => index.search(range)));
      if (!validationDraftStore.isTouched) {
        validationDraftStore.cancel();
        if (found.size < 2) validationDraftStore.begin(...found);
        const name = ["CreateRule", "OpenRule"][found.size] ?? "OpenRulesList";
        actionTable.count(`DataValidation${name}`, place === "Menu" || found.size ? place : "Sidebar");
      }
      sidebarStore.show(panel);
    });
  },
};
