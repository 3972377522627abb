import { clipped, type DrawingContext, textMeasurer, toDrawingContext } from "@zorvy/graphics";
import { type Disposer, logger, runUntilOutdated, untracked } from "@zorvy/signals";
import { isEqual, type Task } from "@zorvy/utils";
import { paintCells } from "../cells/paintCells.ts";
import type { Pane } from "../geometry/layOutPanes.ts";
import type { GridState } from "../scene/GridState.ts";
import { fitCanvas } from "./fitCanvas.ts";

const SHEET_COLOR = "#ffffff";
/** After so many stripes all is painted anew, and what was observed for them is let go. */
const MOST_STRIPES = 200;

/** How much of the first picture is painted in one step, in pixels of the device. */
const STEP = 200;

/** What the canvas shows, in pixels of the device. */
interface Painted {
  readonly scale: number;
  readonly width: number;
  readonly height: number;
  readonly x: number;
  readonly y: number;
}

/** What may be too much in a size that was a whole number of pixels. */
const ROUNDING = 1e-3;

type Size = [width: number, height: number];

/** In pixels of the device. */
type Area = readonly [x: number, y: number, width: number, height: number];

/**
 * The cells of a pane. When it's scrolled, what is seen already is taken over, and only the rest painted. It never
 * paints by itself: when something has changed that it has read, it asks for `draw`.
 */
export class CellsLayer {
  /** One is seen, and the next picture is made on the other: a canvas that is drawn on itself costs a frame. */
  readonly canvases = [document.createElement("canvas"), document.createElement("canvas")] as const;
  #shown = 0;
  #painted: Painted | undefined;
  /** Each observes what one painting has read, from the last one of the whole pane on. */
  readonly #watchers: Disposer[] = [];
  readonly #stopFonts: () => void;

  constructor(
    private readonly state: GridState,
    private readonly requestDraw: () => void,
  ) {
    this.canvases[1].style.visibility = "hidden";
    // Texts whose font comes late were painted in another one.
    this.#stopFonts = textMeasurer.familyChanged(() => this.#repaint());
  }

  /** Paints the first picture in steps. What changes meanwhile is in that of `draw`. */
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
    if (Math.abs(dx) >= width || Math.abs(dy) >= height || this.#watchers.length > MOST_STRIPES) {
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
      // Gives the memory back now, and not at the next collection.
      canvas.width = 0;
    }
  }

  /** Gives the canvases the size of a pane, and returns what they are to show. */
  #fit(pane: Pane): Painted {
    const { zoom, pixelRatio } = this.state;
    const scale = zoom * pixelRatio;
    // The last pixels may be seen only in part.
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
    clipped(context, { x, y, width, height }, () => {
      // What was scrolled out of sight may have come back with the picture.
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

/** A canvas that is filled whole at first needn't copy the picture that the browser may still be showing. */
function beginPicture(canvas: HTMLCanvasElement): CanvasRenderingContext2D {
  const context = canvas.getContext("2d", { alpha: false })!;
  context.fillStyle = SHEET_COLOR;
  context.fillRect(0, 0, canvas.width, canvas.height);
  return context;
}
