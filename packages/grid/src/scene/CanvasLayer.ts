import { type DrawingContext, type Size, toDrawingContext } from "@zorvy/graphics";
import { autorun, type Disposer, logger } from "@zorvy/signals";

export interface CanvasLayerSettings {
  /** The size on the screen, in whole pixels of the device. */
  measure(): Size & { readonly pixelRatio: number };
  /** Paints all anew. One unit of the context is a pixel of the device. */
  paint(context: DrawingContext): void;
  /** Whoever draws the layers is to call `draw` in the next frame. */
  requestDraw(): void;
  /** Nothing shows through it. */
  readonly isOpaque?: boolean;
}

/** One canvas of the grid. It is painted anew after observable state has changed that its painting has read. */
export class CanvasLayer {
  readonly canvas = document.createElement("canvas");
  #pendingPaint: (() => void) | undefined;
  readonly #stop: Disposer;

  constructor(private readonly settings: CanvasLayerSettings) {
    const scheduler = (paint: () => void) => {
      this.#pendingPaint = paint;
      settings.requestDraw();
    };
    this.#stop = autorun(() => this.#paint(), { scheduler });
  }

  get needsDraw(): boolean {
    return !!this.#pendingPaint;
  }

  draw(): void {
    const paint = this.#pendingPaint;
    this.#pendingPaint = undefined;
    paint?.();
  }

  destroy(): void {
    this.#stop();
    this.canvas.remove();
    // Gives the memory back now, and not at the next collection.
    this.canvas.width = 0;
  }

  #paint(): void {
    const { canvas, settings } = this;
    const { width, height, pixelRatio } = settings.measure();
    const [columns, rows] = [Math.round(width * pixelRatio), Math.round(height * pixelRatio)];
    if (canvas.width !== columns || canvas.height !== rows) {
      Object.assign(canvas, { width: columns, height: rows });
      Object.assign(canvas.style, { width: `${width}px`, height: `${height}px` });
    }
    const canvasContext = canvas.getContext("2d", { alpha: !settings.isOpaque })!;
    if (!settings.isOpaque) canvasContext.clearRect(0, 0, columns, rows);
    const context = toDrawingContext(canvasContext);
    context.save();
    try {
      settings.paint(context);
    } catch (error) {
      logger.error("A layer of the grid can't be painted whole", "ui", { error });
    }
    context.restore();
  }
}
