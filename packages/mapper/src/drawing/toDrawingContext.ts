import { prepareTextContext, setLetterSpacing } from "../text/prepareTextContext.ts";
import type { DrawingContext } from "./DrawingContext.ts";

/** What canvases lack of a drawing context. */
const additions = {
  drawText(
    this: CanvasRenderingContext2D,
    text: string,
    x: number,
    baselineY: number,
    _width: number,
    fontString: string,
    spacing = 0,
  ) {
    this.font = fontString;
    setLetterSpacing(this, spacing);
    this.fillText(text, x, baselineY);
  },
  addLink() {},
};

/** Makes a canvas fit for painting pages. It forgets half of it when it gets another size: ask again then. */
export function toDrawingContext(context: CanvasRenderingContext2D): DrawingContext {
  prepareTextContext(context);
  return Object.assign(context, additions) as DrawingContext;
}
