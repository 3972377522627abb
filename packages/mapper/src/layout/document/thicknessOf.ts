import { lineProfile } from "@zorvy/graphics";
import { sum } from "@zorvy/utils";
import type { BorderStyle } from "@zorvy/zizove";

/** The room that a border takes. */
export function thicknessOf(border: BorderStyle | undefined): number {
  return border && !border.isEmpty ? sum(lineProfile(border.val, border.sz)) : 0;
}
