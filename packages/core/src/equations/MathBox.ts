/** What is drawn in a box. The bar of a radical sign reaches beyond it, over what follows. */
export type Glyph =
  | { readonly kind: "text"; readonly text: string; readonly fontSize: number; readonly isBold: boolean }
  | { readonly kind: "line" }
  | { readonly kind: "surd"; readonly fontSize: number; readonly bar: number }
  | { readonly kind: "delimiter"; readonly character: string; readonly fontSize: number };

/** A part of an equation, in pixels: its width, its height above the baseline and its depth below it. */
export interface MathBox {
  readonly w: number;
  readonly h: number;
  readonly d: number;
  readonly glyph?: Glyph;
  readonly slots?: readonly Slot[];
}

/** A box in another one. `y` counts upwards, from baseline to baseline. */
export interface Slot {
  readonly box: MathBox;
  readonly x: number;
  readonly y: number;
}

/** The box around others. */
export function combine(slots: readonly Slot[]): MathBox {
  const most = (reach: (slot: Slot) => number) => (slots.length ? Math.max(...slots.map(reach)) : 0);
  return {
    w: most(({ box, x }) => x + box.w),
    h: most(({ box, y }) => box.h + y),
    d: most(({ box, y }) => box.d - y),
    slots,
  };
}

/** Boxes behind each other on one baseline. */
export function append(boxes: readonly MathBox[]): MathBox {
  let end = 0;
  return combine(boxes.map((box) => ({ box, x: (end += box.w) - box.w, y: 0 })));
}
