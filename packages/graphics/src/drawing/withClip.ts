import type { Box } from "./Box.ts";
import type { DrawingContext } from "./DrawingContext.ts";

/** Runs `paint`, and clips everything that it draws to a rectangle. */
export function withClip(context: DrawingContext, { x, y, width, height }: Box, paint: () => void): void {
  context.save();
  context.beginPath();
  context.rect(x, y, width, height);
  context.clip();
  paint();
  context.restore();
}
