import {
  buildFontString,
  getFontSizeForDisplay,
  pointsToPixels,
  textMeasurer,
  toUnicodeSymbols,
} from "@zorvy/graphics";
import { clampFontSize } from "../geometry/clampFontSize.ts";

/** The font properties of text on a sheet. */
export interface CellFontStyle {
  readonly fontFamily: string;
  /** In points. */
  readonly fontSize: number;
  readonly color: string;
  readonly isBold: boolean;
  readonly isItalic: boolean;
  readonly isStruck: boolean;
  readonly underline: "none" | "single" | "double";
  readonly vertAlign: "baseline" | "superscript" | "subscript";
}

/** A font with everything that is needed to draw it, in pixels at zoom 1. */
export interface CellFont extends CellFontStyle {
  readonly fontString: string;
  /** The font size. */
  readonly size: number;
  /** Distance of superscript above the baseline, or negative for subscript. */
  readonly raise: number;
  readonly descent: number;
  /** Distance between two lines. */
  readonly lineHeight: number;
  /** The width of a digit in whole pixels, on which column widths are based, relative to its real width. At most 1. */
  readonly digitShare: number;
}

export function buildCellFont(style: CellFontStyle): CellFont {
  const fontSize = clampFontSize(style.fontSize);
  const { fontFamily, isBold, isItalic, vertAlign } = style;
  const stringOf = (size: number) =>
    buildFontString(fontFamily, size, isItalic ? "italic" : "normal", isBold ? "bold" : "normal", "normal", true, true);
  const fullSize = pointsToPixels(fontSize);
  const size = getFontSizeForDisplay({ fontSize: fullSize, vertAlign });
  const [fontString, fontStringWithoutVertAlign] = [stringOf(size), stringOf(fullSize)];
  const fontStyle = { fontFamily, fontString, fontStringWithoutVertAlign, vertAlign };
  const { baselineY, anchorBaselineY, fontDescent, lineSpacing } = textMeasurer.measure("", fontStyle);
  const digit = textMeasurer.widthInFont("0", fontString);
  return {
    ...style,
    fontSize,
    fontString,
    size,
    raise: anchorBaselineY - baselineY,
    descent: fontDescent,
    lineHeight: lineSpacing,
    digitShare: Math.min(Math.round(digit) / digit || 1, 1),
  };
}

/** Returns the width of `text` after `toDrawnText`. */
export function widthInCellFont(text: string, { fontString }: CellFont): number {
  return textMeasurer.widthInFont(text, fontString);
}

/** Replaces the characters of symbol fonts with the Unicode characters that they show. */
export function toDrawnText(text: string, { fontFamily }: CellFont): string {
  return toUnicodeSymbols(text, fontFamily);
}
