import { buildFontString, textMeasurer } from "@zorvy/graphics";
import type { FontNode } from "@zorvy/workbook";
import { clampFontSize } from "./clampFontSize.ts";

/** What the sizes of a sheet's lines count on: the workbook's default font. */
export interface FontUnits {
  /** Of a digit, in whole pixels. Columns are as wide as so many of them. */
  readonly digitWidth: number;
  /** In pixels: how high a row is of which the file says nothing. */
  readonly rowHeight: number;
}

/** How much higher a row is than its text, in pixels. */
export const ROW_PADDING = 2;

export function fontUnitsOf({ name: fontFamily = "", sz = 11 }: FontNode): FontUnits {
  const fontString = buildFontString(fontFamily, clampFontSize(sz), "normal", "normal", "normal", false, true);
  const look = { fontFamily, fontString, fontStringWithoutVertAlign: fontString, vertAlign: "baseline" };
  const { width, lineSpacing } = textMeasurer.measure("0", look);
  return { digitWidth: Math.max(Math.round(width), 1), rowHeight: Math.round(lineSpacing) + ROW_PADDING };
}
