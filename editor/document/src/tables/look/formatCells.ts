import type { Snapshot } from "@zorvy/zizove";
import { edit } from "../../editing/CommandSet.ts";
import { command } from "../../editing/command.ts";
import { areasIn, placesOf, selectedRect } from "../TableRect.ts";

export type VerticalAlignment = "top" | "center" | "bottom";

/** Fills the selected cells with a colour of six digits; without one they are clear, whatever their table's style says. */
export const fillCells = command({ actionName: "fillTableCells" }, (fill: string | undefined) => {
  formatCells({ shd: { val: "clear", color: "auto", fill: fill ?? "auto" } });
});

export const alignCells = command({ actionName: "alignTableCells" }, (vAlign: VerticalAlignment) => {
  formatCells({ vAlign });
});

function formatCells(tcPr: Snapshot): void {
  const rect = selectedRect();
  const places = rect ? areasIn(rect).flatMap(placesOf) : [];
  for (const { positionNode } of places) edit().updateTableCellStyles(positionNode, tcPr, false);
}
