import type { EquationLayout } from "@zorvy/mapper";
import type { ModelTreeNode } from "@zorvy/zizove";
import { computeLayout } from "./computeLayout.ts";
import { paintEquation } from "./paintEquation.ts";

const FONT_SIZE = 16;
/** Boxes end where their capitals do. This keeps the lines above and below off them and off the tails of letters. */
const MARGIN = FONT_SIZE / 4;

/** Lays out an equation that is set off from the text. */
export function layOutEquation(equation: ModelTreeNode): EquationLayout {
  const box = computeLayout(equation, { fontSize: FONT_SIZE, displayStyle: true });
  return {
    width: box.w,
    ascent: box.h + MARGIN,
    descent: box.d + MARGIN,
    paint: (context, x, baseline) => paintEquation(context, box, x, baseline),
  };
}
