import { unitRatios } from "@zorvy/utils";

/** The font of text without font attributes. */
export const defaultFontFamily = "Arimo";
export const defaultFontSize = 11;
export const defaultTextColor = "#000000";

/**
 * Returns a CSS font string for canvases and `FontFaceSet`: "italic bold 12pt Arimo". `size` is in points unless
 * `sizeIsPx` is set, and is written in points unless `outputPx` is set.
 */
export function buildFontString(
  family: string,
  size: number,
  style = "normal",
  weight = "normal",
  variant = "normal",
  sizeIsPx = false,
  outputPx = false,
): string {
  const words = [style, variant, weight].filter((word) => word !== "normal");
  const written = sizeIsPx === outputPx ? size : outputPx ? pointsToPixels(size) : pixelsToPoints(size);
  words.push(`${written}${outputPx ? "px" : "pt"}`, quoteFamily(family));
  return words.join(" ");
}

export function pointsToPixels(points: number): number {
  return points * unitRatios.pixelsPerPoint;
}

export function pixelsToPoints(pixels: number): number {
  return pixels / unitRatios.pixelsPerPoint;
}

/** A canvas ignores a font whose family name is neither a plain identifier nor quoted, and keeps the previous one. */
function quoteFamily(family: string): string {
  if (/^-?[\p{L}_][\p{L}\p{N}_-]*$/u.test(family)) return family;
  return `"${family.replace(/["\\]/g, "\\$&")}"`;
}
