import type { AnchorPosition } from "@zorvy/zizove";
import type { Block } from "../document/blocks.ts";
import type { Float, PlacedFloat } from "../floats/Float.ts";

/** Blocks outside the flow of the text: a frame or a floating table. They are anchored at the next paragraph. */
export interface BlockFloat extends Float {
  readonly last: Block;
  /** The floats in their text, relative to their top left corner. */
  readonly inner: readonly PlacedFloat[];
}

/** Frames and tables are text, so they are behind all drawings in front of the text. */
export const FRAME_DEPTH = Number.MIN_SAFE_INTEGER;

/** Returns the position on one axis. `anchor` is "page", "margin" or "text". */
export function createAxisPosition(
  anchor: string,
  offset: number | undefined,
  align: string | undefined,
): AnchorPosition {
  if (align === "inline") return {};
  return { relativeFrom: anchor === "text" ? undefined : anchor, align, posOffset: align ? 0 : offset };
}
