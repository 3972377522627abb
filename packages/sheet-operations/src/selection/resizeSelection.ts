import type { Range, RangePath } from "@zorvy/ranges";
import { clamp } from "@zorvy/utils";

export type Direction = "right" | "left" | "up" | "down";

/**
 * Returns the selection after Shift and an arrow key: the side opposite the active cell moves by one visible row or
 * column. `limit` is the last row or column.
 */
export function extendRangeInDirection(
  activeCell: readonly [row: number, col: number],
  selection: Range,
  direction: Direction,
  limit: number,
  hidden: Pick<ReadonlySet<number>, "has">,
): Range {
  const axis = direction === "right" || direction === "left" ? 1 : 0;
  const step = direction === "right" || direction === "down" ? 1 : -1;
  const [back, front] = step > 0 ? [axis, axis + 2] : [axis + 2, axis];
  const active = activeCell[axis];
  const shrinks = (active - selection[back]!) * step > 0;
  if (selection[axis] < 0 || (!shrinks && (active - selection[front]!) * step > 0)) return selection;
  const side = shrinks ? back : front;
  let line = selection[side]! + step;
  while (hidden.has(line) && line !== active) line += step;
  return line < 0 || line > limit ? selection : (selection.with(side, line) as unknown as Range);
}

/**
 * Moves the sides of a range outwards, or inwards for negative offsets, within the grid. Sides that would cross don't
 * move.
 */
export function growRangeByOffsets<Path extends Range | RangePath>(
  path: Path,
  offsets: readonly [top: number, left: number, bottom: number, right: number],
  { maxRows, maxColumns }: { readonly maxRows: number; readonly maxColumns: number },
): Path {
  const grown = [...path];
  for (const [axis, count] of [maxRows, maxColumns].entries()) {
    const at = path.length - 4 + axis;
    const first = clamp(path[at]! - offsets[axis]!, 0, count - 1);
    const last = clamp(path[at + 2]! + offsets[axis + 2]!, 0, count - 1);
    if (path[at]! >= 0 && first <= last) [grown[at], grown[at + 2]] = [first, last];
  }
  return grown as unknown as Path;
}
