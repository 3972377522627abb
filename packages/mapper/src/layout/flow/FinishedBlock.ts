import type { PlacedFloat } from "../floats/Float.ts";
import type { BlockLayout } from "../PageLayout.ts";
import type { FlowPlace } from "./FlowPlace.ts";

/** The part of a block that stands in one place. */
export interface FinishedBlock<Layout extends BlockLayout> {
  readonly block: Layout;
  /** Where the block goes on; nothing when it ends here. */
  readonly rest: FlowPlace | undefined;
  /** What floats in the cells of a table. */
  readonly floats?: readonly PlacedFloat[];
}
