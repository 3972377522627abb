import { getRangeRect } from "@zorvy/grid";
import type { Range } from "@zorvy/ranges";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { pointerStore } from "../grid/PointerStore.ts";

const MARKER_WIDTH = 10;

/** Whether the pointer is over the error marker at the right edge of a cell. */
export function isOverErrorMarker(cell: Range | undefined): boolean {
  if (!cell) return false;
  const { x, width } = getRangeRect(cell, gridDataStore.geometry);
  const distance = x + width - pointerStore.dataX;
  return distance >= 0 && distance <= MARKER_WIDTH;
}
