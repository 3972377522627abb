import { unitRatios } from "@zorvy/utils";
import type { Typed } from "@zorvy/xsd-types";
import { field, hasType, nodeField } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { AnchorWrapSettings } from "./AnchorWrapSettings.ts";
import { InlineDrawingNode } from "./InlineDrawingNode.ts";

/**
 * The position of a floating drawing on one axis: its alignment within an area of the page, or its offset from the
 * start of that area.
 */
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
  /** The corners as fractions of the frame's width and height. */
  readonly outline: readonly { readonly x: number; readonly y: number }[];
}

/**
 * Files divide both sides of the frame into 21,600 units. They are read like other lengths, at 9,525 units per pixel.
 */
const OUTLINE_SIZE = 21_600 / unitRatios.emusPerPixel;

/** The frame of a floating drawing. `wrap` determines how text flows around it. */
@registerNodeType
export class AnchorDrawingNode extends InlineDrawingNode {
  static override _typeName: string | undefined = "AnchorDrawingNode";

  /** Whether `simplePosition` is used instead of the two positions below. */
  @field accessor useSimplePosition = false;
  @field @hasType({ x: "number", y: "number" }) accessor simplePosition: { readonly x: number; readonly y: number } = {
    x: 0,
    y: 0,
  };
  @field @hasType(positionType) accessor positionH: AnchorPosition | undefined;
  @field @hasType(positionType) accessor positionV: AnchorPosition | undefined;
  /** If drawings overlap, the one with the higher value is in front. */
  @field @hasType("number") accessor relativeHeight: number | undefined;
  @field accessor behindDoc = false;
  @field accessor locked = false;
  /** Whether a drawing in a table stays inside its cell. */
  @field accessor layoutInCell = true;
  @field accessor allowOverlap = true;
  /** `undefined` if the file has a kind of text wrapping that the program doesn't support. */
  @nodeField(() => AnchorWrapSettings) accessor wrap: AnchorWrapSettings | undefined;

  /** The wrapping along an outline, if the file has this instead of `wrap`. */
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
