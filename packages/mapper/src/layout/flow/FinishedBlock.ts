import type { PlacedFloat } from "../floats/Float.ts";
import type { BlockLayout } from "../PageLayout.ts";
import type { FlowPosition } from "./FlowPosition.ts";

/** The part of a block in one region. */
export interface FinishedBlock<Layout extends BlockLayout> {
  readonly block: Layout;
  /** The position where the block continues, or `undefined` if it ends here. */
  readonly rest: FlowPosition | undefined;
  /** The floats in the cells of a table. */
  readonly floats?: readonly PlacedFloat[];
}
