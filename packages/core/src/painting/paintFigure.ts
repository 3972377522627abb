/*
 * Paints the shapes of a figure: body, picture, outline, arrows, WordArt letters and the text
 * inside. For a shape, the origin is moved to its centre, the body is painted rotated and flipped,
 * and the text follows with a rotation of its own. How text is painted is left to the callback,
 * which lets figures and text contain each other without this code knowing about flows. Helpers
 * change the styles and the transformation of the context freely and rely on the save and restore
 * calls around them.
 */
import { type Box, buildFontString, type DrawingContext, textMeasurer, withClip } from "@zorvy/graphics";
import type { FigureLayout, FlowWithFloatsLayout, ShapeLayout } from "@zorvy/mapper";
import { type Shape, type ShapeGeometry, type ShapeNode, type ShapeOutline, shapeTextDirectionOf } from "@zorvy/zizove";
import { paintPicture } from "./paintPicture.ts";
import { applyOutlineStyle, shapeColorToCss } from "./shapeStyles.ts";

const RADIANS = Math.PI / 180;

/**
 * The colours of the placeholder for a shape that can't be drawn. They are light, so that it doesn't distract the
 * reader.
 */
const placeholder = { fill: "#F4F4F4", outline: "#D0D0D0" };

/**
 * WordArt text is drawn at this font size and then stretched. `above` and `below` are the distances that its letters
 * extend from the baseline.
 */
const lettering = { size: 100, above: 78, below: 12 };

/** Paints the text in a shape. `backdrop` is the colour behind the text. */
type PaintContent = (content: FlowWithFloatsLayout, backdrop: string | undefined) => void;

/** Paints the shapes of a figure inside its frame. */
export function paintFigure(
  context: DrawingContext,
  figure: FigureLayout,
  frame: Box,
  paintContent: PaintContent,
): void {
  for (const shape of figure.shapes) {
    const { node, x, y, height, content } = shape;
    // A figure with a line share fills the width of its frame, whatever width the shape has.
    const width = figure.node.lineShare ? frame.width : shape.width;
    const { place, fill, textBox } = node.shape;
    const box = { x: -width / 2, y: -height / 2, width, height };
    context.save();
    // Rotation and flips work around the origin, so it has to be at the centre. For a frame at 100
    // and a shape at 10 that is 80 wide, the origin is at 150 and the box extends from -40 to 40.
    context.translate(frame.x + x + width / 2, frame.y + y + height / 2);
    // This inner state ends before the text is painted, so that flips don't mirror the letters and
    // the opacity of the fill doesn't fade them.
    context.save();
    if (place.rotation) context.rotate(place.rotation * RADIANS);
    context.scale(place.flipH ? -1 : 1, place.flipV ? -1 : 1);
    paintShape(context, shape, box);
    context.restore();
    if (content) {
      const { angle, isAcross } = shapeTextDirectionOf(node.shape);
      // Text that runs across the shape needs a box with swapped sides around the same centre. A
      // box of 80 by 40 at (-40, -20) becomes one of 40 by 80 at (-20, -40), which covers the
      // shape again once it is turned.
      const space = isAcross ? { x: box.y, y: box.x, width: height, height: width } : box;
      if (angle) context.rotate(angle * RADIANS);
      withClip(context, space, () =>
        paintContent(content, textBox?.isWhite ? "#000000" : fill && shapeColorToCss(fill, node)),
      );
    }
    context.restore();
  }
}

function paintShape(context: DrawingContext, { node, content }: ShapeLayout, box: Box): void {
  // Here the name refers to the letters of the shape and hides the constant with the drawing
  // sizes, which paintLettering uses.
  const { geometry, fill, lettering, outline } = node.shape;
  // Letters without a fill are painted in the colour of their outline.
  const lineWidth = lettering && outline ? applyOutlineStyle(context, outline, node) : 0;
  // This comes after the outline style, so that the shape's own fill colour wins for letters that
  // have both.
  if (fill) {
    context.fillStyle = shapeColorToCss(fill, node);
    context.globalAlpha = fill.opacity ?? 1;
  }
  if (lettering) paintLettering(context, lettering, box, lineWidth);
  else if (geometry || content || node.embed) paintBody(context, node, box);
  else paintPlaceholder(context, box);
}

function paintBody(context: DrawingContext, node: ShapeNode, box: Box): void {
  const { geometry, fill, outline } = node.shape;
  trace(context, geometry, box);
  // With the even-odd rule, a path inside another one leaves a hole.
  if (fill) context.fill("evenodd");
  if (node.embed) {
    // The picture is cropped to the path that was just traced. The clip has to end before the
    // outline is painted, or the outer half of the line would be cut off.
    context.save();
    context.clip();
    paintPicture(context, node, box);
    context.restore();
  }
  if (outline) paintOutline(context, outline, node, box);
}

