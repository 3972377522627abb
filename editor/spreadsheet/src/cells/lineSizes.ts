import { type Action, lazyComponent, openDialog } from "@zorvy/editor-shared";
import { limitRangeToGrid, type RangePath, type Span } from "@zorvy/ranges";
import type { InstructionContext } from "@zorvy/sheet-operations";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { changeCells } from "../editing/changeCells.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { t } from "./messages.ts";
import { fitLines, type LineType, setLineSizes } from "./setLineSizes.ts";

const dialog = lazyComponent(() => import("./LineSizeDialog.tsx"), "LineSizeDialog");

/** Changes all rows or columns of which cells are selected, as one step of undo. */
function changeLines(
  name: string,
  type: LineType,
  change: (context: InstructionContext, type: LineType, span: Span) => void,
): void {
  const sheet = sheetsStore.activeSheetIndex;
  const spans = selectionStore.selections.map((range): Span => {
    const [top, left, bottom, right] = limitRangeToGrid(range);
    return type === "row" ? [top, bottom] : [left, right];
  });
  const paths = spans.map(
    ([first, last]): RangePath => (type === "row" ? [sheet, first, -1, last, -1] : [sheet, -1, first, -1, last]),
  );
  changeCells(name, paths, (context) => {
    for (const span of spans) change(context, type, span);
  });
}

export function resizeSelected(type: LineType, pixels: number): void {
  changeLines(type === "row" ? "ChangeSizeRow" : "ChangeSizeColumn", type, (context, _, span) =>
    setLineSizes(context, type, span, pixels),
  );
}

const onSheet = (name: string, label: string, run: () => unknown): Action => ({
  name,
  label,
  edits: true,
  isEnabled: () => !formulaBarStore.isEditing,
  run,
});

export const rowSizes: readonly Action[] = [
  onSheet("OpenRowSize", t("row_height"), () => openDialog(dialog, { type: "row" })),
  onSheet("FitSizeRow", t("fit_height"), () => changeLines("FitSizeRow", "row", fitLines)),
];

export const columnSizes: readonly Action[] = [
  onSheet("OpenColumnSize", t("column_width"), () => openDialog(dialog, { type: "column" })),
  onSheet("FitSizeColumn", t("fit_width"), () => changeLines("FitSizeColumn", "column", fitLines)),
];
