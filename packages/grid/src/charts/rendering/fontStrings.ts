import { unitRatios } from "@zorvy/utils";
import { clampFontSize } from "../../geometry/clampFontSize.ts";
import type { RunFont } from "../reading/chartText.ts";

const LINE_HEIGHT = 1.2;

/** In pixels. */
export function fontSizeInPixels({ size }: RunFont): number {
  return clampFontSize(size) * unitRatios.pixelsPerPoint;
}

/** Distance between two lines of text, in pixels. */
export function lineHeightOf(font: RunFont): number {
  return fontSizeInPixels(font) * LINE_HEIGHT;
}

/** Returns the font as a canvas expects it. */
export function toFontString(font: RunFont): string {
  const { weight, style, size, family } = toChartFont(font).font;
  return `${style} ${weight} ${size}px ${family}`;
}

/** Returns the font and its colour as the chart library expects them. */
export function toChartFont(font: RunFont) {
  const { family, isBold, isItalic, color } = font;
  const weight = isBold ? ("bold" as const) : ("normal" as const);
  const style = isItalic ? ("italic" as const) : ("normal" as const);
  return { color, font: { family: JSON.stringify(family), size: fontSizeInPixels(font), weight, style } };
}
