/*
 * Turns the anchor settings of a drawing into the size, rotation, position, wrapping and depth
 * that placing a float needs. A drawing that isn't anchored or has no extent gives `undefined`. A
 * float without `wrap` is no obstacle, so text overlaps it.
 */
import {
  AnchorDrawingNode,
  AnchorWrapSquareSettings,
  AnchorWrapTopAndBottomSettings,
  type TreePictureNode,
} from "@zorvy/zizove";
import type { WrapSides } from "../PageLayout.ts";
import type { FloatAnchor } from "../paragraph/ParagraphText.ts";
import type { Float, FloatWrap } from "./Float.ts";

/** The number of units per degree in files. */
const ANGLE_UNITS = 60_000;

/** Reads the position and wrapping of a floating picture or figure. */
export function readDrawingFloat({ node, figure }: FloatAnchor): Float | undefined {
  // A figure has a node of its own, whose drawing and angle count instead of those of the anchor's
  // node.
  const { drawing, rot = 0 } = (figure?.node ?? node) as TreePictureNode;
  if (!AnchorDrawingNode.is(drawing) || !drawing.extent) return undefined;
  const { useSimplePosition, simplePosition, positionH = {}, positionV = {} } = drawing;
  // The size of the figure takes precedence over the stored extent. A `rot` of 5,400,000 becomes
  // 90 degrees.
  return {
    node,
    figure,
    width: figure?.width ?? drawing.extent.cx,
    height: figure?.height ?? drawing.extent.cy,
    rotation: rot / ANGLE_UNITS,
    horizontal: useSimplePosition ? { relativeFrom: "page", posOffset: simplePosition.x } : positionH,
    vertical: useSimplePosition ? { relativeFrom: "page", posOffset: simplePosition.y } : positionV,
    wrap: readWrap(drawing, rot !== 0),
    depth: drawing.relativeHeight ?? 0,
    isBehindText: drawing.behindDoc,
    avoidsOthers: !drawing.allowOverlap,
    leavesCell: !drawing.layoutInCell,
  };
}

function readWrap({ wrap, outlineWrap, effectExtent }: AnchorDrawingNode, isTurned: boolean): FloatWrap | undefined {
  // An outline takes precedence over other wrapping. Just its left and right distances are read,
  // so the vertical ones are zero.
  if (outlineWrap) {
    const { wrapText, distL, distR, outline } = outlineWrap;
    return { sides: wrapText as WrapSides, left: distL, top: 0, right: distR, bottom: 0, outline };
  }
  const isSquare = AnchorWrapSquareSettings.is(wrap);
  if (!isSquare && !AnchorWrapTopAndBottomSettings.is(wrap)) return undefined;
  // Files store the space that rotation adds to the frame as an effect. It must not be counted twice.
  const { l = 0, t = 0, r = 0, b = 0 } = isTurned ? {} : (wrap.effectExtent ?? effectExtent);
  const above = { top: wrap.distT + t, bottom: wrap.distB + b };
  // No text stands on either side here, so horizontal distances are left out.
  if (!isSquare) return { ...above, sides: "none", left: 0, right: 0 };
  return { ...above, sides: wrap.wrapText as WrapSides, left: wrap.distL + l, right: wrap.distR + r };
}
