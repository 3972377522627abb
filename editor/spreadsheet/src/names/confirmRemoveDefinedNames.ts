import { type InstructionContext, removeDefinedName } from "@zorvy/sheet-operations";
import { confirmAction } from "../dialogs/confirmAction.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { listUserNames } from "./listUserNames.ts";
import { t } from "./messages.ts";

/**
 * Asks for confirmation, deletes all names that the user has defined, and calls `onConfirmed`. For operations that
 * aren't possible in a workbook with names. Workbooks that import ranges by these names are notified.
 */
export function confirmRemoveDefinedNames(onConfirmed: () => void): Promise<void> {
  return confirmAction({
    title: t("delete_all_title"),
    submitText: t("delete_all"),
    cancelText: t("keep"),
    testId: "remove-names-modal",
    children: t("delete_all_question"),
    onSubmit() {
      const names = listUserNames(commandManager.model.workbook.definedNames.definedName);
      const removeAll = (context: InstructionContext) => {
        for (const { node } of names)
          removeDefinedName(context, { name: node.name ?? "", sheetIndex: node.localSheetId });
      };
      if (names.length) commandManager.change({ actionName: "DeleteNames" }, removeAll);
      onConfirmed();
    },
  });
}
