import { BasedNode } from "../../common/BasedNode.ts";
import { field, hasType } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { revisionableArray } from "../revisions/revisionable.ts";

/** The width of a column and the space after it, in pixels. */
export interface SectionColumn {
  w?: number;
  space?: number;
}

@registerNodeType
export class SectionColumns extends BasedNode {
  static override _typeName: string | undefined = "SectionColumns";

  @field @hasType("number") accessor num: number | undefined;
  /** The space between columns of equal width, in pixels. */
  @field accessor space = 90;
  /** Whether there is a line between the columns. */
  @field accessor sep = false;
  /** The columns if they have different widths. */
  @revisionableArray @hasType([{ w: "number", space: "number" }]) accessor col: readonly SectionColumn[] = [];
  @field accessor equalWidth = true;
}
