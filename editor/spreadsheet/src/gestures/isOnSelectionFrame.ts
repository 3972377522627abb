import { limitRangeToGrid, type Range } from "@zorvy/ranges";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import type { SheetPosition } from "./Gesture.ts";

/** The maximum distance from the frame, in screen pixels. */
const REACH = 3;

/** Whether the pointer is on the frame of the selection, which can be dragged. */
export function isOnSelectionFrame({ point, row, column }: SheetPosition): boolean {
  if (row < 0 || column < 0 || selectionStore.isMultiselection || formulaBarStore.isEditing) return false;
  const [top, left, bottom, right]: Range = limitRangeToGrid(selectionStore.selection);
  const { cs, rs } = gridDataStore;
  const reach = REACH / scrollStore.zoom;
  const [from, to] = [
    { x: cs.at(left), y: rs.at(top) },
    { x: cs.at(right + 1), y: rs.at(bottom + 1) },
  ];
  const isWithin = (grown: number) =>
    point.x >= from.x - grown && point.x <= to.x + grown && point.y >= from.y - grown && point.y <= to.y + grown;
  return isWithin(reach) && !isWithin(-reach);
}
