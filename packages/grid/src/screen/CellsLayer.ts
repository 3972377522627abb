import { type DrawingContext, textMeasurer, toDrawingContext, withClip } from "@zorvy/graphics";
import { type Disposer, logger, runUntilOutdated, untracked } from "@zorvy/signals";
import { isEqual, type Task } from "@zorvy/utils";
import { paintCells } from "../cells/paintCells.ts";
import type { Pane } from "../geometry/layOutPanes.ts";
import type { GridState } from "../scene/GridState.ts";
import { fitCanvas } from "./fitCanvas.ts";

const SHEET_COLOR = "#ffffff";
/**
 * Number of painted stripes after which the whole pane is painted again, which also ends the observers of the stripes.
 */
const MAX_STRIPES = 200;

/** Height of the first picture that is painted in one step, in pixels of the device. */
const STEP = 200;

/** The part of the sheet on the canvas, in pixels of the device. */
interface Painted {
  readonly scale: number;
  readonly width: number;
  readonly height: number;
  readonly x: number;
  readonly y: number;
}

/** Tolerance for rounding errors in sizes that are whole pixels. */
const ROUNDING = 1e-3;

type Size = [width: number, height: number];

/** In pixels of the device. */
type Area = readonly [x: number, y: number, width: number, height: number];

/**
 * The cells of a pane. Scrolling reuses the visible part and only paints the rest. When something changes that was
 * painted, the layer requests a call of `draw`.
 */
export class CellsLayer {
  /**
   * One canvas is visible, and the next picture is painted on the other, because drawing a canvas on itself costs a
   * frame.
   */
  readonly canvases = [document.createElement("canvas"), document.createElement("canvas")] as const;
  #shown = 0;
  #painted: Painted | undefined;
  /** One observer for each painting since the last one of the whole pane. */
  readonly #watchers: Disposer[] = [];
  readonly #stopFonts: () => void;

  constructor(
    private readonly state: GridState,
    private readonly requestDraw: () => void,
  ) {
    this.canvases[1].style.visibility = "hidden";
    // Repaints text that was painted in a fallback font.
    this.#stopFonts = textMeasurer.familyChanged(() => this.#repaint());
  }

  /** Paints the first picture in steps. `draw` adds changes that happen in the meantime. */
  *paintFirst(pane: Pane): Task<void> {
    const { width, height } = (this.#painted = this.#fit(pane));
    const context = beginPicture(this.canvases[this.#shown]!);
    yield;
    for (let y = 0; y < height; y += STEP) {
      this.#paint(context, pane, [0, y, width, Math.min(STEP, height - y)]);
      yield;
    }
  }

  draw(pane: Pane): void {
    const painted = this.#fit(pane);
    const before = this.#painted;
    this.#painted = painted;
    if (isEqual(before, painted)) return;
    const { scale, width, height, x, y } = painted;
    const canMove = before?.scale === scale && before.width === width && before.height === height;
    const [dx, dy] = canMove ? [before.x - x, before.y - y] : [width, height];
    const shown = this.canvases[this.#shown]!;
    if (Math.abs(dx) >= width || Math.abs(dy) >= height || this.#watchers.length > MAX_STRIPES) {
      this.#stopWatching();
      this.#paint(beginPicture(shown), pane, [0, 0, width, height]);
      return;
    }
    const other = this.canvases[(this.#shown = 1 - this.#shown)]!;
    const context = beginPicture(other);
    context.drawImage(shown, dx, dy);
    if (dy) this.#paint(context, pane, [0, dy > 0 ? 0 : height + dy, width, Math.abs(dy)]);
    if (dx) this.#paint(context, pane, [dx > 0 ? 0 : width + dx, Math.max(dy, 0), Math.abs(dx), height - Math.abs(dy)]);
    other.style.visibility = "";
    shown.style.visibility = "hidden";
  }

  destroy(): void {
    this.#stopFonts();
    this.#stopWatching();
    for (const canvas of this.canvases) {
      canvas.remove();
      // Frees the memory now instead of at the next garbage collection.
      canvas.width = 0;
    }
  }

  /** Fits the canvases to the size of a pane, and returns the part of the sheet that they show. */
  #fit(pane: Pane): Painted {
    const { zoom, pixelRatio } = this.state;
    const scale = zoom * pixelRatio;
    // The last pixels may be only partly visible.
    const [width, height] = [pane.width, pane.height].map((size) => Math.ceil(size * pixelRatio - ROUNDING)) as Size;
    for (const canvas of this.canvases) {
      if (fitCanvas(canvas, width, height, pixelRatio, true)) this.#painted = undefined;
    }
    return { scale, width, height, x: Math.round(pane.origin.x * scale), y: Math.round(pane.origin.y * scale) };
  }

  #paint(canvasContext: CanvasRenderingContext2D, pane: Pane, area: Area): void {
    const paint = () => this.#paintArea(toDrawingContext(canvasContext), pane, area);
    this.#watchers.push(runUntilOutdated(paint, () => this.#repaint()));
  }

  #paintArea(context: DrawingContext, { origin, range }: Pane, [x, y, width, height]: Area): void {
    const { state } = this;
    const { model, modelWithDraft, sheet, geometry, showsGridLines, editedCell, conditionAt, pictureOf } = state;
    const scale = untracked(() => state.zoom * state.pixelRatio);
    const { cs, rs } = geometry;
    const [left, top] = [origin.x + x / scale, origin.y + y / scale];
    const seen = [
      Math.max(rs.indexAt(top), range[0]),
      Math.max(cs.indexAt(left), range[1]),
      Math.min(rs.indexAt(top + height / scale), range[2]),
      Math.min(cs.indexAt(left + width / scale), range[3]),
    ] as const;
    withClip(context, { x, y, width, height }, () => {
      // The reused picture may still have old contents here.
      context.fillStyle = SHEET_COLOR;
      context.fillRect(x, y, width, height);
      context.scale(scale, scale);
      try {
        const given = { model, modelWithDraft, sheet, geometry, showsGridLines, editedCell, conditionAt, pictureOf };
        paintCells(context, { ...given, origin, range: seen });
      } catch (error) {
        logger.error("The cells can't be painted whole", "ui", { error });
      }
    });
  }

  #repaint(): void {
    this.#painted = undefined;
    this.requestDraw();
  }

  #stopWatching(): void {
    for (const stop of this.#watchers.splice(0)) stop();
  }
}

/** Filling the whole canvas first spares the browser a copy of the picture that it may still be showing. */
function beginPicture(canvas: HTMLCanvasElement): CanvasRenderingContext2D {
  const context = canvas.getContext("2d", { alpha: false })!;
  context.fillStyle = SHEET_COLOR;
  context.fillRect(0, 0, canvas.width, canvas.height);
  return context;
}
