import type { Snapshot } from "@zorvy/zizove";
import { command } from "../../editing/command.ts";
import { edit } from "../../editing/TrackingSwitch.ts";
import { toShading } from "../../formatting/FontStyle.ts";
import { gridPositionsOf, selectedRect, visibleCellsIn } from "../../positions/TableRect.ts";

export type VerticalAlignment = "top" | "center" | "bottom";

/**
 * Sets the background of the selected cells to a colour "#RRGGBB". `undefined` removes it, even if the table style
 * defines one.
 */
export const fillCells = command({ actionName: "fillTableCells" }, (fill: string | undefined) => {
  formatCells({ shd: toShading(fill) });
});

export const alignCells = command({ actionName: "alignTableCells" }, (vAlign: VerticalAlignment) => {
  formatCells({ vAlign });
});

function formatCells(tcPr: Snapshot): void {
  const rect = selectedRect();
  const places = rect ? visibleCellsIn(rect).flatMap(gridPositionsOf) : [];
  for (const { positionNode } of places) edit().updateTableCellStyles(positionNode, tcPr, false);
}
