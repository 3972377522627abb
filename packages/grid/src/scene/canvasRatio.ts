/** Images are never finer than this, and a chart on a larger canvas takes hundreds of megabytes. */
const LONGEST_SIDE = 2560;

/** How many pixels a canvas has for each one of a drawing, if so many are wanted. */
export function canvasRatio(wanted: number, { width, height }: { readonly width: number; readonly height: number }) {
  return Math.min(wanted, LONGEST_SIDE / Math.max(width, height));
}
