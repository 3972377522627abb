import { action, computed, event, observable } from "@zorvy/signals";
import { ObservableViewRect, type Point, type Size, ViewRect } from "./ViewRect.ts";
import type { ViewZoom } from "./ViewZoom.ts";

export interface ScrollPaneConfig {
  disableHorizontalScroll?: boolean;
  disableVerticalScroll?: boolean;
}

/** A scrolling element: its visible range, and the size of its content. */
export class ScrollPane {
  @observable.ref accessor element: HTMLElement | undefined;
  /** The visible range of the content, without scroll bars. */
  readonly viewport = new ObservableViewRect();
  /** The size of the content at zoom 1. */
  readonly relativeContentFrame = new ObservableViewRect();
  /** Fires with the distance when the element was scrolled. */
  readonly scrolled = event<Point>();
  #detach = () => {};

  constructor(
    private readonly zoom: ViewZoom,
    readonly key = "default",
    readonly config: ScrollPaneConfig = {},
  ) {}

  /** The size of the content on the screen. */
  @computed get contentFrame(): ViewRect {
    const { width, height } = this.relativeContentFrame;
    const zoom = this.zoom.value;
    return new ViewRect(true).setValue({ width: width * zoom, height: height * zoom, zoom });
  }

  /** Attaches to an element. `undefined` or `null` detaches from the current one. */
  @action setViewport(element: HTMLElement | null | undefined): void {
    if (element === this.element) return;
    this.#detach();
    this.element = element ?? undefined;
    if (!element) return;
    const measure = () => this.viewport.setValue({ width: element.clientWidth, height: element.clientHeight });
    const handleScroll = () => this.handleScroll();
    const sizes = new ResizeObserver(measure);
    sizes.observe(element);
    element.addEventListener("scroll", handleScroll, { passive: true });
    this.#detach = () => {
      sizes.disconnect();
      element.removeEventListener("scroll", handleScroll);
    };
    measure();
  }

  /** Sets the size of the content at zoom 1. */
  setContentSize({ width, height }: Size): void {
    this.relativeContentFrame.setValue({ width, height });
  }

  /** Reads the scroll position of the element. */
  @action handleScroll(): void {
    if (!this.element) return;
    const { viewport } = this;
    const { x, y } = viewport;
    viewport.setValue({ x: this.element.scrollLeft, y: this.element.scrollTop });
    if (viewport.x !== x || viewport.y !== y) this.scrolled.fire({ x: viewport.x - x, y: viewport.y - y });
  }

  /** Follows the scrolling of another pane, in the directions that this pane allows. */
  scrollBy(delta: Point): void {
    const { viewport, config } = this;
    viewport.setValue({
      x: viewport.x + (config.disableHorizontalScroll ? 0 : delta.x),
      y: viewport.y + (config.disableVerticalScroll ? 0 : delta.y),
    });
    this.element?.scrollTo({ left: viewport.x, top: viewport.y, behavior: "instant" });
  }
}
