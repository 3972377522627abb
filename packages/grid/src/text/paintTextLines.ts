/*
 * Draws text that is already wrapped and placed. A clip is set up first, then a turn, and the
 * lines are painted inside both. Each piece draws its letters before its strokes, relative to the
 * snapped baseline of its line.
 */
import { clipped, type DrawingContext, snap, snapWidth } from "@zorvy/graphics";
import type { PlacedLine, PlacedText } from "../cells/placeText.ts";
import type { TextPiece } from "./breakCellTextIntoLines.ts";

/** Paints a text at its place. */
export function paintPlacedText(context: DrawingContext, text: PlacedText, pixelSize: number): void {
  const { lines, clip, turn } = text;
  if (clip) {
    // The nested call gets no clip, so it goes on to paint.
    clipped(context, clip, () => paintPlacedText(context, { ...text, clip: undefined }, pixelSize));
    return;
  }
  if (!turn) {
    for (const line of lines) paintLine(context, line, pixelSize);
    return;
  }
  context.save();
  context.translate(turn.x, turn.y);
  // Canvas angles run clockwise on screen, so positive degrees turn the text counterclockwise.
  if (turn.degrees) context.rotate((-turn.degrees * Math.PI) / 180);
  if (turn.scale !== 1) context.scale(turn.scale, turn.scale);
  for (const line of lines) paintLine(context, line, 0);
  context.restore();
}

/** Letters that stand on a row of pixels are sharper. */
function paintLine(context: DrawingContext, { line, x, baseline }: PlacedLine, pixelSize: number): void {
  const y = snap(baseline, pixelSize);
  for (const piece of line.pieces) {
    const { text, font, width } = piece;
    context.fillStyle = font.color;
    context.drawText(text, x + piece.x, y - font.raise, width, font.fontString);
    if (font.isStruck || font.underline !== "none") paintStrokes(context, piece, x + piece.x, y, pixelSize);
  }
}

function paintStrokes(
  context: DrawingContext,
  { font, width }: TextPiece,
  x: number,
  y: number,
  pixelSize: number,
): void {
  const thickness = snapWidth(font.size / 16, pixelSize);
  const stroke = (at: number) => context.fillRect(x, snap(at, pixelSize), width, thickness);
  // Moves with raised text, whereas underlines stay at the baseline of the line.
  if (font.isStruck) stroke(y - font.raise - font.size * 0.27);
  if (font.underline === "none") return;
  stroke(y + thickness);
  // With a thickness of 1 and y at 20, the strokes begin at 21 and 23, one thickness apart.
  if (font.underline === "double") stroke(y + 3 * thickness);
}
