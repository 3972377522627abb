import type { Edges } from "@zorvy/graphics";
import { BasedNode } from "../../common/BasedNode.ts";
import { field, hasType } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { edgesType } from "./InlineDrawingNode.ts";

/** How text flows around a floating picture. */
export abstract class AnchorWrapSettings extends BasedNode {
  abstract readonly wrapType: "wrapNone" | "topAndBottom" | "square";
}

/** Text isn't wrapped: the picture is in front of the text or behind it. */
@registerNodeType
export class AnchorWrapNoneSettings extends AnchorWrapSettings {
  static override _typeName: string | undefined = "AnchorWrapNoneSettings";

  get wrapType() {
    return "wrapNone" as const;
  }
}

/** Text is only above and below the picture. Distances are in pixels, as everywhere in drawings. */
@registerNodeType
export class AnchorWrapTopAndBottomSettings extends AnchorWrapSettings {
  static override _typeName: string | undefined = "AnchorWrapTopAndBottomSettings";

  @field accessor distT = 0;
  @field accessor distB = 0;
  @field @hasType(edgesType) accessor effectExtent: Edges | undefined;

  get wrapType() {
    return "topAndBottom" as const;
  }
}

/** Text flows around the rectangular frame of the picture. */
@registerNodeType
export class AnchorWrapSquareSettings extends AnchorWrapSettings {
  static override _typeName: string | undefined = "AnchorWrapSquareSettings";

  /** The sides with text: "bothSides", "left", "right" or "largest". */
  @field accessor wrapText = "bothSides";
  @field accessor distT = 0;
  @field accessor distB = 0;
  @field accessor distL = 0;
  @field accessor distR = 0;
  @field @hasType(edgesType) accessor effectExtent: Edges | undefined;

  get wrapType() {
    return "square" as const;
  }
}
