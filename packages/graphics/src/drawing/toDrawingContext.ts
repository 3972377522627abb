/*
 * Turns a canvas context into a drawing context by defining the missing members on the object
 * itself, so the caller's context is changed and returned.
 */
import { fontRegistry } from "../fonts/registry/FontRegistry.ts";
import { prepareTextContext, setLetterSpacing } from "../text/prepareTextContext.ts";
import type { DrawingContext, Picture } from "./DrawingContext.ts";

/** The members of a drawing context that canvases lack. */
const additions = {
  drawText(
    this: CanvasRenderingContext2D,
    text: string,
    x: number,
    baselineY: number,
    _width: number,
    fontString: string,
    spacing = 0,
    outlined = false,
  ) {
    this.font = fontString;
    const stretch = fontRegistry.stretchOf(fontString);
    // The scaling below also stretches the spacing, so it is divided first: at a stretch of 0.5, a
    // spacing of 1 is set as 2.
    setLetterSpacing(this, spacing / stretch);
    if (stretch !== 1) {
      this.save();
      this.scale(stretch, 1);
    }
    this.fillText(text, x / stretch, baselineY);
    if (outlined) this.strokeText(text, x / stretch, baselineY);
    if (stretch !== 1) this.restore();
  },
  drawPicture(
    this: CanvasRenderingContext2D,
    { content }: Picture,
    x: number,
    y: number,
    width: number,
    height: number,
  ) {
    if (content) this.drawImage(content, x, y, width, height);
  },
  addLink() {},
  get pixelSize() {
    // This is the length of a transformed horizontal unit, so rotation doesn't matter: a = 0 and b
    // = 2 give 0.5, just like a = 2 and b = 0.
    const { a, b } = (this as unknown as CanvasRenderingContext2D).getTransform();
    return 1 / Math.hypot(a, b);
  },
};

/**
 * Prepares a canvas for painting pages. Resizing a canvas resets some of its settings, so call this again afterwards.
 */
export function toDrawingContext(context: CanvasRenderingContext2D): DrawingContext {
  prepareTextContext(context);
  context.imageSmoothingQuality = "high";
  // Copying descriptors keeps `pixelSize` a getter that follows the current transformation, while
  // `Object.assign` would read it at once. The properties stay configurable, so a repeated call
  // can define them again.
  return Object.defineProperties(context, Object.getOwnPropertyDescriptors(additions)) as unknown as DrawingContext;
}
