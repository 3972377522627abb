import type { Box, Point, Viewport } from "@zorvy/graphics";
import type { PageLayout } from "@zorvy/mapper";
import { autorun, compareShallow, computed, event, Initable, reaction } from "@zorvy/signals";
import { contentAlignment, PAGE_PADDING } from "./ContentAlignment.ts";
import { overlayLayers } from "./OverlayLayer.ts";
import { PAGE_GAP, PageColumn } from "./PageColumn.ts";
import { PagePortal } from "./PagePortal.ts";

/** The painting time after which the remaining pages are postponed to the next frame. */
const FRAME_BUDGET_MS = 8;
/**
 * The distance from the viewport, in pixels, at which the canvas of a page becomes visible. This is done in advance, so
 * that the frame in which the page appears has less work.
 */
const VISIBLE_MARGIN = 250;

/**
 * Displays pages in the viewport. Only the visible pages and the two pages next to them have a canvas.
 *
 * Changes aren't drawn immediately but in the next frame, which paints the visible pages first.
 */
export class PagesView extends Initable {
  /** The scrolled element. It must be added to the viewport's element. */
  readonly element = document.createElement("div");
  /** The key is the index of the page. */
  readonly pagePortals = new Map<number, PagePortal>();
  /** Fired after the size of the content is set and before anything is drawn. */
  readonly beforeRender = event();
  /** Fired after all visible pages are painted. */
  readonly afterRender = event();
  /**
   * The portals of pages that are no longer visible. They are reused, because creating a canvas takes several times as
   * long as painting a page on it.
   */
  readonly #spare: PagePortal[] = [];
  #frame: number | undefined;
  /**
   * Whether portals are being drawn. Their requests are handled in the same frame. An additional empty frame would
   * delay the response to the next key.
   */
  #isDrawing = false;

  constructor(
    private readonly viewport: Viewport,
    private readonly findPages: () => readonly PageLayout[],
  ) {
    super();
    this.element.className = "zrv-pages";
  }

  @computed get column(): PageColumn<PageLayout> {
    return new PageColumn(this.findPages());
  }

  /**
   * The index of the page that the user is reading. This is the page in the middle of the viewport, or the first page
   * if the document is scrolled to the top.
   */
  @computed get activePage(): number {
    const { viewport, zoom } = this.viewport;
    return this.column.indexAt((viewport.y + Math.min(viewport.y, viewport.height / 2)) / zoom.value);
  }

