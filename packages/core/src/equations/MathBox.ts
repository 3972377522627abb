/**
 * The mark that is drawn in a box. `bar` is the length of the bar of a radical sign, which continues to the right of
 * the box.
 */
export type MathGlyph =
  | { readonly kind: "text"; readonly text: string; readonly fontSize: number; readonly isBold: boolean }
  | { readonly kind: "line" }
  | { readonly kind: "surd"; readonly fontSize: number; readonly bar: number }
  | { readonly kind: "delimiter"; readonly character: string; readonly fontSize: number };

/** A part of an equation: its width, its height above the baseline and its depth below the baseline, in pixels. */
export interface MathBox {
  readonly w: number;
  readonly h: number;
  readonly d: number;
  readonly glyph?: MathGlyph;
  readonly slots?: readonly PlacedMathBox[];
}

/**
 * A box inside another one. `y` is the distance from the baseline of the outer box up to the baseline of the inner one.
 */
export interface PlacedMathBox {
  readonly box: MathBox;
  readonly x: number;
  readonly y: number;
}

/** Returns a box that encloses the boxes in `slots`. */
export function encloseBoxes(slots: readonly PlacedMathBox[]): MathBox {
  const most = (reach: (slot: PlacedMathBox) => number) => (slots.length ? Math.max(...slots.map(reach)) : 0);
  return {
    w: most(({ box, x }) => x + box.w),
    h: most(({ box, y }) => box.h + y),
    d: most(({ box, y }) => box.d - y),
    slots,
  };
}

/** Places boxes next to each other on one baseline. */
export function placeSideBySide(boxes: readonly MathBox[]): MathBox {
  let end = 0;
  return encloseBoxes(boxes.map((box) => ({ box, x: (end += box.w) - box.w, y: 0 })));
}
