import { unitRatios } from "@zorvy/utils";
import type { Typed } from "@zorvy/xsd-types";
import { field, holds, nodeField } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { AnchorWrapSettings } from "./AnchorWrapSettings.ts";
import { InlineDrawingNode } from "./InlineDrawingNode.ts";

/** Where a floating drawing stands on one axis: aligned within a part of the page, or at an offset from its start. */
export interface AnchorPosition {
  readonly relativeFrom?: string;
  readonly align?: string;
  readonly posOffset?: number;
}

const positionType = { relativeFrom: "string", align: "string", posOffset: "number" } as const;

export interface OutlineWrap {
  readonly wrapText: string;
  readonly distL: number;
  readonly distR: number;
  /** The corners, in shares of the frame's width and height. */
  readonly outline: readonly { readonly x: number; readonly y: number }[];
}

/** Files divide either side of the frame into 21,600 parts, and these are read like any length, 9,525 to a pixel. */
const OUTLINE_SIZE = 21_600 / unitRatios.emusPerPixel;

/** The frame of a drawing that floats. Text makes way for it as `wrap` says. */
@registerNodeType
export class AnchorDrawingNode extends InlineDrawingNode {
  static override _typeName: string | undefined = "AnchorDrawingNode";

  /** Take `simplePosition` on the page in place of the two positions below. */
  @field accessor useSimplePosition = false;
  @field @holds({ x: "number", y: "number" }) accessor simplePosition: { readonly x: number; readonly y: number } = {
    x: 0,
    y: 0,
  };
  @field @holds(positionType) accessor positionH: AnchorPosition | undefined;
  @field @holds(positionType) accessor positionV: AnchorPosition | undefined;
  /** Of two drawings in one place, the one with the greater value covers the other. */
  @field @holds("number") accessor relativeHeight: number | undefined;
  @field accessor behindDoc = false;
  @field accessor locked = false;
  /** Whether a drawing in a table stays inside its cell. */
  @field accessor layoutInCell = true;
  @field accessor allowOverlap = true;
  /** None when the text flows in a way that the program doesn't know. */
  @nodeField(() => AnchorWrapSettings) accessor wrap: AnchorWrapSettings | undefined;

  /** How the text follows an outline, where the file says so in place of `wrap`. */
  get outlineWrap(): OutlineWrap | undefined {
    const { wrapTight, wrapThrough } = this.unsupported as Typed<"wp:CT_Anchor">;
    const element = this.wrap ? undefined : (wrapTight ?? wrapThrough);
    if (!element) return undefined;
    const { wrapText = "bothSides", distL = this.distL, distR = this.distR, wrapPolygon } = element;
    const points = wrapPolygon ? ([wrapPolygon.start ?? {}, ...wrapPolygon.children] as Typed<"a:CT_Point2D">[]) : [];
    const outline = points.map(({ x = 0, y = 0 }) => ({ x: x / OUTLINE_SIZE, y: y / OUTLINE_SIZE }));
    return { wrapText, distL, distR, outline };
  }
}
