import type { Action, Feature, Submenu } from "@zorvy/editor-shared";
import { limitRangeToGrid } from "@zorvy/ranges";
import { freezePanes, hiddenRuns, setRowsColumnsVisibility } from "@zorvy/sheet-operations";
import { commandManager } from "../editing/CommandManager.ts";
import { selectionStore } from "../grid/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { t } from "./messages.ts";

const freeze = (
  name: string,
  label: string,
  countsOf: () => readonly [rows: number, columns: number],
  isEnabled?: () => boolean,
): Action => ({
  name,
  label,
  edits: true,
  isEnabled,
  run() {
    const [numFrozenRows, numFrozenColumns] = countsOf();
    const sheet = sheetsStore.activeSheetIndex;
    commandManager.change({ actionName: name }, (context) =>
      freezePanes(context, sheet, { numFrozenRows, numFrozenColumns }),
    );
  },
});

const activeCell = () => selectionStore.current.activeCell;
const isFrozen = () => !!sheetsStore.worksheet?.sheetViews.sheetView[0]?.pane;

const freezing: readonly Action[] = [
  freeze("FreezeUpRowColumn", t("freeze_cell"), activeCell, () => activeCell().some((line) => line > 0)),
  freeze("FreezeFirstRow", t("freeze_row"), () => [1, 0]),
  freeze("FreezeFirstColumn", t("freeze_column"), () => [0, 1]),
  freeze("UnfreezeAll", t("unfreeze"), () => [0, 0], isFrozen),
];

const panes: Submenu = { name: "freeze", label: t("freeze"), edits: true, entries: freezing };

type Lines = "rows" | "columns";

/** The first and the last selected row or column. */
function span(lines: Lines): readonly [number, number] {
  const [top, left, bottom, right] = limitRangeToGrid(selectionStore.selection);
  return lines === "rows" ? [top, bottom] : [left, right];
}

const visibility = (name: string, label: string, keys: string, lines: Lines, hide: boolean): Action => ({
  name,
  label,
  keys: [keys],
  edits: true,
  isEnabled: () => hide || (!!sheetsStore.worksheet && hiddenRuns(sheetsStore.worksheet, lines).length > 0),
  run: () =>
    void commandManager.change({ actionName: name }, (context) =>
      setRowsColumnsVisibility(context, sheetsStore.activeSheetIndex, lines, span(lines), hide),
    ),
});

const hiding: readonly Action[] = [
  visibility("HideRows", t("hide_rows"), "Mod+Digit9", "rows", true),
  visibility("HideColumns", t("hide_columns"), "Mod+Digit0", "columns", true),
  visibility("ShowRows", t("show_rows"), "Mod+Shift+Digit9", "rows", false),
  visibility("ShowColumns", t("show_columns"), "Mod+Shift+Digit0", "columns", false),
];

/** Which rows and columns are seen, and which of them stay in sight. */
export const viewFeature: Feature = {
  actions: [...freezing, ...hiding],
  menus: { view: [{ order: 30, entries: [panes, "-", ...hiding] }] },
  contextMenu: [{ order: 60, entries: hiding }],
};
