import { cellText } from "@zorvy/ranges";
import type { InstructionContext } from "../context/InstructionContext.ts";

export interface FrozenCounts {
  readonly numFrozenRows: number;
  readonly numFrozenColumns: number;
}

/**
 * Freezes the first rows and columns of a sheet, so that they stay visible while the rest is scrolled. With zero of
 * both, nothing is frozen.
 */
export function freezePanes(context: InstructionContext, sheet: number, counts: FrozenCounts): void {
  const { numFrozenRows: rows, numFrozenColumns: columns } = counts;
  const views = ["worksheet", sheet, "sheetViews", "sheetView"];
  if (!context.worksheet(sheet).sheetViews.sheetView.length) context.append(views, { workbookViewId: 0 });
  const { pane, selection, topLeftCell } = context.worksheet(sheet).sheetViews.sheetView[0]!;
  if (!rows && !columns && !pane) return;

  // The selection moves to the pane that scrolls in both directions.
  const activePane = `${rows ? "bottom" : "top"}${columns ? "Right" : "Left"}`;
  const selected = selection.find((entry) => (entry.pane ?? "topLeft") === (pane?.activePane ?? "topLeft"));
  const isFrozen = rows > 0 || columns > 0;
  const view = [...views, 0];
  context.update(
    view,
    "pane",
    isFrozen
      ? {
          ...(columns > 0 && { xSplit: columns }),
          ...(rows > 0 && { ySplit: rows }),
          topLeftCell: cellText(rows, columns),
          activePane,
          state: "frozen",
        }
      : undefined,
  );
  if (selected) context.update(view, "selection", [{ ...selected, pane: isFrozen ? activePane : undefined }]);
  // Otherwise the rows above it and the columns to the left of it couldn't be scrolled into view.
  if (isFrozen && topLeftCell) context.update(view, "topLeftCell");
}
