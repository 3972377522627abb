import type { Box } from "@zorvy/graphics";
import type { AnchorPosition } from "@zorvy/zizove";
import type { Obstacle, Point } from "../PageLayout.ts";
import type { Float, FloatWrap, PageSurroundings, PlacedFloat } from "./Float.ts";

/** The position of a float's anchor, relative to the top left corner of its column or cell. */
export interface FloatAnchorPosition {
  /** The width of the column or cell. */
  readonly width: number;
  readonly isInCell: boolean;
  /** Whether the float is positioned relative to the cell instead of the page. */
  readonly staysInCell: boolean;
  readonly paragraphY: number;
  readonly line: FloatAnchorLine;
}

/** The line with an anchor, and the horizontal position of the anchor in the line. */
export interface FloatAnchorLine {
  readonly y: number;
  readonly height: number;
  readonly characterX: number;
}

/** The range that a position is relative to. */
type Segment = readonly [start: number, length: number];

/** Calculates the position of a float on the page. */
export function placeFloat(stored: Float, anchor: FloatAnchorPosition, around: PageSurroundings): PlacedFloat {
  const cell = { x: around.x, y: around.y, width: anchor.width, height: Number.POSITIVE_INFINITY };
  const area = anchor.staysInCell ? { ...around, page: cell, body: cell } : around;
  const float = withRelativeSize(stored, anchor, area);
  const { node, width, height, horizontal, vertical, wrap, depth, isBehindText = false, content, figure } = float;
  const outer = boundsOf(turn(corners, float));
  let x = findStart(horizontal, horizontalSegment(horizontal, anchor, area), outer.width, outer.x, area.isEvenPage);
  let y = findStart(vertical, verticalSegment(vertical, anchor, area), outer.height, outer.y, false);
  const isOnParagraph = [undefined, "paragraph", "line"].includes(vertical.relativeFrom);

  let obstacle: Obstacle | undefined;
  const { page } = area;
  // A float outside the page stays there. One that partly overlaps the page is moved inside.
  if (wrap && width > 0 && height > 0 && x + width > page.x && x < page.x + page.width) {
    x = keepWithin(x + outer.x, outer.width, page.x, page.width) - outer.x;
    y = keepWithin(y + outer.y, outer.height, page.y, page.height) - outer.y;
    if (float.avoidsOthers) y = belowOthers({ x, y, width, height }, around.floats);
    obstacle = findObstacle(float, wrap, x, y, outer);
  }
  return {
    layout: { x, y, width, height, node, isBehindText, content, figure },
    depth,
    obstacle,
    followsText: isOnParagraph || anchor.staysInCell,
    reachesBack:
      obstacle !== undefined && !anchor.isInCell && reachesBack(obstacle, y, around.y + anchor.paragraphY, around),
  };
}

/**
 * Scales a figure whose size is relative to the page. A figure with text keeps the size that its text was laid out
 * with.
 */
function withRelativeSize(float: Float, anchor: FloatAnchorPosition, area: PageSurroundings): Float {
  const { figure } = float;
  const { width: wide, height: high } = figure?.node.relativeSize ?? {};
  if (!figure || !(wide || high) || figure.shapes.some(({ content }) => content)) return float;
  const factor = (wanted: number | undefined, stored: number) =>
    wanted && stored && Number.isFinite(wanted) ? wanted / stored : 1;
  const across = factor(wide && wide.share * horizontalSegment(wide, anchor, area)[1], figure.width);
  const down = factor(high && high.share * verticalSegment(high, anchor, area)[1], figure.height);
  const sizeOf = ({ width, height }: Pick<Box, "width" | "height">) => ({
    width: width * across,
    height: height * down,
  });
  const shapes = figure.shapes.map((shape) => ({ ...shape, ...sizeOf(shape), x: shape.x * across, y: shape.y * down }));
  return { ...float, ...sizeOf(figure), figure: { ...figure, ...sizeOf(figure), shapes } };
}

function reachesBack({ left, top, sides }: Obstacle, y: number, paragraphY: number, around: PageSurroundings) {
  // For a float without text on either side, only the float itself counts, and not its distance to the text. Otherwise
  // that distance could move a line from above the float to below it.
  const isAbove = (sides === "none" ? y : top) < paragraphY - 1 && paragraphY > around.body.y + 1;
  return isAbove || (left < around.x - 1 && around.x > around.body.x + 1);
}

/**
 * Returns the start of a float. Alignment applies to the rotated float, whose length is `size`, and which starts at
 * `offset` from its frame.
 */
