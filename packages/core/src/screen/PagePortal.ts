import { type Box, textMeasurer, toDrawingContext } from "@zorvy/graphics";
import type { PageLayout } from "@zorvy/mapper";
import { action, type Disposer, Initable, logger, observable, runUntilOutdated, timeMetrics } from "@zorvy/signals";
import { clamp } from "@zorvy/utils";
import { paintFormattingMarks } from "../painting/paintFormattingMarks.ts";
import { paintPage } from "../painting/paintPage.ts";
import { clipPageToBand, findChangedBand } from "./bands.ts";
import { OverhangingPictures } from "./OverhangingPictures.ts";
import { PageOverlay } from "./PageOverlay.ts";
import { readPageText } from "./readPageText.ts";
import { viewSettings } from "./ViewSettings.ts";

/**
 * The maximum number of pixels in a canvas. At the largest zoom, a poster would need a gigabyte. A larger page is
 * scaled up by the browser.
 */
const MAX_PIXELS = 2 ** 25;
/** The number of partial paintings after which a page is painted completely, so that their observers can be removed. */
const MAX_PARTIAL_PAINTINGS = 200;

/**
 * Displays one page: an element that contains the canvas and the overlay above it.
 *
 * Calls `requestDraw` after a change, for example when a picture has loaded, and only paints in `draw`.
 */
export class PagePortal extends Initable {
  readonly element = document.createElement("div");
  readonly mainCanvas = document.createElement("canvas");
  readonly overlay: PageOverlay;
  readonly #sidePictures = new OverhangingPictures(this.element);
  @observable.ref accessor page: PageLayout | undefined;
  /** The index of the page in the document. */
  @observable.ref accessor index = 0;
  @observable.ref accessor zoom = 1;
  /** The number of device pixels per layout pixel. */
  #scale = 1;
  /** The page that the canvas displays. This is `undefined` after a change that isn't part of the layout. */
  #painted: PageLayout | undefined;
  #hasPicture = false;
  #isNear = true;
  /** Whether the last painting failed. The content of the canvas is then unknown. */
  #hasFailed = false;
  /**
   * Functions that stop the observers of the model: one for the last complete painting, and one for each partial
   * painting after it.
   */
  readonly #watchers: Disposer[] = [];

  constructor(private readonly requestDraw: () => void) {
    super();
    this.overlay = new PageOverlay(this, requestDraw);
    this.element.className = "zrv-page";
    this.element.append(this.mainCanvas);
    this.clear();
  }

  /**
   * Whether the canvas may soon become visible.
   *
   * For each frame, the browser copies every canvas, even an unchanged one, and keeps several copies. It doesn't do
   * this for a transparent canvas, and screen readers can still read its text.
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
    // Text that was painted before its font loaded may have the same size in that font. In this case, the layout
    // doesn't change.
    textMeasurer.familyChanged(() => this.#invalidate());
    this.onDestroy(() => {
      this.#stopWatching();
      this.overlay.destroy();
      this.element.remove();
      // Frees the memory immediately, without waiting for the garbage collector.
      this.mainCanvas.width = 0;
    });
  }

  /**
   * Displays a page at the given screen position. The element is aligned to device pixels, because its text would be
   * blurred otherwise.
   */
  @action show(page: PageLayout, { x, y }: Pick<Box, "x" | "y">, zoom: number, pixelRatio: number): void {
    this.page = page;
    this.zoom = zoom;
    if (this.#scale !== zoom * pixelRatio) this.#painted = undefined;
    this.#scale = zoom * pixelRatio;
    const snap = (length: number) => `${Math.round(length * pixelRatio) / pixelRatio}px`;
    const [width, height] = [snap(page.width * zoom), snap(page.height * zoom)];
    Object.assign(this.element.style, { translate: `${snap(x)} ${snap(y)}`, width, height });
  }

  /** Removes the page from the screen. When another page is displayed, it is blank until it is painted. */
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
    const before = this.#hasFailed || this.#watchers.length > MAX_PARTIAL_PAINTINGS ? undefined : this.#painted;
    if (!before) this.#stopWatching();
    const timer = timeMetrics.time("Page painting");
    const paint = () => this.#paint(page, before);
    this.#watchers.push(runUntilOutdated(paint, () => this.#invalidate()));
    timer.stop();
  }

  #invalidate(): void {
    this.#painted = undefined;
    this.requestDraw();
  }

  #stopWatching(): void {
    for (const stop of this.#watchers.splice(0)) stop();
  }

  /** If the canvas already displays a page, only the area in which the two pages differ is painted. */
  #paint(page: PageLayout, before: PageLayout | undefined): void {
    const { mainCanvas } = this;
    const scale = Math.min(this.#scale, Math.sqrt(MAX_PIXELS / (page.width * page.height)));
    const [width, height] = [Math.round(page.width * scale), Math.round(page.height * scale)];
    // Setting the size allocates new memory, even if the size stays the same.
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
        bottom - top === height ? page : clipPageToBand(page, { top: top / scale, bottom: bottom / scale }),
      );
      if (viewSettings.showNonPrintable) paintFormattingMarks(context, page);
      this.#sidePictures.paint(page, scale);
      this.#hasFailed = false;
    } catch (error) {
      logger.error("A page can't be painted whole", "mapper", { error });
      this.#hasFailed = true;
    }
    context.restore();
    this.#painted = page;
    // Screen readers read this text.
    mainCanvas.textContent = readPageText(page);
    this.#hasPicture = true;
    this.#showCanvas();
  }

  #showCanvas(): void {
    this.mainCanvas.style.opacity = this.#hasPicture && this.#isNear ? "" : "0";
  }
}
