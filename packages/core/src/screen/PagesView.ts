import type { PageLayout } from "@zorvy/mapper";
import { autorun, computed, event, Initable, reaction } from "@zorvy/signals";
import { PAGE_PADDING } from "../viewport/ContentAlignment.ts";
import type { Viewport } from "../viewport/Viewport.ts";
import { PageColumn } from "./PageColumn.ts";
import { PagePortal } from "./PagePortal.ts";

/** After this time of painting, further pages wait for the next frame. */
const FRAME_BUDGET_MS = 8;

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

  constructor(
    private readonly viewport: Viewport,
    private readonly source: { readonly pages: readonly PageLayout[] },
  ) {
    super();
    this.element.className = "zrv-pages";
  }

  @computed get column(): PageColumn<PageLayout> {
    return new PageColumn(this.source.pages);
  }

  /** The index of the page that the user is reading: the one in the middle, but at the very top the first. */
  @computed get activePage(): number {
    const { viewport, zoom } = this.viewport;
    return this.column.indexAt((viewport.y + Math.min(viewport.y, viewport.height / 2)) / zoom.value);
  }

  override init(): void {
    super.init();
    const { viewport } = this;
    viewport.scrollScheduler = (scroll) => {
      this.beforeRender.once(scroll);
      this.#requestFrame();
    };
    autorun(() => viewport.activePane.setContentSize(this.column));
    reaction(
      () => [
        this.column,
        viewport.viewport.y,
        viewport.viewport.height,
        this.#left,
        viewport.zoom.value,
        viewport.devicePixelRatio,
      ],
      () => this.#requestFrame(),
      { fireImmediately: true },
    );
    this.onDestroy(() => {
      if (this.#frame !== undefined) cancelAnimationFrame(this.#frame);
      for (const portal of [...this.pagePortals.values(), ...this.#spare]) portal.destroy();
      this.element.remove();
    });
  }

  get #left(): number {
    return this.viewport.alignment.left;
  }

  #requestFrame(): void {
    this.#frame ??= requestAnimationFrame(() => {
      this.#frame = undefined;
      this.#render();
    });
  }

  #render(): void {
    const { viewport, contentFrame, zoom } = this.viewport;
    const width = this.#left + contentFrame.width + PAGE_PADDING;
    Object.assign(this.element.style, { width: `${width}px`, height: `${contentFrame.height}px` });
    this.beforeRender.fire();
    if (!this.column.pages.length) return;

    const first = this.column.indexAt(viewport.y / zoom.value);
    const last = this.column.indexAt(viewport.bottom / zoom.value);
    const seen = Array.from({ length: last - first + 1 }, (_, offset) => first + offset);
    const portals = this.#showPages([...seen, last + 1, first - 1]);
    const stopAt = performance.now() + FRAME_BUDGET_MS;
    const inSight = portals.slice(0, seen.length).filter(({ needsDraw }) => needsDraw);
    for (const portal of inSight) if (performance.now() < stopAt) portal.draw();
    // The browser has work of its own with each canvas afterwards, so a neighbour gets a frame to itself.
    if (!inSight.length) portals.find(({ needsDraw }) => needsDraw)?.draw();
    const waiting = portals.findIndex(({ needsDraw }) => needsDraw);
    if (waiting >= 0) this.#requestFrame();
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
      portal.show(column.pages[index]!, place, zoom, this.viewport.devicePixelRatio);
      return portal;
    });
  }

  #addPortal(index: number): PagePortal {
    const portal = this.#spare.pop() ?? new PagePortal(() => this.#requestFrame());
    portal.ensureInit();
    // Screen readers go by the order of the elements.
    const next = Math.min(...[...this.pagePortals.keys()].filter((other) => other > index));
    this.element.insertBefore(portal.element, this.pagePortals.get(next)?.element ?? null);
    this.pagePortals.set(index, portal);
    return portal;
  }
}
