import type { DrawingContext } from "./DrawingContext.ts";

/** Rounds a position to the nearest boundary between device pixels, where edges are sharp. Paper has no pixels. */
export function snapToPixel(place: number, pixelSize: number): number {
  return pixelSize ? Math.round(place / pixelSize) * pixelSize : place;
}

/**
 * Rounds the width of a line to whole device pixels, but at least one, so that equal lines look the same everywhere.
 */
export function snapWidthToPixels(width: number, pixelSize: number): number {
  return Math.max(pixelSize, snapToPixel(width, pixelSize));
}

/** Fills a rectangle with sharp edges, so that there is no gap between adjacent ones. */
export function fillBox(
  context: DrawingContext,
  color: string,
  x: number,
  y: number,
  width: number,
  height: number,
): void {
  const { pixelSize } = context;
  const [left, top] = [snapToPixel(x, pixelSize), snapToPixel(y, pixelSize)];
  context.fillStyle = color;
  context.fillRect(left, top, snapToPixel(x + width, pixelSize) - left, snapToPixel(y + height, pixelSize) - top);
}
