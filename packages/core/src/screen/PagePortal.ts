import { type Box, type PageLayout, toDrawingContext } from "@zorvy/mapper";
import { action, autorun, Initable, logger, observable } from "@zorvy/signals";
import { paintMarks } from "../painting/paintMarks.ts";
import { paintPage } from "../painting/paintPage.ts";
import { PageOverlay } from "./PageOverlay.ts";
import { readPageText } from "./readPageText.ts";
import { viewSettings } from "./ViewSettings.ts";

/** A poster at the largest zoom would take a gigabyte. Beyond this many pixels a page is stretched instead. */
const MAX_PIXELS = 2 ** 25;

/**
 * One page on the screen: a sheet, and the canvas on it. It never paints by itself: when the page, its size on the screen or
 * a picture on it has changed, it asks for `draw`.
 */
export class PagePortal extends Initable {
  readonly element = document.createElement("div");
  readonly mainCanvas = document.createElement("canvas");
  @observable.ref accessor page: PageLayout | undefined;
  /** The place of the page among the others. */
  @observable.ref accessor index = 0;
  readonly overlay: PageOverlay;
  /** How many pixels of the device one pixel of the layout takes. */
  @observable.ref accessor #scale = 1;
  #pendingDraw: (() => void) | undefined;

  constructor(private readonly requestDraw: () => void) {
    super();
    this.overlay = new PageOverlay(this, requestDraw);
    this.element.className = "zrv-page";
    this.element.append(this.mainCanvas);
    this.clear();
  }

  get needsDraw(): boolean {
    return this.#pendingDraw !== undefined;
  }

  override init(): void {
    super.init();
    const scheduler = (draw: () => void) => {
      this.#pendingDraw = draw;
      this.requestDraw();
    };
    autorun(() => this.#paint(), { scheduler });
    this.onDestroy(() => {
      this.overlay.destroy();
      this.element.remove();
      // Gives the memory back now, and not at the next collection.
      this.mainCanvas.width = 0;
    });
  }

  /** Shows a page at a place of the screen. The sheet lies on whole pixels of the device, or its text would blur. */
  @action show(page: PageLayout, { x, y }: Pick<Box, "x" | "y">, zoom: number, pixelRatio: number): void {
    this.page = page;
    this.#scale = zoom * pixelRatio;
    const snap = (length: number) => `${Math.round(length * pixelRatio) / pixelRatio}px`;
    const [width, height] = [snap(page.width * zoom), snap(page.height * zoom)];
    Object.assign(this.element.style, { translate: `${snap(x)} ${snap(y)}`, width, height });
  }

  /** Takes the portal off the screen. When it is shown again, its sheet is empty until the new page is painted. */
  clear(): void {
    this.page = undefined;
    this.mainCanvas.style.opacity = "0";
    this.element.remove();
  }

  draw(): void {
    const draw = this.#pendingDraw;
    this.#pendingDraw = undefined;
    draw?.();
  }

  #paint(): void {
    const { page, mainCanvas } = this;
    if (!page) return;
    const scale = Math.min(this.#scale, Math.sqrt(MAX_PIXELS / (page.width * page.height)));
    const [width, height] = [Math.round(page.width * scale), Math.round(page.height * scale)];
    // Setting the size takes new memory, even if it stays the same.
    if (mainCanvas.width !== width || mainCanvas.height !== height) Object.assign(mainCanvas, { width, height });
    const canvasContext = mainCanvas.getContext("2d", { alpha: false })!;
    canvasContext.reset();
    const context = toDrawingContext(canvasContext);
    context.fillStyle = "#ffffff";
    context.fillRect(0, 0, width, height);
    context.scale(scale, scale);
    try {
      paintPage(context, page);
      if (viewSettings.showNonPrintable) paintMarks(context, page);
    } catch (error) {
      logger.error("A page can't be painted whole", "mapper", { error });
    }
    // For screen readers.
    mainCanvas.textContent = readPageText(page);
    mainCanvas.style.opacity = "";
  }
}
