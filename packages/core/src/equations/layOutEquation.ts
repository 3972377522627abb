import type { EquationLayout } from "@zorvy/mapper";
import type { ModelTreeNode } from "@zorvy/zizove";
import { computeLayout } from "./computeLayout.ts";
import { paintEquation } from "./paintEquation.ts";

const FONT_SIZE = 16;
/**
 * The box of a text doesn't extend beyond its capital letters. This margin separates an equation from the lines above
 * and below, and leaves space for descenders.
 */
const MARGIN = FONT_SIZE / 4;

/** Lays out an equation on a line of its own. */
export function layOutEquation(equation: ModelTreeNode): EquationLayout {
  const box = computeLayout(equation, { fontSize: FONT_SIZE, displayStyle: true });
  return {
    width: box.w,
    ascent: box.h + MARGIN,
    descent: box.d + MARGIN,
    paint: (context, x, baseline) => paintEquation(context, box, x, baseline),
  };
}
