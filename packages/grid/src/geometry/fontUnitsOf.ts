import { buildFontString, textMeasurer } from "@zorvy/graphics";
import type { FontNode } from "@zorvy/workbook";
import { clampFontSize } from "./clampFontSize.ts";

/** Sizes that depend on the workbook's default font. */
export interface FontUnits {
  /** The width of a digit in whole pixels, which is the unit of column widths. */
  readonly digitWidth: number;
  /** The height of a row without an explicit height, in pixels. */
  readonly rowHeight: number;
}

/** Difference between the height of a row and its text, in pixels. */
export const ROW_PADDING = 2;

export function fontUnitsOf({ name: fontFamily = "", sz = 11 }: FontNode): FontUnits {
  const fontString = buildFontString(fontFamily, clampFontSize(sz), "normal", "normal", "normal", false, true);
  const fontStyle = { fontFamily, fontString, fontStringWithoutVertAlign: fontString, vertAlign: "baseline" };
  const { width, lineSpacing } = textMeasurer.measure("0", fontStyle);
  return { digitWidth: Math.max(Math.round(width), 1), rowHeight: Math.round(lineSpacing) + ROW_PADDING };
}
