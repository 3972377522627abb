import {
  type DrawingContext,
  getFontSizeForDisplay,
  paintRule,
  pointsToPixels,
  stripesOf,
  textMeasurer,
  totalWidthOf,
} from "@zorvy/graphics";
import type { TabPiece, TextPiece } from "@zorvy/mapper";
import { textColor } from "./textColor.ts";

/**
 * Fractions of the font size: the width of a line, the distance from the baseline down to an underline, and the
 * distance from the baseline up to the middle of lowercase letters.
 */
const LINE_WIDTH = 0.055;
const UNDERLINE_OFFSET = 0.09;
const STRIKETHROUGH_OFFSET = 0.27;

/** The underlines that aren't a single plain line, as a kind of rule and a multiple of the plain width. */
const underlines: Record<string, readonly [kind: string, weight: number] | undefined> = {
  double: ["double", 0.7],
  thick: ["single", 2],
  dotted: ["dotted", 1],
  dottedHeavy: ["dotted", 2],
  dash: ["dashed", 1],
  dashedHeavy: ["dashed", 2],
  dashLong: ["dashLong", 1],
  dashLongHeavy: ["dashLong", 2],
  dotDash: ["dotDash", 1],
  dashDotHeavy: ["dotDash", 2],
  dotDotDash: ["dotDotDash", 1],
  dashDotDotHeavy: ["dotDotDash", 2],
  wave: ["wave", 1],
  wavyHeavy: ["wave", 2],
  wavyDouble: ["doubleWave", 0.7],
};

/** Paints the underline and the strikethrough of a piece, including those that mark it as inserted or deleted. */
export function paintUnderlineAndStrikethrough(
  context: DrawingContext,
  piece: TextPiece | TabPiece,
  x: number,
  baseline: number,
  width: number,
  backdrop: string | undefined,
): void {
  const { formatting, node } = piece;
  const underline = shown(formatting.underline?.val) ?? (node?.effectiveIns && "single");
  const strike = shown(formatting.strike) ?? (node?.effectiveDel && "sng");
  if (!underline && !strike) return;
  const color = textColor(piece, backdrop);
  const rise = piece.kind === "text" ? piece.rise : 0;
  if (underline) {
    const size = pointsToPixels(formatting.fontSize);
    const [kind, weight] = underlines[underline] ?? ["single", 1];
    const rule = { kind, color: formatting.underline?.value ?? color, width: size * LINE_WIDTH * weight };
    // The line isn't moved for superscript text, but it is moved down for subscript text.
    const y = baseline - Math.min(formatting.position, rise) + Math.max(size * UNDERLINE_OFFSET, context.pixelSize);
    for (const [from, to] of underline === "words" ? wordsOf(piece) : [[0, width] as const]) {
      paintRule(context, rule, "horizontal", y, x + from, x + to);
    }
  }
  if (strike) {
    const size = pointsToPixels(getFontSizeForDisplay(formatting));
    const rule = { kind: strike === "dbl" ? "double" : "single", color, width: size * LINE_WIDTH };
    const y = baseline - rise - size * STRIKETHROUGH_OFFSET - totalWidthOf(stripesOf(rule, context.pixelSize)) / 2;
    paintRule(context, rule, "horizontal", y, x, x + width);
  }
}

function shown(kind: string | undefined): string | undefined {
  return kind === "none" ? undefined : kind;
}

/** Returns the start and the end of each word in a piece. */
function* wordsOf(piece: TextPiece | TabPiece): Iterable<readonly [from: number, to: number]> {
  if (piece.kind === "tab") return;
  const space = textMeasurer.widthOf(" ", piece.formatting) + piece.wordSpacing;
  let x = 0;
  for (const word of piece.text.split(" ")) {
    const width = textMeasurer.widthOf(word, piece.formatting);
    yield [x, x + width];
    x += width + space;
  }
}
