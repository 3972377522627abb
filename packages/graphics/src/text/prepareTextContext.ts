/** Invisibly small, but any letter spacing prevents browsers from using ligatures. */
const NO_SPACE = "0.0001px";

/**
 * Makes a canvas draw text like word processors: without kerning, ligatures and rounding, which line breaks as in the
 * author's program require. Resizing a canvas resets these settings.
 */
export function prepareTextContext(context: CanvasRenderingContext2D): void {
  context.fontKerning = "none";
  context.letterSpacing = NO_SPACE;
  context.textRendering = "geometricPrecision";
  context.textBaseline = "alphabetic";
  context.textAlign = "left";
}

/** Sets the letter spacing of subsequent text, in pixels. */
export function setLetterSpacing(context: CanvasRenderingContext2D, spacing: number): void {
  context.letterSpacing = spacing ? `${spacing}px` : NO_SPACE;
}
