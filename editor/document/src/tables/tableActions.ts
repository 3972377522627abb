/*
 * Defines what the table commands do and when they can run, as action objects that menus, toolbars
 * and keys share. Most of them get `isEnabled` from `tableActionProps`, while merging and
 * unmerging ask the store their own questions. A running action either reads the selection or the
 * pen from `tableSettingsStore` at that moment, or leaves finding the cells to the function it
 * calls. `setPen` is the one action here that writes to the store.
 */
import { toastStore } from "@zorvy/design-system/core";
import type { Action } from "@zorvy/editor-shared";
import type { Side } from "../editing/PlainCommands.ts";
import { tabLeavesCell } from "../paragraphs/handleTabKey.ts";
import { type BorderPen, type BorderSet, drawBorders, removeBorders, restyleBorders } from "./formatting/borders.ts";
import { alignCells, fillCells, type VerticalAlignment } from "./formatting/formatCells.ts";
import { t } from "./messages.ts";
import { stepToCell } from "./stepToCell.ts";
import { insertTableColumns, removeSelectedTableColumns } from "./structure/columns.ts";
import { deleteTable } from "./structure/deleteTable.ts";
import { insertTable } from "./structure/insertTable.ts";
import { mergeCells, unmergeCells } from "./structure/mergeCells.ts";
import { insertTableRowsAction, removeSelectedTableRows } from "./structure/rows.ts";
import { tableSettingsStore } from "./TableSettingsStore.ts";

/** Common properties of actions that change the table around the selection. */
export const tableActionProps = { edits: true, isEnabled: () => tableSettingsStore.isTableSelectionMode };

/**
 * Leaves out `tableActionProps`, because a table can be inserted where no other table is selected.
 */
export const newTable: Action<{ rows: number; columns: number }> = {
  name: "insertTable",
  label: t("insert_table"),
  edits: true,
  run: ({ rows, columns }) => insertTable(rows, columns),
};

/** Notifies the user if no columns could be inserted. */
export function notifyIfNoneInserted(count: number | undefined): void {
  // The strict comparison lets `undefined` pass in silence, so an insertion without a result shows
  // no warning, but one with a size of 0 does.
  if (count === 0) toastStore.create({ id: "through-merge", feedback: "warning", title: t("through_merge") });
}

/**
 * The side is fixed while the list below is built, and the inner function runs on each use of the
 * action.
 */
const insertRows = (side: Side) => () => void insertTableRowsAction(side);
/**
 * Reads `rect` when the action runs, because the selection changes after the list is built. The
 * `!` relies on a selection in a table, which `isEnabled` has to ensure before the call.
 */
const insertColumns = (side: Side) => () =>
  notifyIfNoneInserted(insertTableColumns(side, tableSettingsStore.rect!)?.size);

export const insertActions: readonly Action[] = [
  {
    ...tableActionProps,
    name: "insertRowAbove",
    label: t("row_above"),
    icon: "insertRowAbove",
    run: insertRows("prev"),
  },
  {
    ...tableActionProps,
    name: "insertRowBelow",
    label: t("row_below"),
    icon: "insertRowBelow",
    run: insertRows("next"),
  },
  {
    ...tableActionProps,
    name: "insertColumnLeft",
    label: t("column_left"),
    icon: "insertColumnLeft",
    run: insertColumns("prev"),
  },
  {
    ...tableActionProps,
    name: "insertColumnRight",
    label: t("column_right"),
    icon: "insertColumnRight",
    run: insertColumns("next"),
  },
];

export const deleteActions: readonly Action[] = [
  {
    ...tableActionProps,
    name: "deleteRows",
    label: t("delete_rows"),
    icon: "row",
    run: () => removeSelectedTableRows(),
  },
  {
    ...tableActionProps,
    name: "deleteColumns",
    label: t("delete_columns"),
    icon: "column",
    run: () => removeSelectedTableColumns(),
  },
  {
    ...tableActionProps,
    name: "deleteTable",
    label: t("delete_table"),
    icon: "removeTable",
    // Takes the table from the selected `rect`, so this too must run only while the action is
    // enabled.
    run: () => deleteTable(tableSettingsStore.rect!.table),
  },
];

export const mergeAction: Action = {
  name: "mergeCells",
  label: t("merge"),
  icon: "mergeCells",
  edits: true,
  // Stands in place of the shared condition, so `edits` has to be set by hand above.
  isEnabled: () => tableSettingsStore.canMerge,
  run: () => mergeCells(),
};

export const unmergeAction: Action = {
  name: "unmergeCells",
  label: t("unmerge"),
  icon: "splitCells",
  edits: true,
  isEnabled: () => tableSettingsStore.hasMerged,
  run: () => unmergeCells(),
};

export const setBorders: Action<BorderSet> = {
  ...tableActionProps,
  name: "cellBorders",
  label: t("borders"),
  // The argument says which borders to draw, and the pen in the store says how they look.
  run: (set) => drawBorders(set, tableSettingsStore.pen),
};

export const noBorders: Action = {
  ...tableActionProps,
  name: "removeCellBorders",
  label: t("no_borders"),
  icon: "bordersNone",
  run: () => removeBorders(),
};

/** Changes the existing borders of the selected cells, and the style for new ones. */
export const setPen: Action<Partial<BorderPen>> = {
  ...tableActionProps,
  name: "borderPen",
  label: t("borders"),
  run(change) {
    // Merges the change into a new object, so properties that it doesn't name stay as chosen. With
    // a pen of `{ sz: 1, val: "single" }`, a change of `{ val: "dashed" }` gives `{ sz: 1, val:
    // "dashed" }`.
    tableSettingsStore.chosenPen = { ...tableSettingsStore.chosenPen, ...change };
    // Passes the change alone, not the merged pen, so that choosing a width doesn't also hand over
    // a style or color.
    restyleBorders(change);
  },
};

/** The argument is "#RRGGBB", or `undefined` for no background. */
export const setFill: Action<string | undefined> = {
  ...tableActionProps,
  name: "cellFill",
  label: t("fill"),
  run: (color) => fillCells(color),
};

export const setAlignment: Action<VerticalAlignment> = {
  ...tableActionProps,
  name: "cellAlignment",
  label: t("alignment"),
  run: (alignment) => alignCells(alignment),
};

/** These also work in read-only documents. */
export const cellKeys: readonly Action[] = [
  { name: "nextCell", keys: ["Tab"], repeats: true, isEnabled: tabLeavesCell, run: () => stepToCell("next") },
  { name: "previousCell", keys: ["Shift+Tab"], repeats: true, isEnabled: tabLeavesCell, run: () => stepToCell("prev") },
];
