/*
 * Defines the commands that clear, insert and delete cells, rows and columns, and places them in
 * the menus, the context menu and behind shortcuts. Small factories build the actions, and each
 * action reads the stores when it is asked or run, so the same object serves every place. Submenus
 * whose shortcuts depend on the selection are functions that are evaluated anew. The changes
 * themselves are made by changeCells and the functions of shiftLines.ts.
 */
import {
  type Action,
  contextMenuStore,
  documentFocus,
  type Entry,
  type Feature,
  type Submenu,
} from "@zorvy/editor-shared";
import { ShiftAxis } from "@zorvy/ranges";
import {
  clearAll,
  clearComments,
  clearContents,
  clearFormats,
  clearLinks,
  clearValidations,
} from "@zorvy/sheet-operations";
import { aiSelectionStore } from "../aiCells/AiSelectionStore.ts";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { changeCells } from "../editing/changeCells.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { countSelectedLines, type RowsOrColumns } from "../selection/selectedLines.ts";
import { selectedPaths } from "../selection/selectedPaths.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { columnSizes, rowSizes } from "./lineSizes.ts";
import { t } from "./messages.ts";
import { canInsertAfter, canShiftLines, deleteLines, insertLines, shiftCellsAtSelection } from "./shiftLines.ts";

type MessageKey = Parameters<typeof t>[0];

/**
 * The common condition of the commands here: while a formula is being edited or the selection is
 * locked, they are disabled.
 */
const canChange = () => !formulaBarStore.isEditing && !selectionStore.isLocked;

/**
 * Rows or columns that were just hidden remain selected, so the Delete key would clear cells that
 * the user no longer sees.
 */
const canClear = () => canChange() && !selectionStore.wasJustHidden;

const clearing = (
  name: string,
  label: string,
  clear: typeof clearAll | typeof clearFormats,
  keys: readonly string[] = [],
): Action => ({
  name,
  label,
  keys,
  edits: true,
  isEnabled: canClear,
  // The selected paths are read at the time of the run, not when the action is created.
  run: () => void changeCells(name, selectedPaths(), clear),
});

const clearings = [
  {
    ...clearing("DeleteContent", t("clear_contents"), clearContents, ["Delete", "Backspace"]),
    // A response that is still loading would fill the cell again.
    isEnabled: () => canClear() && !aiSelectionStore.isLoading,
  },
  clearing("ClearCellsFormat", t("clear_formats"), clearFormats, ["Mod+Backslash"]),
  clearing("ClearCellsComments", t("clear_comments"), clearComments),
  clearing("ClearLinksHyperlink", t("clear_links"), clearLinks),
  {
    ...clearing("ClearCellsDataValidation", t("clear_validations"), clearValidations),
    badge: "CLEAR_DATA_VALIDATION_NEW_TAG",
  },
  clearing("ClearCellsAll", t("clear_all"), clearAll),
];
const clear: Submenu = { name: "clear", label: t("clear"), icon: "clearFormatting", edits: true, entries: clearings };

/** Returns an action on as many rows or columns as are selected. The label contains their number. */
const onLines = (
  lines: RowsOrColumns,
  look: Pick<Action, "name" | "icon">,
  label: MessageKey,
  run: (lines: RowsOrColumns) => void,
  canRun = canShiftLines,
): Action => ({
  ...look,
  // When the lines can't be shifted, for example because all of them are selected, the label falls
  // back to a count of 1.
  label: () => t(label, { count: canShiftLines(lines) ? countSelectedLines(lines) : 1 }),
  edits: true,
  isEnabled: () => canChange() && canRun(lines),
  run: () => run(lines),
});

const before = (lines: RowsOrColumns) => insertLines(lines, false);
const after = (lines: RowsOrColumns) => insertLines(lines, true);

const rowsAbove = onLines("rows", { name: "AddRowsUp", icon: "insertRowAbove" }, "rows_above", before);
/**
 * Inserting after the selection needs another check than inserting before it: with row 1048576
 * selected, there is room above but none below.
 */
const rowsBelow = onLines("rows", { name: "AddRowsDown", icon: "insertRowBelow" }, "rows_below", after, canInsertAfter);
const columnsLeft = onLines("columns", { name: "AddColumnsLeft", icon: "insertColumnLeft" }, "columns_left", before);
const columnsRight = onLines(
  "columns",
  { name: "AddColumnsRight", icon: "insertColumnRight" },
  "columns_right",
  after,
  canInsertAfter,
);
const deleteRows = onLines("rows", { name: "DeleteRow", icon: "delete" }, "delete_rows", deleteLines);
const deleteColumns = onLines("columns", { name: "DeleteColumn", icon: "delete" }, "delete_columns", deleteLines);

