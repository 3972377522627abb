/** The size of clipped canvases grows in steps of this many pixels. */
const STEP = 128;

/**
 * Fits the size of a canvas to an area in pixels of the device. Returns whether that has cleared the canvas. Resizing
 * costs more than painting, so a canvas that its parent clips may be larger than necessary.
 */
export function fitCanvas(
  canvas: HTMLCanvasElement,
  width: number,
  height: number,
  pixelRatio: number,
  isClipped: boolean,
): boolean {
  const step = isClipped ? STEP : 1;
  const spare = isClipped ? 4 * STEP : 0;
  const fits = (size: number, wanted: number) => size >= wanted && size <= wanted + spare;
  const ratio = `${pixelRatio}`;
  if (fits(canvas.width, width) && fits(canvas.height, height) && canvas.dataset.ratio === ratio) return false;
  canvas.dataset.ratio = ratio;
  canvas.width = Math.ceil(width / step) * step;
  canvas.height = Math.ceil(height / step) * step;
  Object.assign(canvas.style, { width: `${canvas.width / pixelRatio}px`, height: `${canvas.height / pixelRatio}px` });
  return true;
}
