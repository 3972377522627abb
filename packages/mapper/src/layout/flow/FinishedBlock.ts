import type { PlacedFloat } from "../floats/Float.ts";
import type { BlockLayout } from "../PageLayout.ts";
import type { FlowPlace } from "./FlowPlace.ts";

/** The part of a block in one region. */
export interface FinishedBlock<Layout extends BlockLayout> {
  readonly block: Layout;
  /** The position where the block continues, or `undefined` if it ends here. */
  readonly rest: FlowPlace | undefined;
  /** The floats in the cells of a table. */
  readonly floats?: readonly PlacedFloat[];
}
