/** Canvases that are clipped grow in steps of so many pixels. */
const STEP = 128;

/**
 * Gives a canvas room for an area in pixels of the device, and returns whether it has lost its picture by that. Another
 * size costs more than all that is painted then. So where the canvas is clipped by what holds it, it may be somewhat
 * too large.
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
