/*
 * Translates the position, stacking and text wrapping of a VML shape into the frame nodes that
 * DrawingML drawings use, so that the rest of the model needs no separate case for VML. The values
 * come from the style of the shape and from its `w10:wrap` child. The size and offsets are passed
 * in, already in pixels.
 */
import type { OOJSON } from "@zorvy/ooxml-transformer";
import { AnchorDrawingNode, type AnchorPosition } from "../drawings/AnchorDrawingNode.ts";
import {
  AnchorWrapNoneSettings,
  type AnchorWrapSettings,
  AnchorWrapSquareSettings,
  AnchorWrapTopAndBottomSettings,
} from "../drawings/AnchorWrapSettings.ts";
import { MIN_RELATIVE_HEIGHT } from "../drawings/frameElements.ts";
import { InlineDrawingNode } from "../drawings/InlineDrawingNode.ts";
import { findChildElement, isAttributeOn, readNumber } from "./attributeValues.ts";
import type { ShapePosition } from "./Shape.ts";
import { readVmlLength, readVmlStyle, type VmlStyle } from "./vmlValues.ts";

/** The DrawingML names for what a VML position is relative to. All others mean the column or the paragraph. */
const ORIGINS = new Map([
  ["page", "page"],
  ["margin", "margin"],
  ["char", "character"],
  ["line", "line"],
  ["left-margin-area", "leftMargin"],
  ["right-margin-area", "rightMargin"],
  ["top-margin-area", "topMargin"],
  ["bottom-margin-area", "bottomMargin"],
  ["inner-margin-area", "insideMargin"],
  ["outer-margin-area", "outsideMargin"],
]);

/** Creates the frame for a VML shape, as if it were a DrawingML drawing. */
export function readVmlFrame(element: OOJSON, { x, y, width, height }: ShapePosition): InlineDrawingNode {
  const style = readVmlStyle(element);
  const extent = { cx: width, cy: height };
  // Other shapes are placed in the line like a character, so their offsets, stacking and wrapping
  // don't matter.
  if (style.get("position") !== "absolute") return InlineDrawingNode.new({ extent });
  const wrap = findChildElement(element, "w10:wrap");
  // A shape without a z-index counts as 0, which puts it in front of the text.
  const depth = readNumber(style.get("z-index")) ?? 0;
  return AnchorDrawingNode.new({
    extent,
    positionH: readPosition(style, "horizontal", x, wrap?.anchorx),
    positionV: readPosition(style, "vertical", y, wrap?.anchory),
    // VML and DrawingML shapes share one stacking order. VML shapes behind the text have a negative z-index.
    relativeHeight: depth < 0 ? depth + MIN_RELATIVE_HEIGHT : depth - MIN_RELATIVE_HEIGHT,
    behindDoc: depth < 0,
    layoutInCell: isAttributeOn(element["o:allowincell"] ?? true),
    wrap: readWrap(wrap, style),
  });
}

function readPosition(style: VmlStyle, axis: string, posOffset: number, anchor: unknown): AnchorPosition {
  // An alignment such as "right" replaces the offset, which is then ignored.
  const align = style.get(`mso-position-${axis}`) ?? "absolute";
  // The style wins over the anchor of the wrap element. With `anchorx="page"` and no relative
  // position in the style, the origin is the page; a missing anchor isn't in the map and gives the
  // column or the paragraph.
  const origin = ORIGINS.get(style.get(`mso-position-${axis}-relative`) ?? String(anchor));
  const relativeFrom = origin ?? (axis === "horizontal" ? "column" : "paragraph");
  return align === "absolute" ? { relativeFrom, posOffset } : { relativeFrom, align };
}

function readWrap(wrap: OOJSON | undefined, style: VmlStyle): AnchorWrapSettings {
  const distance = (side: string, fallback: number) => readVmlLength(style.get(`mso-wrap-distance-${side}`), fallback);
  const vertical = { distT: distance("top", 0), distB: distance("bottom", 0) };
  // The distances have no effect without a wrap type, since text then ignores the shape.
  if (!wrap?.type || wrap.type === "none") return new AnchorWrapNoneSettings();
  if (wrap.type === "topAndBottom") return AnchorWrapTopAndBottomSettings.new(vertical);
  const wrapText = !wrap.side || wrap.side === "both" ? "bothSides" : String(wrap.side);
  // Other types, such as tight wrapping, are treated as square. The side distances fall back to 12
  // pixels, those above and below to 0.
  return AnchorWrapSquareSettings.new({
    ...vertical,
    distL: distance("left", 12),
    distR: distance("right", 12),
    wrapText,
  });
}