const shifting = (name: string, label: MessageKey, operation: "insert" | "delete", axis: ShiftAxis): Action => ({
  name,
  label: t(label),
  edits: true,
  // Inserting cells needs both rows and columns that can be shifted. Deleting is also possible
  // with everything selected, where both of those checks fail, but not on a protected sheet, even
  // if the selected cells are unlocked.
  isEnabled: () =>
    canChange() &&
    (operation === "insert" || !sheetsStore.isProtected) &&
    ((canShiftLines("rows") && canShiftLines("columns")) ||
      (operation === "delete" && selectionStore.selectionType === "all")),
  run: () => shiftCellsAtSelection(operation, axis),
});

/**
 * Y moves cells down or up, and X moves them right or left. The operation decides which of the two
 * directions it is.
 */
const cellInsertions = [
  shifting("InsertCellsDown", "insert_cells_down", "insert", ShiftAxis.Y),
  shifting("InsertCellsRight", "insert_cells_right", "insert", ShiftAxis.X),
];
const cellDeletions = [
  shifting("DeleteCellsUp", "delete_cells_up", "delete", ShiftAxis.Y),
  shifting("DeleteCellsLeft", "delete_cells_left", "delete", ShiftAxis.X),
];

/**
 * Plus shares a key with the equals sign on many keyboards, so it is accepted with and without
 * Shift, and from the number pad.
 */
const INSERT_KEYS = ["Mod+Shift+Equal", "Mod+Equal", "Mod+NumpadAdd"];
const DELETE_KEYS = ["Mod+Minus", "Mod+NumpadSubtract"];

/**
 * Adds the shortcut to an action on rows or columns while whole rows or columns are selected, because it runs the
 * action only then.
 */
const withKeys = (keys: readonly string[], type: "row" | "column", action: Action): Action =>
  selectionStore.selectionType === type ? { ...action, keys } : action;

/**
 * The order matters: contextEntries takes the first four entries by position.
 */
const insertions = (): readonly Entry[] => [
  withKeys(INSERT_KEYS, "row", rowsAbove),
  rowsBelow,
  withKeys(INSERT_KEYS, "column", columnsLeft),
  columnsRight,
  "-",
  ...cellInsertions,
];
/**
 * Here, too, contextEntries relies on the order and takes the first two entries.
 */
const deletions = (): readonly Entry[] => [
  withKeys(DELETE_KEYS, "row", deleteRows),
  withKeys(DELETE_KEYS, "column", deleteColumns),
  "-",
  ...cellDeletions,
];

const insertion: Submenu = { name: "insertCells", label: t("insert"), icon: "add", edits: true, entries: insertions };
const deletion: Submenu = {
  name: "deleteCells",
  label: t("delete"),
  icon: "delete",
  edits: true,
  entries: deletions,
};

/** Returns an action for a shortcut: on the selected rows or columns, or for single cells a menu of choices. */
const byKey = (name: string, keys: readonly string[], ofRows: Action, ofColumns: Action, ofCells: Submenu): Action => {
  // Undefined for single cells and when everything is selected, as only whole rows and whole
  // columns have an entry.
  const meant = () => ({ row: ofRows, column: ofColumns })[selectionStore.selectionType as string];
  return {
    name,
    keys,
    edits: true,
    // For whole rows or columns, the action's own condition decides. Without such an action, the
    // shortcut is enabled for single cells, where it opens the menu, but not when everything is
    // selected.
    isEnabled: () => canChange() && (meant()?.isEnabled?.() ?? selectionStore.selectionType !== "all"),
    run(_, place) {
      const action = meant();
      if (action) action.run(undefined, place);
      else void contextMenuStore.open(documentFocus.anchor, [{ order: 0, entries: ofCells.entries }]);
    },
  };
};

/** For whole rows or columns, the context menu has only the commands for them. */
function contextEntries(): readonly Entry[] {
  // These come from the functions rather than the constants above, so that they carry the
  // shortcuts for the current selection.
  const [above, below, left, right] = insertions();
  const [deleteRows, deleteColumns] = deletions();
  switch (selectionStore.selectionType) {
    case "row":
      return [above, below, deleteRows, clear, "-", ...rowSizes];
    case "column":
      return [left, right, deleteColumns, clear, "-", ...columnSizes];
    // Single cells get the submenus with all choices, and so does a selection of the whole sheet.
    default:
      return [insertion, deletion, clear];
  }
}

/** Clearing, inserting and deleting cells, and the sizes of rows and columns. */
export const cellsFeature: Feature = {
  actions: [
    ...clearings,
    rowsAbove,
    rowsBelow,
    columnsLeft,
    columnsRight,
    deleteRows,
    deleteColumns,
    ...cellInsertions,
    ...cellDeletions,
    ...rowSizes,
    ...columnSizes,
    byKey("AddRowOrColumn", INSERT_KEYS, rowsAbove, columnsLeft, insertion),
    byKey("DeleteSelectedRowOrColumn", DELETE_KEYS, deleteRows, deleteColumns, deletion),
  ],
  menus: {
    edit: [{ order: 40, entries: [clear, deletion] }],
    insert: [{ order: 10, entries: insertions }],
    format: [{ order: 40, entries: [...rowSizes, ...columnSizes] }],
  },
  contextMenu: [{ order: 40, entries: contextEntries }],
};
