import { type Box, textMeasurer, toDrawingContext } from "@zorvy/graphics";
import type { PageLayout } from "@zorvy/mapper";
import { action, type Disposer, Initable, logger, observable, runUntilOutdated, timeMetrics } from "@zorvy/signals";
import { clamp } from "@zorvy/utils";
import { paintMarks } from "../painting/paintMarks.ts";
import { paintPage } from "../painting/paintPage.ts";
import { findChangedBand, withinBand } from "./bands.ts";
import { PageOverlay } from "./PageOverlay.ts";
import { readPageText } from "./readPageText.ts";
import { SidePictures } from "./SidePictures.ts";
import { viewSettings } from "./ViewSettings.ts";

/** A poster at the largest zoom would take a gigabyte. Beyond this many pixels a page is stretched instead. */
const MAX_PIXELS = 2 ** 25;
/** After so many stripes a page is painted whole, and what was observed for them is let go. */
const MOST_STRIPES = 200;

/**
 * One page on the screen: a sheet, the canvas on it, and the overlay above that. It never paints by itself: when a
 * picture on the page has changed, it asks for `draw`.
 */
export class PagePortal extends Initable {
  readonly element = document.createElement("div");
  readonly mainCanvas = document.createElement("canvas");
  readonly overlay: PageOverlay;
  readonly #sidePictures = new SidePictures(this.element);
  @observable.ref accessor page: PageLayout | undefined;
  /** The place of the page among the others. */
  @observable.ref accessor index = 0;
  @observable.ref accessor zoom = 1;
  /** How many pixels of the device one pixel of the layout takes. */
  #scale = 1;
  /** What the canvas shows. Nothing when something has changed that the layout doesn't tell. */
  #painted: PageLayout | undefined;
  #hasPicture = false;
  #isNear = true;
  /** Painting that has failed midway leaves the canvas in a state that nobody knows. */
  #hasFailed = false;
  /** Each observes what one painting has read in the model, from the last one of the whole page on. */
  readonly #watchers: Disposer[] = [];

  constructor(private readonly requestDraw: () => void) {
    super();
    this.overlay = new PageOverlay(this, requestDraw);
    this.element.className = "zrv-page";
    this.element.append(this.mainCanvas);
    this.clear();
  }

  /**
   * Whether the canvas may be seen soon. The browser copies each one with every frame, though nothing on it has
   * changed, and keeps several copies. A transparent canvas is spared that, and screen readers still find its text.
   */
  set isNear(isNear: boolean) {
    this.#isNear = isNear;
    this.#showCanvas();
  }

  get needsDraw(): boolean {
    return this.page !== this.#painted;
  }

  override init(): void {
    super.init();
    // Letters that were painted without their font may take the same room with it, so the layout wouldn't tell.
    textMeasurer.familyChanged(() => this.#outdate());
    this.onDestroy(() => {
      this.#stopWatching();
      this.overlay.destroy();
      this.element.remove();
      // Gives the memory back now, and not at the next collection.
      this.mainCanvas.width = 0;
    });
  }

  /** Shows a page at a place of the screen. The sheet lies on whole pixels of the device, or its text would blur. */
  @action show(page: PageLayout, { x, y }: Pick<Box, "x" | "y">, zoom: number, pixelRatio: number): void {
    this.page = page;
    this.zoom = zoom;
    if (this.#scale !== zoom * pixelRatio) this.#painted = undefined;
    this.#scale = zoom * pixelRatio;
    const snap = (length: number) => `${Math.round(length * pixelRatio) / pixelRatio}px`;
    const [width, height] = [snap(page.width * zoom), snap(page.height * zoom)];
    Object.assign(this.element.style, { translate: `${snap(x)} ${snap(y)}`, width, height });
  }

  /** Takes the portal off the screen. When it is shown again, its sheet is empty until the new page is painted. */
  clear(): void {
    this.page = this.#painted = undefined;
    this.#stopWatching();
    this.#hasPicture = false;
    this.#sidePictures.clear();
    this.#showCanvas();
    this.element.remove();
  }

  draw(): void {
    const { page } = this;
    if (!page || !this.needsDraw) return;
    const before = this.#hasFailed || this.#watchers.length > MOST_STRIPES ? undefined : this.#painted;
    if (!before) this.#stopWatching();
    const timer = timeMetrics.time("Page painting");
    const paint = () => this.#paint(page, before);
    this.#watchers.push(runUntilOutdated(paint, () => this.#outdate()));
    timer.stop();
  }

  #outdate(): void {
    this.#painted = undefined;
    this.requestDraw();
  }

  #stopWatching(): void {
    for (const stop of this.#watchers.splice(0)) stop();
  }

  /** Where the canvas shows a page already, only the stripe is painted in which the two differ. */
  #paint(page: PageLayout, before: PageLayout | undefined): void {
    const { mainCanvas } = this;
    const scale = Math.min(this.#scale, Math.sqrt(MAX_PIXELS / (page.width * page.height)));
    const [width, height] = [Math.round(page.width * scale), Math.round(page.height * scale)];
    // Setting the size takes new memory, even if it stays the same.
    if (mainCanvas.width !== width || mainCanvas.height !== height) Object.assign(mainCanvas, { width, height });
    const canvasContext = mainCanvas.getContext("2d", { alpha: false })!;
    const band = before ? findChangedBand(before, page) : { top: 0, bottom: Infinity };
    const top = clamp(Math.floor(band.top * scale), 0, height);
    const bottom = clamp(Math.ceil(band.bottom * scale), top, height);
    if (bottom - top === height) canvasContext.reset();
    const context = toDrawingContext(canvasContext);
    context.save();
    context.beginPath();
    context.rect(0, top, width, bottom - top);
    context.clip();
    context.fillStyle = "#ffffff";
    context.fillRect(0, 0, width, height);
    context.scale(scale, scale);
    try {
      paintPage(
        context,
        bottom - top === height ? page : withinBand(page, { top: top / scale, bottom: bottom / scale }),
      );
      if (viewSettings.showNonPrintable) paintMarks(context, page);
      this.#sidePictures.paint(page, scale);
      this.#hasFailed = false;
    } catch (error) {
      logger.error("A page can't be painted whole", "mapper", { error });
      this.#hasFailed = true;
    }
    context.restore();
    this.#painted = page;
    // For screen readers.
    mainCanvas.textContent = readPageText(page);
    this.#hasPicture = true;
    this.#showCanvas();
  }

  #showCanvas(): void {
    this.mainCanvas.style.opacity = this.#hasPicture && this.#isNear ? "" : "0";
  }
}
