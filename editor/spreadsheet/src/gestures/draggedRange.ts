import { type Range, WHOLE_SHEET } from "@zorvy/ranges";
import type { SheetPosition } from "./Gesture.ts";

/** Returns the range between a cell and the pointer, or whole rows or columns if the press was in a header. */
export function draggedRange(
  [fromRow, fromColumn]: readonly [row: number, column: number],
  press: SheetPosition,
  { row, column }: SheetPosition,
): Range {
  if (press.row < 0 && press.column < 0) return WHOLE_SHEET;
  const along = (from: number, to: number, isWhole: boolean) =>
    isWhole ? [-1, -1] : [Math.min(Math.max(from, 0), Math.max(to, 0)), Math.max(from, to, 0)];
  const [[top, bottom], [left, right]] = [
    along(fromRow, row, press.row < 0),
    along(fromColumn, column, press.column < 0),
  ];
  return [top!, left!, bottom!, right!];
}
