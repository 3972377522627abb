import {
  AnchorDrawingNode,
  type AnchorPosition,
  type AnchorWrapSettings,
  AnchorWrapSquareSettings,
  AnchorWrapTopAndBottomSettings,
  type TreePictureNode,
} from "@zorvy/zizove";
import type { Box, FloatLayout } from "../PageLayout.ts";
import type { Anchored } from "./Anchored.ts";
import type { Obstacle } from "./Obstacles.ts";

/** The page that a floating picture stands on, as far as positions count from it. */
export interface PageFrame {
  readonly width: number;
  readonly height: number;
  readonly left: number;
  readonly right: number;
  readonly top: number;
  readonly bottom: number;
}

export interface PlacedFloat {
  readonly layout: FloatLayout;
  /** The greater covers the smaller. */
  readonly depth: number;
  /** Where no text stands because of it. */
  readonly obstacle: Obstacle | undefined;
}

/** A stretch that positions count from. */
interface Stretch {
  readonly start: number;
  readonly length: number;
}

/** Finds the place of a floating picture on the page. */
export function placeFloat(anchored: Anchored, page: PageFrame): PlacedFloat | undefined {
  const picture = anchored.node as TreePictureNode;
  const { drawing } = picture;
  if (!AnchorDrawingNode.is(drawing) || !drawing.extent) return undefined;
  const { cx: width, cy: height } = drawing.extent;
  const inCell = anchored.isInCell && drawing.layoutInCell;
  let x = drawing.simplePosition.x;
  let y = drawing.simplePosition.y;
  if (!drawing.useSimplePosition) {
    x = findStart(drawing.positionH, horizontalStretch(drawing.positionH?.relativeFrom, anchored, page, inCell), width);
    y = findStart(drawing.positionV, verticalStretch(drawing.positionV?.relativeFrom, anchored, page, inCell), height);
  }
  const box = { x, y, width, height };
  return {
    layout: { ...box, node: picture, isBehindText: drawing.behindDoc, content: undefined },
    depth: drawing.relativeHeight ?? 0,
    obstacle: drawing.wrap && findObstacle(box, drawing.wrap),
  };
}

function findStart(position: AnchorPosition | undefined, { start, length }: Stretch, size: number): number {
  switch (position?.align) {
    case "center":
      return start + (length - size) / 2;
    case "right":
    case "bottom":
    case "outside":
      return start + length - size;
    case undefined:
      return start + (position?.posOffset ?? 0);
    default:
      return start;
  }
}

function horizontalStretch(from: string | undefined, anchored: Anchored, page: PageFrame, inCell: boolean): Stretch {
  const { columnX, columnWidth, characterX } = anchored;
  if (from === "character") return { start: characterX, length: 0 };
  if (inCell) return { start: columnX, length: columnWidth };
  switch (from) {
    case "page":
      return { start: 0, length: page.width };
    case "margin":
      return { start: page.left, length: page.width - page.left - page.right };
    case "leftMargin":
    case "insideMargin":
      return { start: 0, length: page.left };
    case "rightMargin":
    case "outsideMargin":
      return { start: page.width - page.right, length: page.right };
    default:
      return { start: columnX, length: columnWidth };
  }
}

function verticalStretch(from: string | undefined, anchored: Anchored, page: PageFrame, inCell: boolean): Stretch {
  if (from === "line") return { start: anchored.lineY, length: 0 };
  if (inCell) return { start: anchored.paragraphY, length: 0 };
  switch (from) {
    case "page":
      return { start: 0, length: page.height };
    case "margin":
      return { start: page.top, length: page.height - page.top - page.bottom };
    case "topMargin":
    case "insideMargin":
      return { start: 0, length: page.top };
    case "bottomMargin":
    case "outsideMargin":
      return { start: page.height - page.bottom, length: page.bottom };
    default:
      return { start: anchored.paragraphY, length: 0 };
  }
}

function findObstacle({ x, y, width, height }: Box, wrap: AnchorWrapSettings): Obstacle | undefined {
  if (AnchorWrapTopAndBottomSettings.is(wrap)) {
    return {
      left: Number.NEGATIVE_INFINITY,
      right: Number.POSITIVE_INFINITY,
      top: y - wrap.distT,
      bottom: y + height + wrap.distB,
      sides: "none",
    };
  }
  if (!AnchorWrapSquareSettings.is(wrap)) return undefined;
  return {
    left: x - wrap.distL,
    right: x + width + wrap.distR,
    top: y - wrap.distT,
    bottom: y + height + wrap.distB,
    sides: wrap.wrapText as Obstacle["sides"],
  };
}