/**
 * Makes the outline of a shape the current path. An unknown shape becomes a rectangle, because its text needs a
 * background.
 */
function trace(context: DrawingContext, geometry: ShapeGeometry | undefined, box: Box): void {
  const { x, y, width, height } = box;
  context.beginPath();
  if (!geometry) context.rect(x, y, width, height);
  else if ("cornerRadius" in geometry) {
    // The radius is a share of the shorter side and at most half of it: in a box of 80 by 40, 0.25
    // gives 10 and 0.9 gives 20. Negative values become 0, because a canvas rejects them.
    const radius = Math.min(geometry.cornerRadius, 0.5) * Math.min(width, height);
    context.roundRect(x, y, width, height, Math.max(0, radius));
  } else {
    for (const [kind, ...shares] of geometry.path) {
      const [a = 0, b = 0, c = 0, d = 0, e = 0, f = 0] = toPoints(shares, box);
      if (kind === "move") context.moveTo(a, b);
      else if (kind === "line") context.lineTo(a, b);
      else if (kind === "curve") context.bezierCurveTo(a, b, c, d, e, f);
      else context.closePath();
    }
  }
}

/** Converts alternating x and y shares of a box into coordinates. */
function toPoints(shares: readonly number[], { x, y, width, height }: Box): number[] {
  // In a box of 80 by 40 at (-40, -20), the shares 0.5 and 1 become the point (0, 20).
  return shares.map((share, at) => (at % 2 ? y + share * height : x + share * width));
}

function paintOutline(context: DrawingContext, outline: ShapeOutline, node: ShapeNode, box: Box): void {
  const { geometry } = node.shape;
  const width = applyOutlineStyle(context, outline, node);
  trace(context, geometry, box);
  context.stroke();
  // Only an open path has ends for arrows.
  if (!geometry || !("path" in geometry) || geometry.path.at(-1)?.[0] === "close") return;
  const points = geometry.path.flatMap(([, ...shares]) => toPoints(shares, box));
  // The first two points give the direction of the start arrow, and the last two that of the end
  // arrow. For a curve, the neighbour of an end point is a control point, so the arrow follows the
  // tangent.
  const [x = 0, y = 0, nextX = 0, nextY = 0] = points;
  if (outline.hasStartArrow) paintArrow(context, [nextX, nextY, x, y], width);
  if (outline.hasEndArrow) paintArrow(context, points.slice(-4), width);
}

function paintArrow(context: DrawingContext, [fromX = 0, fromY = 0, x = 0, y = 0]: number[], lineWidth: number): void {
  // The arrow is at least 7.5 long, so that it stays visible on thin lines. Its tip extends one
  // line width beyond the end point and covers the blunt end of the line.
  const size = 3 * Math.max(lineWidth, 2.5);
  context.save();
  context.translate(x, y);
  context.rotate(Math.atan2(y - fromY, x - fromX));
  context.beginPath();
  context.moveTo(lineWidth, 0);
  context.lineTo(lineWidth - size, size / 2);
  context.lineTo(lineWidth - size, -size / 2);
  context.fill();
  context.restore();
}

function paintLettering(
  context: DrawingContext,
  { text, family }: NonNullable<Shape["lettering"]>,
  box: Box,
  lineWidth: number,
): void {
  const { size, above, below } = lettering;
  const font = buildFontString(family, size, "normal", "normal", "normal", true, true);
  const width = textMeasurer.widthInFont(text, font);
  // Text without a width can't be stretched and would cause a division by zero below.
  if (!width) return;
  context.translate(box.x, box.y);
  const [across, down] = [box.width / width, box.height / (above + below)];
  context.scale(across, down);
  // Scaling also affects the outline, so its width is divided by the mean scale. Text that is 200
  // wide in a box of 100 by 45 is scaled by 0.5 both ways, and a line of 1 is set to 2 to appear
  // as 1.
  context.lineWidth = lineWidth / Math.sqrt(across * down);
  context.drawText(text, 0, above, width, font, 0, lineWidth > 0);
}

function paintPlaceholder(context: DrawingContext, { x, y, width, height }: Box): void {
  context.fillStyle = placeholder.fill;
  context.fillRect(x, y, width, height);
  context.strokeStyle = placeholder.outline;
  context.lineWidth = 1;
  context.strokeRect(x, y, width, height);
}
