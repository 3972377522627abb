/*
 * Sorts rows by the column of the active cell, in either direction. An action finds the area to
 * sort from the selection and hands it to `sortWithConfirmation`, which sorts at once or asks
 * first if merged ranges would be split. The edit itself goes through `changeCells`.
 */
import { type Action, actionTable } from "@zorvy/editor-shared";
import { rangeOf } from "@zorvy/ranges";
import {
  findSortArea,
  type InstructionContext,
  mergesSplitBySorting,
  type Sorting,
  sortRows,
} from "@zorvy/sheet-operations";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { confirmAction } from "../dialogs/confirmAction.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { canChangeCells, changeCells } from "../editing/changeCells.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { t } from "./messages.ts";

/** Sorts rows. Asks for confirmation first if that splits merged ranges. */
export function sortWithConfirmation(sorting: Sorting): void {
  // The same edit serves the check before the dialog and the sorting itself, so both concern the
  // same operation.
  const edit = (context: InstructionContext) => sortRows(context, sorting);
  const run = () => void changeCells("sort", [sorting.area], edit);
  const [sheet] = sorting.area;
  const isWhole = !mergesSplitBySorting(commandManager.model.worksheet[sheet]!, rangeOf(sorting.area)).length;
  // If the cells can't be changed, the user isn't asked to confirm a sort that couldn't follow.
  if (isWhole) run();
  else if (canChangeCells([sorting.area], edit))
    void confirmAction({
      title: t("title"),
      submitText: t("confirm"),
      cancelText: t("cancel"),
      testId: "sort-cells-unmerge-modal",
      children: t("message"),
      onSubmit() {
        actionTable.count("ConfirmUnmergeSort", "Popup");
        run();
      },
      onCancel: () => actionTable.count("CancelUnmergeSort", "Popup"),
    });
}

const sorting = (look: Pick<Action, "name" | "label" | "icon" | "keys">, descending: boolean): Action => ({
  ...look,
  edits: true,
  // Sorting needs more than one selected cell, and is off while a formula is edited or the sheet
  // is protected.
  isEnabled: () => !formulaBarStore.isEditing && !selectionStore.isOneCellSelected && !sheetsStore.isProtected,
  run() {
    const [sheet, [row, column]] = [sheetsStore.activeSheetIndex, selectionStore.current.activeCell];
    const found = findSortArea(commandManager.model, [sheet, ...selectionStore.selection], [sheet, row, column]);
    // Without an area to sort, nothing happens. With C as the active cell's column, the whole area
    // is ordered by C.
    if (found) sortWithConfirmation({ ...found, column, order: { descending } });
  },
});

/** The actions that sort by the column of the active cell, also below a merged title. */
export const sortActions: readonly Action[] = [
  sorting({ name: "SortAsc", label: t("sort_asc"), icon: "sortAscending", keys: ["Mod+Alt+Comma"] }, false),
  sorting({ name: "SortDesc", label: t("sort_desc"), icon: "sortDescending", keys: ["Mod+Alt+Period"] }, true),
];
