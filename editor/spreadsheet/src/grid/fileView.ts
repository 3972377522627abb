import { fromA1Text, fromSqref, isSingleCell, type Range } from "@zorvy/ranges";
import { mergeIndexOf } from "@zorvy/sheet-operations";
import type { PartNode, WorksheetNode } from "@zorvy/workbook";

/** The selected ranges of a sheet, and the cell in one of them where typing would go. */
export interface SheetSelection {
  readonly ranges: readonly Range[];
  /** The index of the range that keys and drags change. */
  readonly active: number;
  readonly activeCell: readonly [row: number, column: number];
  /** Where Enter leads from a row of entries through which Tab has led to the active cell. */
  readonly nextRow?: readonly [row: number, column: number];
  /** The user has hidden it himself. It stays selected, so that he can show it again. */
  readonly isPutAway?: boolean;
}

/** How a file wants a sheet to be seen. */
export function viewOf(worksheet: WorksheetNode | undefined): Partial<PartNode<"s:CT_SheetView">> {
  return worksheet?.sheetViews.sheetView[0] ?? {};
}

/** What the file selects on a sheet: the first cell if it doesn't say. */
export function selectionOfFile(worksheet: WorksheetNode | undefined): SheetSelection {
  const { selection = [], pane } = viewOf(worksheet);
  const key = pane?.activePane ?? "topLeft";
  const chosen = selection.find((entry) => (entry.pane ?? "topLeft") === key) ?? selection.at(-1);
  const [row, column] = fromA1Text(chosen?.activeCell ?? "A1") ?? [0, 0];
  const activeCell = [Math.max(row, 0), Math.max(column, 0)] as const;
  const named = fromSqref(chosen?.sqref);
  const ranges = named.length ? named : [[...activeCell, ...activeCell] as const];
  // Some programs name only the first cell of a merged range.
  const merges = worksheet && mergeIndexOf(worksheet);
  const wholeOf = (range: Range) => (isSingleCell(range) && merges?.at(range[0], range[1])?.range) || range;
  return { ranges: ranges.map(wholeOf), active: Math.min(chosen?.activeCellId ?? 0, ranges.length - 1), activeCell };
}

/** The first cell of what scrolls, as the file has it. */
export function topLeftOfFile(worksheet: WorksheetNode | undefined): readonly [row: number, column: number] {
  const { topLeftCell, pane } = viewOf(worksheet);
  const isFrozen = pane?.state?.startsWith("frozen");
  const [row, column] = fromA1Text((isFrozen ? pane?.topLeftCell : topLeftCell) ?? "A1") ?? [0, 0];
  return [Math.max(row, 0), Math.max(column, 0)];
}
