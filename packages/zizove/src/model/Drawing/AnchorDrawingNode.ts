import { field, nodeField } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import type { AnchorWrapSettings } from "./AnchorWrapSettings.ts";
import { InlineDrawingNode } from "./InlineDrawingNode.ts";

/** Where a floating drawing stands on one axis: aligned within a part of the page, or at an offset from its start. */
export interface AnchorPosition {
  readonly relativeFrom?: string;
  readonly align?: string;
  readonly posOffset?: number;
}

/** The frame of a drawing that floats. Text makes way for it as `wrap` says. */
@registerNodeType
export class AnchorDrawingNode extends InlineDrawingNode {
  static override _typeName: string | undefined = "AnchorDrawingNode";

  /** Take `simplePosition` on the page in place of the two positions below. */
  @field accessor useSimplePosition = false;
  @field accessor simplePosition: { readonly x: number; readonly y: number } = { x: 0, y: 0 };
  @field accessor positionH: AnchorPosition | undefined;
  @field accessor positionV: AnchorPosition | undefined;
  /** Of two drawings in one place, the one with the greater value covers the other. */
  @field accessor relativeHeight: number | undefined;
  @field accessor behindDoc = false;
  @field accessor locked = false;
  /** Whether a drawing in a table stays inside its cell. */
  @field accessor layoutInCell = true;
  @field accessor allowOverlap = true;
  /** None when the text flows in a way that the program doesn't know. */
  @nodeField() accessor wrap: AnchorWrapSettings | undefined;
}
