import { type DrawingContext, fillBox, paintText, textMeasurer } from "@zorvy/graphics";
import type { LineLayout, LinePiece, TabPiece, TextPiece } from "@zorvy/mapper";
import { compareStructural } from "@zorvy/signals";
import { ComplexFieldHyperlink, TreePictureNode } from "@zorvy/zizove";
import { BorderGrid, type BorderOffsets } from "./BorderGrid.ts";
import { paintInlinePicture } from "./paintPicture.ts";
import { paintUnderlineAndStrikethrough } from "./paintUnderlineAndStrikethrough.ts";
import { textColor } from "./textColor.ts";

const leaders: Record<string, string | undefined> = {
  dot: ".",
  hyphen: "-",
  underscore: "_",
  heavy: "_",
  middleDot: "·",
};

/** More characters than fit on any page. Damaged files may contain extremely wide tabs. */
const MAX_LEADERS = 5000;

/**
 * The border of a text doesn't change the size of its line. It is painted outside the text on the left and the right,
 * and inside the line at the top and the bottom.
 */
const aroundText: BorderOffsets = { left: 1, top: 0, right: 0, bottom: 1 };

/**
 * Paints a line whose content starts at `x`: first the backgrounds, then all text without interruption, and then
 * underlines and strikethroughs.
 */
export function paintLine(context: DrawingContext, line: LineLayout, x: number, top: number, backdrop?: string): void {
  const { pieces, ascent, descent } = line;
  const baseline = top + line.baseline;
  // The spaces at the end of a line extend into the margin and aren't displayed.
  const shownWidth = (piece: LinePiece) => Math.min(piece.width, line.width - piece.x);
  for (const piece of pieces) {
    const fill = hasText(piece) && shownWidth(piece) > 0 && piece.formatting.shd?.value;
    if (fill) fillBox(context, fill, x + piece.x, baseline - ascent, shownWidth(piece), ascent + descent);
  }
  for (const piece of pieces) {
    if (hasText(piece)) {
      context.fillStyle = textColor(piece, backdrop);
      if (piece.kind === "text") paintWords(context, piece, x + piece.x, baseline - piece.rise);
      else paintLeader(context, piece, x + piece.x, baseline);
    } else if (piece.kind === "picture" && TreePictureNode.is(piece.node)) {
      const { width, height } = piece;
      paintInlinePicture(context, piece.node, { x: x + piece.x, y: baseline - height, width, height });
    } else if (piece.kind === "equation") piece.equation.paint(context, x + piece.x, baseline);
  }
  for (const piece of pieces) {
    const width = shownWidth(piece);
    if (width <= 0) continue;
    if (hasText(piece)) paintUnderlineAndStrikethrough(context, piece, x + piece.x, baseline, width, backdrop);
    const address = addressOf(piece);
    if (address) context.addLink(x + piece.x, top, width, line.height, address);
  }
  paintTextBorders(context, line, x, baseline);
}

/** Paints one box around adjacent runs with the same border, even if their other formatting differs. */
function paintTextBorders(context: DrawingContext, line: LineLayout, x: number, baseline: number): void {
  const { pieces, ascent, descent } = line;
  const borderOf = (piece: LinePiece | undefined) => (piece && hasText(piece) ? piece.formatting.border : undefined);
  let from: number | undefined;
  for (const [index, piece] of pieces.entries()) {
    const border = borderOf(piece);
    if (!border) continue;
    from ??= piece.x;
    if (compareStructural(border, borderOf(pieces[index + 1]))) continue;
    const width = Math.min(piece.x + piece.width, line.width) - from;
    const box = { x: x + from, y: baseline - ascent, width, height: ascent + descent };
    const borders = { left: border, top: border, right: border, bottom: border };
    if (width > 0) new BorderGrid(context).add(box, borders, aroundText).paint();
    from = undefined;
  }
}

function hasText(piece: LinePiece): piece is TextPiece | TabPiece {
  return piece.kind === "text" || piece.kind === "tab";
}

function paintWords(context: DrawingContext, { text, formatting, wordSpacing }: TextPiece, x: number, y: number): void {
  if (!wordSpacing) {
    paintText(context, text, x, y, formatting);
    return;
  }
  for (const word of text.split(/(?<= )/)) x += paintText(context, word, x, y, formatting) + wordSpacing;
}

/**
 * Dots are aligned to the end of the tab, so that they form columns in a table of contents. Underscores are joined into
 * one line.
 */
function paintLeader(context: DrawingContext, { leader, formatting, width }: TabPiece, x: number, y: number): void {
  const character = leader && leaders[leader];
  const step = character ? textMeasurer.widthOf(character, formatting) : 0;
  if (!character || step <= 0 || width < step) return;
  const count = Math.min(Math.floor(width / step), MAX_LEADERS);
  if (character !== "_") paintText(context, character.repeat(count), x + width - count * step, y, formatting);
  else {
    const spacing = (formatting.spacing ?? 0) + (width - step) / count - step;
    paintText(context, character.repeat(count + 1), x, y, { ...formatting, spacing });
  }
}

/** Returns the address that a piece links to. For a bookmark in the document, this is `#` followed by its name. */
function addressOf({ node }: LinePiece): string | undefined {
  if (!node?.hasAnchorMeta) return undefined;
  const link = node.anchorMeta.findRef((anchor) => anchor instanceof ComplexFieldHyperlink);
  const [address, anchor] = [link?.getLink(), link?.getAnchor()];
  return anchor ? `${address ?? ""}#${anchor}` : address;
}
