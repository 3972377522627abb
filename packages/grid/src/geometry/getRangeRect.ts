import type { Box } from "@zorvy/graphics";
import { limitRangeToGrid, type Range } from "@zorvy/ranges";
import type { SheetGeometry } from "./SheetGeometry.ts";

/** Returns the box of a range on its sheet. Whole columns and rows extend to the end of the sheet. */
export function getRangeRect(range: Range, { cs, rs }: SheetGeometry): Box {
  const [top, left, bottom, right] = limitRangeToGrid(range);
  const [x, y] = [cs.at(left), rs.at(top)];
  return { x, y, width: cs.at(right + 1) - x, height: rs.at(bottom + 1) - y };
}
