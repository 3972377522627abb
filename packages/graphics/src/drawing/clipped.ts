import type { Box } from "./Box.ts";
import type { DrawingContext } from "./DrawingContext.ts";

/** Paints what `paint` draws inside a rectangle, and nothing of the rest. */
export function clipped(context: DrawingContext, { x, y, width, height }: Box, paint: () => void): void {
  context.save();
  context.beginPath();
  context.rect(x, y, width, height);
  context.clip();
  paint();
  context.restore();
}
