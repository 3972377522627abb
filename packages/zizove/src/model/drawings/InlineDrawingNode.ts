import type { Edges } from "@zorvy/graphics";
import { BasedNode } from "../../common/BasedNode.ts";
import { field, hasType } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";

export const edgesType = { l: "number", t: "number", r: "number", b: "number" } as const;

const noEdges: Edges = { l: 0, t: 0, r: 0, b: 0 };

/** The frame of a drawing that is part of a line, like a character. Lengths are in pixels. */
@registerNodeType
export class InlineDrawingNode extends BasedNode {
  static override _typeName: string | undefined = "InlineDrawingNode";

  @field @hasType({ cx: "number", cy: "number" }) accessor extent:
    | { readonly cx: number; readonly cy: number }
    | undefined;
  /** The space that shadows and other effects need outside the frame. */
  @field @hasType(edgesType) accessor effectExtent = noEdges;
  /** The distances to the surrounding text. */
  @field accessor distT = 0;
  @field accessor distB = 0;
  @field accessor distL = 0;
  @field accessor distR = 0;
}
