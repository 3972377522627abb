import { SheetOp } from "@zorvy/instructions";
import { limitRangeToGrid, type RangePath, rangeOf } from "@zorvy/ranges";
import type { InstructionContext } from "../context/InstructionContext.ts";

/** A pixel more or less makes no other height, in points. */
const TOLERANCE = 0.76;

/**
 * Gives the rows of a range the height that their contents need, but never less than the sheet's default. Rows with a height of
 * the user's own keep it, unless they are `reset`. Where texts can't be measured, nothing changes.
 */
export function fitRowHeights(context: InstructionContext, path: RangePath, reset = false): void {
  const [sheet] = path;
  const [top, , bottom] = limitRangeToGrid(rangeOf(path));
  const { sheetData, sheetFormatPr } = context.worksheet(sheet);
  const lowest = sheetFormatPr?.defaultRowHeight ?? 0;
  const last = Math.min(bottom, sheetData.usedArea?.[2] ?? -1);
  for (let row = top; row <= last; row++) {
    const { ht, customHeight } = sheetData.rowProperties(row) ?? {};
    const needed = customHeight && !reset ? undefined : context.host.neededRowHeight?.(context.model, sheet, row);
    if (needed === undefined) continue;
    const height = Math.max(needed, lowest);
    if (!customHeight && Math.abs(height - (ht ?? lowest)) < TOLERANCE) continue;
    const props = Object.entries({ ht: height, ...(customHeight && { customHeight: null }) });
    context.add({ t: SheetOp.UpdateRows, path: [sheet, row, -1, row, -1], props });
  }
}
