/*
 * Offers the commands that set or fit the height of rows and the width of columns, as two action
 * lists for the menus. Setting a size goes through a dialog, which calls back into
 * resizeSelectedLines, while fitting runs directly. Both use changeLines.
 */
import { type Action, lazyComponent, openDialog } from "@zorvy/editor-shared";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { changeLines } from "./changeLines.ts";
import { t } from "./messages.ts";
import { fitLines, type RowOrColumn, setLineSizes } from "./setLineSizes.ts";

/**
 * The dialog imports this module in turn; loading it on demand keeps that cycle out of startup.
 */
const dialog = lazyComponent(() => import("./LineSizeDialog.tsx"), "LineSizeDialog");

/**
 * Adding an "s" turns "row" into "rows", the form that changeLines expects.
 */
export function resizeSelectedLines(type: RowOrColumn, pixels: number): void {
  changeLines(type === "row" ? "ChangeSizeRow" : "ChangeSizeColumn", `${type}s`, (context, span) =>
    setLineSizes(context, type, span, pixels),
  );
}

function fitSelected(type: RowOrColumn): void {
  changeLines(type === "row" ? "FitSizeRow" : "FitSizeColumn", `${type}s`, (context, span) =>
    fitLines(context, type, span),
  );
}

const onSheet = (name: string, label: string, run: () => unknown): Action => ({
  name,
  label,
  edits: true,
  // Only an open formula edit disables these actions; a locked selection doesn't.
  isEnabled: () => !formulaBarStore.isEditing,
  run,
});

export const rowSizes: readonly Action[] = [
  onSheet("OpenRowSize", t("row_height"), () => openDialog(dialog, { type: "row" })),
  onSheet("FitSizeRow", t("fit_height"), () => fitSelected("row")),
];

export const columnSizes: readonly Action[] = [
  onSheet("OpenColumnSize", t("column_width"), () => openDialog(dialog, { type: "column" })),
  onSheet("FitSizeColumn", t("fit_width"), () => fitSelected("column")),
];
