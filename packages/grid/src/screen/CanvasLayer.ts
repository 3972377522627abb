import { type DrawingContext, type Size, toDrawingContext } from "@zorvy/graphics";
import { autorun, type Disposer, logger } from "@zorvy/signals";
import { fitCanvas } from "./fitCanvas.ts";

/** What a canvas is to show. */
export interface CanvasPlan extends Size {
  /** Where it lies in the element that holds it. This and its size are whole pixels of the device. */
  readonly x?: number;
  readonly y?: number;
  readonly pixelRatio: number;
  /** Paints all of it, in pixels of the device. */
  paint(context: DrawingContext): void;
}

export interface CanvasLayerSettings {
  /** Returns nothing while there is nothing to see. */
  plan(): CanvasPlan | undefined;
  /** Whoever draws the layers is to call `draw` in the next frame. */
  requestDraw(): void;
  /** Nothing shows through it. What does lies in an element that clips it. */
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
    const plan = settings.plan();
    // Even an empty layer would have to be blended with what lies under it.
    canvas.style.display = plan ? "" : "none";
    if (!plan) return;
    const { x = 0, y = 0, width, height, pixelRatio } = plan;
    canvas.style.translate = `${x}px ${y}px`;
    const [columns, rows] = [Math.round(width * pixelRatio), Math.round(height * pixelRatio)];
    fitCanvas(canvas, columns, rows, pixelRatio, !settings.isOpaque);
    const canvasContext = canvas.getContext("2d", { alpha: !settings.isOpaque })!;
    canvasContext.clearRect(0, 0, canvas.width, canvas.height);
    const context = toDrawingContext(canvasContext);
    context.save();
    try {
      plan.paint(context);
    } catch (error) {
      logger.error("A layer of the grid can't be painted whole", "ui", { error });
    }
    context.restore();
  }
}
