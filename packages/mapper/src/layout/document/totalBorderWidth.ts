/*
 * Adds up the line widths of a border; a missing or empty one takes no room.
 */
import { borderLineWidths } from "@zorvy/graphics";
import { sum } from "@zorvy/utils";
import type { BorderStyle } from "@zorvy/zizove";

export function totalBorderWidth(border: BorderStyle | undefined): number {
  return border && !border.isEmpty ? sum(borderLineWidths(border.val, border.sz)) : 0;
}
