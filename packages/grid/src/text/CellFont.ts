import { buildFontString, getFontSizeForDisplay, pointsToPixels, textMeasurer, toPlainSigns } from "@zorvy/graphics";
import { clampFontSize } from "../geometry/clampFontSize.ts";

/** What a text of a sheet looks like. */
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

/** The look of a text with what drawing it takes, in pixels at zoom 1. */
export interface CellFont extends CellFontStyle {
  readonly fontString: string;
  /** The size of its letters. */
  readonly size: number;
  /** How far raised letters stand above the line, and lowered ones below it. */
  readonly raise: number;
  readonly descent: number;
  /** From one line to the next. */
  readonly lineHeight: number;
  /** How wide a digit is in whole pixels, as the widths of columns count it, against the real one. Never above 1. */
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
  const look = { fontFamily, fontString, fontStringWithoutVertAlign, vertAlign };
  const { baselineY, anchorBaselineY, fontDescent, lineSpacing } = textMeasurer.measure("", look);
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

/** The width of a text that has been made of signs that fonts can draw. */
export function widthInCellFont(text: string, { fontString }: CellFont): number {
  return textMeasurer.widthInFont(text, fontString);
}

/** Letters of the symbol fonts are drawn as the signs that they stand for. */
export function toDrawnText(text: string, { fontFamily }: CellFont): string {
  return toPlainSigns(text, fontFamily);
}
