import { fromA1Text, fromSqref, isSingleCell, type Range } from "@zorvy/ranges";
import { mergeIndexOf } from "@zorvy/sheet-operations";
import type { PartNode, WorksheetNode } from "@zorvy/workbook";

/** The selected ranges of a sheet, and the active cell in one of them. */
export interface SheetSelection {
  readonly ranges: readonly Range[];
  /** The index of the range that keys and drags change. */
  readonly active: number;
  readonly activeCell: readonly [row: number, column: number];
  /** The cell that Enter moves to after a row was filled using Tab. */
  readonly nextRow?: readonly [row: number, column: number];
  /** Whether the user has hidden the selected cells. They stay selected, so that the user can show them again. */
  readonly wasJustHidden?: boolean;
}

/** Returns the view settings of a sheet in the file. */
export function savedViewOf(worksheet: WorksheetNode | undefined): Partial<PartNode<"s:CT_SheetView">> {
  return worksheet?.sheetViews.sheetView[0] ?? {};
}

/** Returns the selection of a sheet in the file, by default the first cell. */
export function savedSelection(worksheet: WorksheetNode | undefined): SheetSelection {
  const { selection = [], pane } = savedViewOf(worksheet);
  const key = pane?.activePane ?? "topLeft";
  const chosen = selection.find((entry) => (entry.pane ?? "topLeft") === key) ?? selection.at(-1);
  const [row, column] = fromA1Text(chosen?.activeCell ?? "A1") ?? [0, 0];
  const activeCell = [Math.max(row, 0), Math.max(column, 0)] as const;
  const named = fromSqref(chosen?.sqref);
  const ranges = named.length ? named : [[...activeCell, ...activeCell] as const];
  // Some programs store only the first cell of a merged range.
  const merges = worksheet && mergeIndexOf(worksheet);
  const wholeOf = (range: Range) => (isSingleCell(range) && merges?.at(range[0], range[1])?.range) || range;
  return { ranges: ranges.map(wholeOf), active: Math.min(chosen?.activeCellId ?? 0, ranges.length - 1), activeCell };
}

/** Returns the first cell of the scrolling pane in the file. */
export function savedTopLeftCell(worksheet: WorksheetNode | undefined): readonly [row: number, column: number] {
  const { topLeftCell, pane } = savedViewOf(worksheet);
  const isFrozen = pane?.state?.startsWith("frozen");
  const [row, column] = fromA1Text((isFrozen ? pane?.topLeftCell : topLeftCell) ?? "A1") ?? [0, 0];
  return [Math.max(row, 0), Math.max(column, 0)];
}
