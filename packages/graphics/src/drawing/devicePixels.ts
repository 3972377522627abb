import type { DrawingContext } from "./DrawingContext.ts";

/** The nearest place between two pixels of the device: an edge that lies there is sharp. Paper has no pixels. */
export function snap(place: number, pixelSize: number): number {
  return pixelSize ? Math.round(place / pixelSize) * pixelSize : place;
}

/** A line's width in whole pixels of the device, and never none: lines of one width look alike wherever they lie. */
export function snapWidth(width: number, pixelSize: number): number {
  return Math.max(pixelSize, snap(width, pixelSize));
}

/** Fills a rectangle with sharp edges, so that no seam shows between it and its neighbours. */
export function fillBox(
  context: DrawingContext,
  color: string,
  x: number,
  y: number,
  width: number,
  height: number,
): void {
  const { pixelSize } = context;
  const [left, top] = [snap(x, pixelSize), snap(y, pixelSize)];
  context.fillStyle = color;
  context.fillRect(left, top, snap(x + width, pixelSize) - left, snap(y + height, pixelSize) - top);
}