function findStart(position: AnchorPosition, [start, length]: Segment, size: number, offset: number, isEven: boolean) {
  const { align, posOffset = 0 } = position;
  if (!align || !Number.isFinite(length)) return start + posOffset;
  const isAtEnd = align === "right" || align === "bottom" || align === (isEven ? "inside" : "outside");
  return start - offset + (length - size) * (align === "center" ? 0.5 : isAtEnd ? 1 : 0);
}

function horizontalSegment(
  { relativeFrom }: AnchorPosition,
  anchor: FloatAnchorPosition,
  around: PageSurroundings,
): Segment {
  const { page, body, isEvenPage } = around;
  switch (relativeFrom) {
    case "character":
      return [around.x + anchor.line.characterX, 0];
    case "page":
      return [page.x, page.width];
    case "margin":
      return [body.x, body.width];
    case "leftMargin":
    case isEvenPage ? "outsideMargin" : "insideMargin":
      return [page.x, body.x - page.x];
    case "rightMargin":
    case isEvenPage ? "insideMargin" : "outsideMargin":
      return [body.x + body.width, page.x + page.width - body.x - body.width];
    default:
      return [around.x, anchor.width];
  }
}

function verticalSegment(
  { relativeFrom }: AnchorPosition,
  anchor: FloatAnchorPosition,
  around: PageSurroundings,
): Segment {
  const { page, body } = around;
  switch (relativeFrom) {
    case "line":
      return [around.y + anchor.line.y, anchor.line.height];
    case "page":
      return [page.y, page.height];
    case "margin":
      return [body.y, body.height];
    case "topMargin":
    case "insideMargin":
      return [page.y, body.y - page.y];
    case "bottomMargin":
    case "outsideMargin":
      if (!Number.isFinite(body.height)) return [body.y, 0];
      return [body.y + body.height, page.y + page.height - body.y - body.height];
    default:
      return [around.y + anchor.paragraphY, Number.POSITIVE_INFINITY];
  }
}

function keepWithin(start: number, size: number, from: number, length: number): number {
  return Math.max(from, Math.min(start, from + length - size));
}

function belowOthers({ x, y, width, height }: Box, floats: readonly PlacedFloat[]): number {
  const others = floats.filter(({ obstacle }) => obstacle).map(({ layout }) => layout);
  for (const other of others.sort((a, b) => a.y - b.y)) {
    const isBeside = other.x >= x + width || other.x + other.width <= x;
    if (!isBeside && other.y < y + height) y = Math.max(y, other.y + other.height);
  }
  return y;
}

function findObstacle(float: Float, wrap: FloatWrap, x: number, y: number, outer: Box): Obstacle {
  const points = wrap.outline && wrap.outline.length > 2 ? turn(wrap.outline, float) : undefined;
  const bounds = points ? boundsOf(points) : outer;
  return {
    left: x + bounds.x - wrap.left,
    right: x + bounds.x + bounds.width + wrap.right,
    top: y + bounds.y - wrap.top,
    bottom: y + bounds.y + bounds.height + wrap.bottom,
    sides: wrap.sides,
    outline: points && {
      points: points.map((point) => ({ x: point.x - bounds.x + wrap.left, y: point.y - bounds.y + wrap.top })),
      left: wrap.left,
      right: wrap.right,
    },
    isSolid: float.content !== undefined,
  };
}

const corners: readonly Point[] = [
  { x: 0, y: 0 },
  { x: 1, y: 0 },
  { x: 1, y: 1 },
  { x: 0, y: 1 },
];

/**
 * Returns points of a float's frame after rotation, relative to its original corner. `shares` are fractions of its
 * width and height.
 */
function turn(shares: readonly Point[], { width, height, rotation = 0 }: Float): Point[] {
  const sin = Math.sin((rotation * Math.PI) / 180);
  const cos = Math.cos((rotation * Math.PI) / 180);
  return shares.map((share) => {
    const x = (share.x - 0.5) * width;
    const y = (share.y - 0.5) * height;
    return { x: width / 2 + x * cos - y * sin, y: height / 2 + x * sin + y * cos };
  });
}

function boundsOf(points: readonly Point[]): Box {
  const xs = points.map(({ x }) => x).sort((a, b) => a - b);
  const ys = points.map(({ y }) => y).sort((a, b) => a - b);
  return { x: xs[0]!, y: ys[0]!, width: xs.at(-1)! - xs[0]!, height: ys.at(-1)! - ys[0]! };
}