  /** Converts a box on a page to a box in the scrolled content, in screen pixels. The result is observable. */
  toScrollPane(index: number, { x, y, width, height }: Box): Box {
    const { column } = this;
    const zoom = this.viewport.zoom.value;
    const corner = { x: this.#left + (column.leftOf(index) + x) * zoom, y: (column.topOf(index) + y) * zoom };
    return { ...corner, width: width * zoom, height: height * zoom };
  }

  /** Converts a box on a page to a box in the window. */
  toScreen(index: number, box: Box): Box {
    const { x, y, width, height } = this.toScrollPane(index, box);
    const origin = this.#origin;
    return { x: origin.x + x, y: origin.y + y, width, height };
  }

  /** Converts a point in the window to a point in the scrolled content. */
  fromScreen({ x, y }: Point): Point {
    const origin = this.#origin;
    return { x: x - origin.x, y: y - origin.y };
  }

  /** Returns the page that is nearest to a point in the scrolled content, and the point relative to that page. */
  findNearestPage({ x, y }: Point): { index: number; point: Point } {
    const { column } = this;
    const zoom = this.viewport.zoom.value;
    const index = column.indexAt(y / zoom + PAGE_GAP / 2);
    return { index, point: { x: (x - this.#left) / zoom - column.leftOf(index), y: y / zoom - column.topOf(index) } };
  }

  /** The indexes of the first and the last visible page. */
  @computed({ equals: compareShallow }) get visiblePages(): readonly [first: number, last: number] {
    const { viewport, zoom } = this.viewport;
    return [this.column.indexAt(viewport.y / zoom.value), this.column.indexAt(viewport.bottom / zoom.value)];
  }

  override init(): void {
    super.init();
    const { viewport } = this;
    viewport.scrollScheduler = (scroll) => {
      this.beforeRender.once(scroll);
      this.requestFrame();
    };
    viewport.contentLeft = () => this.#left;
    autorun(() => viewport.activePane.setContentSize(this.column));
    reaction(
      () => [
        this.column,
        viewport.viewport.y,
        viewport.viewport.height,
        this.#left,
        viewport.zoom.value,
        viewport.devicePixelRatio,
        overlayLayers.layers,
      ],
      () => this.requestFrame(),
      { fireImmediately: true },
    );
    this.onDestroy(() => {
      if (this.#frame !== undefined) cancelAnimationFrame(this.#frame);
      for (const portal of [...this.pagePortals.values(), ...this.#spare]) portal.destroy();
      this.element.remove();
    });
  }

  get #left(): number {
    return contentAlignment.left;
  }

  get #origin(): Point {
    const { element, viewport } = this.viewport;
    const { x = 0, y = 0 } = element?.getBoundingClientRect() ?? {};
    return { x: x - viewport.x, y: y - viewport.y };
  }

  /** Requests a frame, in which `beforeRender` is fired even if there is nothing to draw. */
  requestFrame(): void {
    this.#frame ??= requestAnimationFrame(() => {
      this.#frame = undefined;
      this.#render();
    });
  }

  /**
   * Updates the size of the scrolled element. A listener of `beforeRender` that lays out more pages must call this
   * before it scrolls to them.
   */
  updateContentSize(): void {
    const { contentFrame } = this.viewport;
    const width = this.#left + contentFrame.width + PAGE_PADDING;
    Object.assign(this.element.style, { width: `${width}px`, height: `${contentFrame.height}px` });
  }

  #render(): void {
    this.updateContentSize();
    this.beforeRender.fire();
    if (!this.column.pages.length) return;

    const [first, last] = this.visiblePages;
    const seen = Array.from({ length: last - first + 1 }, (_, offset) => first + offset);
    this.#isDrawing = true;
    const portals = this.#showPages([...seen, last + 1, first - 1]);
    const stopAt = performance.now() + FRAME_BUDGET_MS;
    const visiblePages = portals.slice(0, seen.length).filter(({ needsDraw }) => needsDraw);
    for (const portal of visiblePages) if (performance.now() < stopAt) portal.draw();
    // The browser needs additional time for each canvas afterwards, so only one page outside the viewport is painted
    // per frame.
    if (!visiblePages.length) portals.find(({ needsDraw }) => needsDraw)?.draw();
    // The overlays of pages outside the viewport don't delay the response to a key. They are drawn in the next frame
    // that doesn't paint a visible page.
    const marked = visiblePages.length ? portals.slice(0, seen.length) : portals;
    for (const portal of marked) if (!portal.needsDraw) portal.overlay.draw();
    this.#isDrawing = false;
    const waiting = portals.findIndex(({ needsDraw }) => needsDraw);
    if (waiting >= 0 || marked.some(({ overlay }) => overlay.needsDraw)) this.requestFrame();
    if (waiting < 0 || waiting >= seen.length) this.afterRender.fire();
  }

  /** Assigns portals to the given pages, if they exist, and removes the portals of all other pages. */
  #showPages(indexes: number[]): PagePortal[] {
    const { column, pagePortals } = this;
    const wanted = indexes.filter((index) => column.pages[index]);
    for (const [index, portal] of pagePortals) {
      if (wanted.includes(index)) continue;
      portal.clear();
      this.#spare.push(portal);
      pagePortals.delete(index);
    }
    const zoom = this.viewport.zoom.value;
    return wanted.map((index) => {
      const portal = pagePortals.get(index) ?? this.#addPortal(index);
      const place = { x: this.#left + column.leftOf(index) * zoom, y: column.topOf(index) * zoom };
      portal.index = index;
      portal.isNear = this.#isNear(index);
      portal.show(column.pages[index]!, place, zoom, this.viewport.devicePixelRatio);
      return portal;
    });
  }

  #isNear(index: number): boolean {
    const { column } = this;
    const { viewport, zoom } = this.viewport;
    const top = column.topOf(index) * zoom.value;
    return (
      top < viewport.bottom + VISIBLE_MARGIN &&
      top + column.pages[index]!.height * zoom.value > viewport.y - VISIBLE_MARGIN
    );
  }

  #addPortal(index: number): PagePortal {
    const portal = this.#spare.pop() ?? new PagePortal(() => this.#isDrawing || this.requestFrame());
    portal.ensureInit();
    // Screen readers use the order of the elements.
    const next = Math.min(...[...this.pagePortals.keys()].filter((other) => other > index));
    this.element.insertBefore(portal.element, this.pagePortals.get(next)?.element ?? null);
    this.pagePortals.set(index, portal);
    return portal;
  }
}
