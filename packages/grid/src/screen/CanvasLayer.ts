import { type DrawingContext, type Size, toDrawingContext } from "@zorvy/graphics";
import { autorun, type Disposer, logger } from "@zorvy/signals";
import { fitCanvas } from "./fitCanvas.ts";

/** The size, position and contents of a canvas. */
export interface CanvasPlan extends Size {
  /** The position in the parent element. It and the size are whole pixels of the device. */
  readonly x?: number;
  readonly y?: number;
  readonly pixelRatio: number;
  /** Paints the whole canvas, in pixels of the device. */
  paint(context: DrawingContext): void;
}

export interface CanvasLayerSettings {
  /** Returns `undefined` while nothing is visible. */
  plan(): CanvasPlan | undefined;
  /** Called when `draw` has to be called in the next frame. */
  requestDraw(): void;
  /** Whether the canvas is completely opaque. The others are in elements that clip them. */
  readonly isOpaque?: boolean;
}

/** A canvas of the grid. It is painted again when observable state changes that its painting has read. */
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
    // Frees the memory now instead of at the next garbage collection.
    this.canvas.width = 0;
  }

  #paint(): void {
    const { canvas, settings } = this;
    const plan = settings.plan();
    // The browser would blend even an empty canvas with what is below.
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
