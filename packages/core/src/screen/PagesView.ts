import type { Box, Point, Viewport } from "@zorvy/graphics";
import type { PageLayout } from "@zorvy/mapper";
import { autorun, compareShallow, computed, event, Initable, reaction } from "@zorvy/signals";
import { contentAlignment, PAGE_PADDING } from "./ContentAlignment.ts";
import { overlayLayers } from "./OverlayLayer.ts";
import { PAGE_GAP, PageColumn } from "./PageColumn.ts";
import { PagePortal } from "./PagePortal.ts";

/** After this time of painting, further pages wait for the next frame. */
const FRAME_BUDGET_MS = 8;
/**
 * A page is shown so many pixels before it comes into sight, in a frame that has nothing else to show for the first
 * time.
 */
const NEAR = 250;

/**
 * Shows pages in the viewport. Only those that are seen, and their two neighbours, have a canvas. Nothing is drawn when
 * something changes: all changes wait for the next frame, which paints what is seen first.
 */
export class PagesView extends Initable {
  /** What scrolls: put it into the viewport's element. */
  readonly element = document.createElement("div");
  /** By the index of their page. */
  readonly pagePortals = new Map<number, PagePortal>();
  /** The content has its size, and nothing is drawn yet. */
  readonly beforeRender = event();
  /** Every page that is seen is painted. */
  readonly afterRender = event();
  /** Portals whose pages have gone out of sight. A new canvas costs several times as much as painting a page on it. */
  readonly #spare: PagePortal[] = [];
  #frame: number | undefined;
  /**
   * What a portal asks for meanwhile is drawn in the same frame. An empty frame after it would hold up the next key.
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

  /** The index of the page that the user is reading: the one in the middle, but at the very top the first. */
  @computed get activePage(): number {
    const { viewport, zoom } = this.viewport;
    return this.column.indexAt((viewport.y + Math.min(viewport.y, viewport.height / 2)) / zoom.value);
  }

  /** Where a box of a page lies among the scrolling pages, in pixels of the screen. It is observed. */
  toScrollPane(index: number, { x, y, width, height }: Box): Box {
    const { column } = this;
    const zoom = this.viewport.zoom.value;
    const corner = { x: this.#left + (column.leftOf(index) + x) * zoom, y: (column.topOf(index) + y) * zoom };
    return { ...corner, width: width * zoom, height: height * zoom };
  }

  /** Where a box of a page stands in the window. */
  toScreen(index: number, box: Box): Box {
    const { x, y, width, height } = this.toScrollPane(index, box);
    const origin = this.#origin;
    return { x: origin.x + x, y: origin.y + y, width, height };
  }

  /** Where a point of the window lies among the scrolling pages. */
  fromScreen({ x, y }: Point): Point {
    const origin = this.#origin;
    return { x: x - origin.x, y: y - origin.y };
  }

  /** The page that a point among the scrolling pages is nearest to, and the point as that page counts it. */
  locate({ x, y }: Point): { index: number; point: Point } {
    const { column } = this;
    const zoom = this.viewport.zoom.value;
    const index = column.indexAt(y / zoom + PAGE_GAP / 2);
    return { index, point: { x: (x - this.#left) / zoom - column.leftOf(index), y: y / zoom - column.topOf(index) } };
  }

  /** The indexes of the first page and the last that are seen. */
  @computed({ equals: compareShallow }) get inSight(): readonly [first: number, last: number] {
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

  /** Makes sure that `beforeRender` comes, even if nothing has to be drawn. */
  requestFrame(): void {
    this.#frame ??= requestAnimationFrame(() => {
      this.#frame = undefined;
      this.#render();
    });
  }

  /**
   * Gives what scrolls the size of the pages. Who lays out more of them in `beforeRender` can't scroll to them without
   * it.
   */
  takeSize(): void {
    const { contentFrame } = this.viewport;
    const width = this.#left + contentFrame.width + PAGE_PADDING;
    Object.assign(this.element.style, { width: `${width}px`, height: `${contentFrame.height}px` });
  }

  #render(): void {
    this.takeSize();
    this.beforeRender.fire();
    if (!this.column.pages.length) return;

    const [first, last] = this.inSight;
    const seen = Array.from({ length: last - first + 1 }, (_, offset) => first + offset);
    this.#isDrawing = true;
    const portals = this.#showPages([...seen, last + 1, first - 1]);
    const stopAt = performance.now() + FRAME_BUDGET_MS;
    const inSight = portals.slice(0, seen.length).filter(({ needsDraw }) => needsDraw);
    for (const portal of inSight) if (performance.now() < stopAt) portal.draw();
    // The browser has work of its own with each canvas afterwards, so a neighbour gets a frame to itself.
    if (!inSight.length) portals.find(({ needsDraw }) => needsDraw)?.draw();
    // A key doesn't wait for the marks on the neighbours: they are drawn with the next frame that paints no page in
    // sight.
    const marked = inSight.length ? portals.slice(0, seen.length) : portals;
    for (const portal of marked) if (!portal.needsDraw) portal.overlay.draw();
    this.#isDrawing = false;
    const waiting = portals.findIndex(({ needsDraw }) => needsDraw);
    if (waiting >= 0 || marked.some(({ overlay }) => overlay.needsDraw)) this.requestFrame();
    if (waiting < 0 || waiting >= seen.length) this.afterRender.fire();
  }

  /** Gives these pages a portal, if they exist, and takes it from all others. */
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
    return top < viewport.bottom + NEAR && top + column.pages[index]!.height * zoom.value > viewport.y - NEAR;
  }

  #addPortal(index: number): PagePortal {
    const portal = this.#spare.pop() ?? new PagePortal(() => this.#isDrawing || this.requestFrame());
    portal.ensureInit();
    // Screen readers go by the order of the elements.
    const next = Math.min(...[...this.pagePortals.keys()].filter((other) => other > index));
    this.element.insertBefore(portal.element, this.pagePortals.get(next)?.element ?? null);
    this.pagePortals.set(index, portal);
    return portal;
  }
}
