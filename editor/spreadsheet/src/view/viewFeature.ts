/*
 * Builds the actions that freeze, hide and show rows and columns, and places them in the view menu
 * and the context menu. A freezing action is described by a function from the present frozen
 * counts to the next ones; its availability, preview and execution are derived from that function.
 * Hiding and showing are delegated to `setLinesVisibility`, which works on the selection here.
 * Labels and conditions that depend on the selection or the stores are functions, so they are read
 * when needed and not when the module loads.
 */
import type { Action, Feature, Submenu } from "@zorvy/editor-shared";
import { columnName, MAX_COLUMNS, MAX_ROWS } from "@zorvy/ranges";
import { freezePanes, showableSpans } from "@zorvy/sheet-operations";
import { canShiftLines } from "../cells/shiftLines.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { dragStore } from "../grid/DragStore.ts";
import { frozenPanesStore } from "../grid/FrozenPanesStore.ts";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { countSelectedLines, type RowsOrColumns, selectedLinesText } from "../selection/selectedLines.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { t } from "./messages.ts";
import { setLinesVisibility } from "./setLinesVisibility.ts";

type Counts = readonly [rows: number, columns: number];

const freeze = (
  name: string,
  label: Action["label"],
  countsOf: (present: Counts) => Counts,
  isEnabled = () => true,
): Action => {
  // Evaluated anew on each call, because the frozen counts and the active cell can change between
  // showing the menu, previewing and running.
  const nextCounts = () => countsOf([frozenPanesStore.numFrozenRows, frozenPanesStore.numFrozenColumns]);
  return {
    name,
    label,
    edits: true,
    // The action's own condition comes first, so the room check is skipped when it already fails.
    isEnabled: () => isEnabled() && leavesRoom(nextCounts()),
    preview() {
      const { rs, cs } = gridDataStore;
      const [rows, columns] = nextCounts();
      // A count of 0 has no edge to show. Otherwise the count is the index of the offset: with two
      // frozen rows, the line is at `rs.at(2)`.
      const edgesOf = (type: "row" | "column", count: number, offsets: typeof rs) =>
        count ? [{ type, place: offsets.at(count), role: "accent" as const }] : [];
      dragStore.updateDrag({ frozen: [...edgesOf("row", rows, rs), ...edgesOf("column", columns, cs)] });
      // The caller must call the returned function to end the preview, or the edges stay in the
      // drag state.
      return () => dragStore.resetDrag();
    },
    run() {
      const [numFrozenRows, numFrozenColumns] = nextCounts();
      const sheet = sheetsStore.activeSheetIndex;
      commandManager.change({ actionName: name }, (context) =>
        freezePanes(context, sheet, { numFrozenRows, numFrozenColumns }),
      );
    },
  };
};

/**
 * Whether space for scrolling remains with this many frozen rows and columns. Numbers that don't change are always
 * allowed.
 */
function leavesRoom([rows, columns]: Counts): boolean {
  const { numFrozenRows, numFrozenColumns } = frozenPanesStore;
  // A count that stays the same is passed as 0, so it can't forbid the change. With two rows
  // frozen, "FreezeFirstColumn" leads to [2, 1], and the question is `canFreeze(0, 1)`.
  return scrollStore.canFreeze(rows === numFrozenRows ? 0 : rows, columns === numFrozenColumns ? 0 : columns);
}

/**
 * Returns the numbers of rows and columns up to and including the active cell. At least one row and column stay
 * unfrozen.
 */
function countsToCell(): Counts {
  const [row, column] = selectionStore.current.activeCell;
  // Indexes start from 0, so 1 is added to get a count: C5 is [4, 2] and gives [5, 3]. In the last
  // row, the limit keeps the count one below `MAX_ROWS`.
  return [Math.min(row + 1, MAX_ROWS - 1), Math.min(column + 1, MAX_COLUMNS - 1)];
}

/**
 * The commands for one direction pass on the present count of the other, so freezing the first row
 * keeps the frozen columns.
 */
const freezing: readonly Action[] = [
  freeze("FreezeFirstRow", t("freeze_row"), ([, columns]) => [1, columns]),
  freeze(
    "FreezeUpRow",
    () => t("freeze_to_row", { row: countsToCell()[0] }),
    ([, columns]) => [countsToCell()[0], columns],
  ),
  freeze("FreezeFirstColumn", t("freeze_column"), ([rows]) => [rows, 1]),
  freeze(
    "FreezeUpColumn",
    () => {
      const [, count] = countsToCell();
      // The count is turned back into an index for the name: three columns give index 2.
      return t("freeze_to_column", { count, column: columnName(count - 1) });
    },
    ([rows]) => [rows, countsToCell()[1]],
  ),
  freeze("FreezeUpRowColumn", t("freeze_cell"), () => {
    // The active cell itself stays unfrozen, unlike with `countsToCell`: C5 freezes four rows and
    // two columns. A5 gives [4, 0], which also unfreezes the columns.
    const [row, column] = selectionStore.current.activeCell;
    // If the first cell is active, there is nothing above or to its left, so its own row and column are frozen.
    return row || column ? [row, column] : [1, 1];
  }),
  freeze(
    "UnfreezeAll",
    t("unfreeze"),
    () => [0, 0],
    () => frozenPanesStore.numFrozenRows + frozenPanesStore.numFrozenColumns > 0,
  ),
];

const panes: Submenu = { name: "freeze", label: t("freeze"), edits: true, entries: freezing };

const hiding = (name: string, lines: RowsOrColumns, keys: string): Action => ({
  name,
  // The count chooses between singular and plural, and the text names the selected lines.
  label: () => t(`hide_${lines}`, { count: countSelectedLines(lines), lines: selectedLinesText(lines) }),
  icon: "hide",
  keys: [keys],
  edits: true,
  isEnabled: () => canShiftLines(lines),
  run: () => setLinesVisibility(lines, true),
});

const showing = (name: string, lines: RowsOrColumns, keys: string): Action => ({
  name,
  label: t(`show_${lines}`),
  icon: "view",
  keys: [keys],
  edits: true,
  // Without a worksheet there is nothing to examine, so the command is disabled.
  isEnabled: () => !!sheetsStore.worksheet && showableSpans(sheetsStore.worksheet, lines).length > 0,
  run: () => setLinesVisibility(lines, false),
});

const hideRows = hiding("HideRows", "rows", "Mod+Digit9");
const hideColumns = hiding("HideColumns", "columns", "Mod+Digit0");
export const showRows = showing("ShowRows", "rows", "Mod+Shift+Digit9");
export const showColumns = showing("ShowColumns", "columns", "Mod+Shift+Digit0");

/** Returns the commands that hide whole selected rows or columns, and those that show hidden ones. */
function contextEntries(): readonly Action[] {
  const { selectionType } = selectionStore;
  const hide = selectionType === "row" ? [hideRows] : selectionType === "column" ? [hideColumns] : [];
  // Showing commands are listed if they are enabled at this moment. `showing` defines `isEnabled`,
  // so the assertion holds.
  return [...hide, ...[showRows, showColumns].filter((action) => action.isEnabled!())];
}

/** Hiding and freezing rows and columns. */
export const viewFeature: Feature = {
  actions: [...freezing, hideRows, hideColumns, showRows, showColumns],
  menus: { view: [{ order: 30, entries: [panes, "-", hideRows, hideColumns, showRows, showColumns] }] },
  contextMenu: [{ order: 50, entries: contextEntries }],
};
