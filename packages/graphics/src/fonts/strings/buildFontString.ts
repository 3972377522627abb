import { unitRatios } from "@zorvy/utils";

/** What text looks like that says nothing of its font. */
export const defaultFontFamily = "Arimo";
export const defaultFontSize = 11;
export const defaultTextColor = "#000000";

/**
 * The font as canvases and the page's font loading take it: "italic bold 12pt Arimo". The size is in points unless
 * `sizeIsPx`, and is written in points unless `outputPx`.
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

/** A canvas ignores a font whose family is neither one plain word nor in quotes, and goes on with the font before. */
function quoteFamily(family: string): string {
  if (/^-?[\p{L}_][\p{L}\p{N}_-]*$/u.test(family)) return family;
  return `"${family.replace(/["\\]/g, "\\$&")}"`;
}
