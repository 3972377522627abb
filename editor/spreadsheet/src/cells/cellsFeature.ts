import type { Action, Feature, Submenu } from "@zorvy/editor-shared";
import { ShiftAxis } from "@zorvy/ranges";
import { clearAll, clearContents, clearFormats } from "@zorvy/sheet-operations";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { changeCells, selectedPaths } from "../editing/changeCells.ts";
import { selectionStore } from "../grid/SelectionStore.ts";
import { t } from "./messages.ts";
import { canShift, deleteLines, insertLines, shiftSelection } from "./shiftLines.ts";

const isOnSheet = () => !formulaBarStore.isEditing;

const clearing = (
  name: string,
  label: string,
  keys: readonly string[],
  clear: typeof clearAll | typeof clearFormats,
): Action => ({
  name,
  label,
  keys,
  edits: true,
  isEnabled: isOnSheet,
  run: () => void changeCells(name, selectedPaths(), clear),
});

const clearings = [
  clearing("DeleteContent", t("clear_contents"), ["Delete", "Backspace"], clearContents),
  clearing("ClearCellsFormat", t("clear_formats"), ["Mod+Backslash"], clearFormats),
  clearing("ClearCellsAll", t("clear_all"), [], clearAll),
];
const clear: Submenu = { name: "clear", label: t("clear"), icon: "clearFormatting", edits: true, entries: clearings };

const shifting = (action: Omit<Action, "edits">): Action => ({
  edits: true,
  ...action,
  isEnabled: () => isOnSheet() && (action.isEnabled?.() ?? true),
});
const rows = { isEnabled: () => canShift("rows") };
const columns = { isEnabled: () => canShift("columns") };

const insertion: Action[] = [
  shifting({
    name: "AddRowsUp",
    label: t("rows_above"),
    icon: "insertRowAbove",
    ...rows,
    run: () => insertLines("rows", false),
  }),
  shifting({
    name: "AddRowsDown",
    label: t("rows_below"),
    icon: "insertRowBelow",
    ...rows,
    run: () => insertLines("rows", true),
  }),
  shifting({
    name: "AddColumnsLeft",
    label: t("columns_left"),
    icon: "insertColumnLeft",
    ...columns,
    run: () => insertLines("columns", false),
  }),
  shifting({
    name: "AddColumnsRight",
    label: t("columns_right"),
    icon: "insertColumnRight",
    ...columns,
    run: () => insertLines("columns", true),
  }),
];
const deletion: Action[] = [
  shifting({ name: "DeleteRow", label: t("delete_rows"), icon: "delete", ...rows, run: () => deleteLines("rows") }),
  shifting({
    name: "DeleteColumn",
    label: t("delete_columns"),
    icon: "delete",
    ...columns,
    run: () => deleteLines("columns"),
  }),
];

const hasEdges = { isEnabled: () => canShift("rows") && canShift("columns") };
const cellShifts: Action[] = [
  shifting({
    name: "InsertCellsDown",
    label: t("insert_cells_down"),
    ...hasEdges,
    run: () => shiftSelection("insert", ShiftAxis.Y),
  }),
  shifting({
    name: "InsertCellsRight",
    label: t("insert_cells_right"),
    ...hasEdges,
    run: () => shiftSelection("insert", ShiftAxis.X),
  }),
  shifting({
    name: "DeleteCellsUp",
    label: t("delete_cells_up"),
    ...hasEdges,
    run: () => shiftSelection("delete", ShiftAxis.Y),
  }),
  shifting({
    name: "DeleteCellsLeft",
    label: t("delete_cells_left"),
    ...hasEdges,
    run: () => shiftSelection("delete", ShiftAxis.X),
  }),
];

/** Whole rows or columns, as those that are selected are meant. Of cells the key can't tell. */
const byKey = (name: string, keys: string, run: (axis: "rows" | "columns") => void): Action =>
  shifting({
    name,
    keys: [keys],
    isEnabled: () => selectionStore.selectionType === "row" || selectionStore.selectionType === "column",
    run: () => run(selectionStore.selectionType === "row" ? "rows" : "columns"),
  });

/** Emptying cells, and inserting and deleting them. */
export const cellsFeature: Feature = {
  actions: [
    ...clearings,
    ...insertion,
    ...deletion,
    ...cellShifts,
    byKey("AddRowOrColumn", "Mod+Alt+Equal", (axis) => insertLines(axis, false)),
    byKey("DeleteSelectedRowOrColumn", "Mod+Alt+Minus", deleteLines),
  ],
  menus: {
    edit: [{ order: 40, entries: [clear, "-", ...deletion] }],
    insert: [{ order: 10, entries: [...insertion, "-", ...cellShifts.slice(0, 2)] }],
  },
  contextMenu: [
    { order: 30, entries: [...insertion] },
    { order: 40, entries: [...deletion, ...cellShifts] },
    { order: 50, entries: [clear] },
  ],
};
