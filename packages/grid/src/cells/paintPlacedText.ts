import { type DrawingContext, snapToPixel, snapWidthToPixels, withClip } from "@zorvy/graphics";
import type { TextPiece } from "../text/breakCellTextIntoLines.ts";
import { widthInCellFont } from "../text/CellFont.ts";
import type { PlacedLine, PlacedText } from "./placeText.ts";

/** In characters. Shorter text is always painted completely. */
const LONG_TEXT = 1000;
/** The smallest width of a character, in pixels. */
const MIN_CHARACTER_WIDTH = 0.5;

/** Paints text. Characters that are certainly to the right of `sightEnd` may be left out. */
export function paintPlacedText(
  context: DrawingContext,
  text: PlacedText,
  pixelSize: number,
  sightEnd = Number.POSITIVE_INFINITY,
): void {
  const { lines, clip, turn } = text;
  if (clip) {
    const end = Math.min(clip.x + clip.width, sightEnd);
    withClip(context, clip, () => paintPlacedText(context, { ...text, clip: undefined }, pixelSize, end));
    return;
  }
  if (!turn) {
    for (const line of lines) paintLine(context, line, pixelSize, sightEnd);
    return;
  }
  context.save();
  context.translate(turn.x, turn.y);
  if (turn.degrees) context.rotate((-turn.degrees * Math.PI) / 180);
  if (turn.scale !== 1) context.scale(turn.scale, turn.scale);
  for (const line of lines) paintLine(context, line, 0);
  context.restore();
}

/** Baselines are aligned to pixels, which makes the text sharper. */
function paintLine(
  context: DrawingContext,
  { line, x, baseline }: PlacedLine,
  pixelSize: number,
  sightEnd = Number.POSITIVE_INFINITY,
): void {
  const y = snapToPixel(baseline, pixelSize);
  for (const whole of line.pieces) {
    const piece = visiblePart(whole, sightEnd - x - whole.x);
    const { text, font, width } = piece;
    context.fillStyle = font.color;
    context.drawText(text, x + piece.x, y - font.raise, width, font.fontString);
    if (font.isStruck || font.underline !== "none") paintStrokes(context, piece, x + piece.x, y, pixelSize);
  }
}

/**
 * Cuts off the invisible end of a very long text, which a PDF file would otherwise repeat on every page that it
 * reaches.
 */
function visiblePart(piece: TextPiece, space: number): TextPiece {
  const most = Math.max(space / MIN_CHARACTER_WIDTH, LONG_TEXT);
  if (piece.text.length <= most) return piece;
  const text = piece.text.slice(0, most);
  return { ...piece, text, width: widthInCellFont(text, piece.font) };
}

function paintStrokes(
  context: DrawingContext,
  { font, width }: TextPiece,
  x: number,
  y: number,
  pixelSize: number,
): void {
  const thickness = snapWidthToPixels(font.size / 16, pixelSize);
  const stroke = (at: number) => context.fillRect(x, snapToPixel(at, pixelSize), width, thickness);
  if (font.isStruck) stroke(y - font.raise - font.size * 0.27);
  if (font.underline === "none") return;
  stroke(y + thickness);
  if (font.underline === "double") stroke(y + 3 * thickness);
}
