/*
 * Paints a run of text piece by piece, and measures each piece in the same font string with which
 * it is drawn, so that the next one starts where it ends. A horizontal stretch is handled first,
 * by a recursive call in a scaled context. Symbol adjustments, capitals and the font size follow
 * in the inner call.
 */
import { toUppercase } from "@zorvy/i18n";
import { findSymbolAdjustment, toUnicodeSymbols } from "../fonts/catalogue/symbolFamilies.ts";
import { buildFontString } from "../fonts/strings/buildFontString.ts";
import { parseFontString } from "../fonts/strings/parseFontString.ts";
import { type TextSizeAttributes, textMeasurer } from "../text/LayoutTextMeasurer.ts";
import { splitSmallCaps } from "../text/splitSmallCaps.ts";
import type { DrawingContext } from "./DrawingContext.ts";

/**
 * Draws text as it was measured, in the colour of `fillStyle`. `baselineY` must be the measured one, which is higher
 * than that of the line for superscript text. Returns the width.
 */
export function paintText(
  context: DrawingContext,
  text: string,
  x: number,
  baselineY: number,
  look: TextSizeAttributes,
  scale = 1,
): number {
  const { fontFamily, fontString, caps, lang, spacing = 0, stretch } = look;
  if (stretch) {
    context.save();
    context.scale(stretch, 1);
    // The scaled context multiplies horizontal lengths, so `x` and the spacing are divided
    // beforehand: at a stretch of 0.8, 80 is passed as 100 and lands at 80 again. Without
    // `stretch`, the inner call can't recurse again.
    const plain = { ...look, stretch: undefined, spacing: spacing / stretch };
    const width = paintText(context, text, x / stretch, baselineY, plain, scale);
    context.restore();
    return width * stretch;
  }
  text = toUnicodeSymbols(text, fontFamily);
  const fit = findSymbolAdjustment(text, fontFamily);
  if (fit) {
    // The drop is relative to the font size without the symbol's own scale, so it must be added
    // before `scale` changes.
    baselineY += fit.drop * scale * parseFontString(fontString, true).size;
    scale *= fit.scale;
  }
  const pieces =
    caps === "small"
      ? splitSmallCaps(text, lang)
      : [{ text: caps === "normal" ? toUppercase(text, lang) : text, scale: 1 }];
  let at = x;
  for (const piece of pieces) {
    const font = scaleFontString(fontString, scale * piece.scale);
    // Spacing follows `scale` but not `piece.scale`. It counts for each UTF-16 unit, including the
    // last: 3 units with a spacing of 0.5 at scale 2 add 3.
    const width = textMeasurer.widthInFont(piece.text, font) + spacing * scale * piece.text.length;
    context.drawText(piece.text, at, baselineY, width, font, spacing * scale);
    at += width;
  }
  return at - x;
}

function scaleFontString(fontString: string, scale: number): string {
  if (scale === 1) return fontString;
  const { name, size, style, weight } = parseFontString(fontString, true);
  return buildFontString(name, size * scale, style, weight, "normal", true, true);
}
