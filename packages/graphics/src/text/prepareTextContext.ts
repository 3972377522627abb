/** Too little to see, but any space between letters keeps a browser from joining them to ligatures. */
const NO_SPACE = "0.0001px";

/**
 * Makes a canvas draw text as word processors do: letter by letter, without kerning or ligatures, at exact places.
 * Lines that the author's program broke break there only so. A canvas forgets this when it gets another size.
 */
export function prepareTextContext(context: CanvasRenderingContext2D): void {
  context.fontKerning = "none";
  context.letterSpacing = NO_SPACE;
  context.textRendering = "geometricPrecision";
  context.textBaseline = "alphabetic";
  context.textAlign = "left";
}

/** Sets the space between the letters of the text that is drawn next, in pixels. */
export function setLetterSpacing(context: CanvasRenderingContext2D, spacing: number): void {
  context.letterSpacing = spacing ? `${spacing}px` : NO_SPACE;
}
