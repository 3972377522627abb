import type { AnchorPosition } from "@zorvy/zizove";
import type { Block } from "../document/blocks.ts";
import type { Float, PlacedFloat } from "../floats/Float.ts";

/**
 * Blocks that have left the flow of the text: a frame or a floating table. The paragraph behind them is their anchor.
 */
export interface BlockFloat extends Float {
  readonly last: Block;
  /** What floats in their text, from their own corner. */
  readonly inner: readonly PlacedFloat[];
}

/** They are text, and so lie below every drawing that is in front of the text. */
export const TEXT_DEPTH = Number.MIN_SAFE_INTEGER;

/** The position of such blocks on one axis. They count from the "page", the "margin" or the "text". */
export function blockPosition(anchor: string, offset: number | undefined, align: string | undefined): AnchorPosition {
  if (align === "inline") return {};
  return { relativeFrom: anchor === "text" ? undefined : anchor, align, posOffset: align ? 0 : offset };
}
