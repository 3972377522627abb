/**
 * In pixels. Images aren't stored in a higher resolution, and a chart on a larger canvas takes hundreds of megabytes.
 */
const MAX_SIDE = 2560;

/** Returns the canvas pixels per pixel of a drawing: `wanted`, unless the canvas would be too large. */
export function limitPixelRatio(
  wanted: number,
  { width, height }: { readonly width: number; readonly height: number },
) {
  return Math.min(wanted, MAX_SIDE / Math.max(width, height));
}
