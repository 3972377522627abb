/*
 * Merges and unmerges the selected ranges. The merging actions call merge, which first tries the
 * edit with canChangeCells and then either applies it at once or asks first, depending on whether
 * the trial reported a kept cell. Which actions are enabled follows from the selection store and
 * the merge index of the current sheet. toggleMerge has no edit of its own but picks between
 * unmerging and the first merging action.
 */
import { type Action, actionTable, type Submenu } from "@zorvy/editor-shared";
import { type CellPath, cellText, limitRangeToGrid } from "@zorvy/ranges";
import { type InstructionContext, mergeIndexOf, mergeSelections, unmergeCells } from "@zorvy/sheet-operations";
import { confirmAction } from "../dialogs/confirmAction.ts";
import { canChangeCells, changeCells } from "../editing/changeCells.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { selectedPaths } from "../selection/selectedPaths.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { t } from "./messages.ts";

type MergeOptions = Parameters<typeof mergeSelections>[3];

/** Whether the selection contains a merged range, or with `isAll` consists only of merged ranges. */
function hasMerge(isAll = false): boolean {
  const { worksheet } = sheetsStore;
  if (!worksheet) return false;
  const merges = mergeIndexOf(worksheet);
  if (!isAll) return selectionStore.selections.some((range) => merges.intersects(range));
  // The arrays are compared as text, since === would compare their identity. The merge at the top
  // left corner must cover exactly the selected range: [1, 1, 2, 3] matches only "1,1,2,3", and a
  // missing merge gives "undefined".
  return selectionStore.selections.every((range) => `${merges.at(range[0], range[1])?.range}` === `${range}`);
}

const canMerge = () => !selectionStore.isLocked && !selectionStore.isOneCellSelected && !hasMerge(true);

/** Merges the selected ranges. Asks for confirmation first if that deletes values. */
function merge(actionName: string, options: MergeOptions): unknown {
  // Sheet and selections are read once, so the trial and the edit after the dialog merge the same
  // ranges.
  const sheet = sheetsStore.activeSheetIndex;
  const { selections } = selectionStore;
  let kept: CellPath | undefined;
  const edit = (context: InstructionContext) => {
    const merged = mergeSelections(context, sheet, selections, options);
    if (merged.ok) [kept] = merged.payload;
    return merged;
  };
  const apply = () => void changeCells(actionName, selectedPaths(), edit);
  // This has to come before the test of kept, because only edit fills kept and it has not run
  // until now.
  if (!canChangeCells(selectedPaths(), edit)) return;
  if (!kept) return apply();
  // With several ranges, or with a merge across, more than one cell can be kept, so the message
  // names a cell only for one plain range.
  const isOne = !options?.across && selections.length === 1;
  return confirmAction({
    title: t("merge_title"),
    submitText: t("merge"),
    cancelText: t("cancel"),
    testId: "approve-merge-cell-modal",
    children: isOne ? t("merge_keeps_cell", { cell: cellText(kept[1], kept[2]) }) : t("merge_keeps_first"),
    onSubmit() {
      apply();
      actionTable.count("ConfirmMergeCell", "Popup");
    },
    onCancel: () => actionTable.count("CancelMergeCell", "Popup"),
  });
}

const merger = (name: string, label: string, options?: MergeOptions, isEnabled = canMerge): Action => ({
  name,
  label,
  edits: true,
  isEnabled,
  run: () => merge(name, options),
});

const unmerge: Action = {
  name: "UnmergeCells",
  label: t("unmerge"),
  icon: "splitCells",
  edits: true,
  isEnabled: () => !selectionStore.isLocked && hasMerge(),
  run: () => void changeCells("UnmergeCells", selectedPaths(), unmergeCells),
};

/**
 * A merge within each row joins nothing in a single column, so [2, 1, 5, 1] gives false and [2, 1,
 * 5, 3] gives true.
 */
const spansColumns = () =>
  selectionStore.selections.some((range) => {
    const [, left, , right] = limitRangeToGrid(range);
    return left !== right;
  });

/**
 * MergeAndCenterCells must stay first, since toggleMerge runs the first entry.
 */
const merging: readonly Action[] = [
  merger("MergeAndCenterCells", t("merge_and_center"), { alignCenter: true }),
  merger("MergeCells", t("merge")),
  merger("MergeRows", t("merge_rows"), { across: true }, () => canMerge() && spansColumns()),
  unmerge,
];

/** Merges the selected ranges, or unmerges them if there are merged ones. */
const toggleMerge: Action = {
  name: "ToggleMerge",
  label: t("merge"),
  icon: "mergeCells",
  edits: true,
  isActive: hasMerge,
  isEnabled: () => !selectionStore.isLocked && (hasMerge() || !selectionStore.isOneCellSelected),
  // Calling run directly skips the isEnabled of the chosen action, so toggleMerge checks the lock
  // and the one-cell selection itself.
  run: (_, place) => (hasMerge() ? unmerge : merging[0]!).run(undefined, place),
};

export const mergeMenu: Submenu = {
  name: "mergeCells",
  label: t("merge_menu"),
  icon: "mergeCells",
  edits: true,
  mainAction: toggleMerge,
  entries: merging,
};

export const mergeActions: readonly Action[] = [...merging, toggleMerge];
