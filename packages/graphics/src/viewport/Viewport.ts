import { action, autorun, event, Initable, observable, runInAction, service } from "@zorvy/signals";
import { throttle } from "@zorvy/utils";
import { followPinches } from "./followPinches.ts";
import { ScrollPane } from "./ScrollPane.ts";
import type { ObservableViewRect, Point, ViewRect } from "./ViewRect.ts";
import { ViewZoom } from "./ViewZoom.ts";

const WHEEL_STEP_MS = 100;
const SCROLL_STEP_MS = 200;
/** Time limit for waiting for a smooth scroll. */
const SCROLL_LIMIT_MS = 2000;
const TOP = { y: 0 };

type ZoomPoint = Pick<Point, "y"> & Partial<Point>;

/** A point of the content that must keep its position on the screen while zooming. */
interface ZoomAnchor {
  /** The position in the content, at zoom 1. */
  content: Point;
  /** The position from the top left corner of the pane. Without `x`, the pane isn't scrolled horizontally. */
  pane: ZoomPoint;
}

/** The visible part of a document: the panes that scroll it, the zoom, and the properties of the screen. */
export class Viewport extends Initable {
  readonly zoom = new ViewZoom();
  @observable.ref accessor activePane = new ScrollPane(this.zoom);
  /** All panes scroll together. */
  @observable.ref accessor panes: readonly ScrollPane[] = [this.activePane];
  @observable.ref accessor devicePixelRatio = 1;
  /** The magnification of the whole page by a pinch gesture of the browser. */
  @observable.ref accessor visualViewportScale = 1;
  @observable.ref accessor visibilityState: DocumentVisibilityState = "visible";
  /** Disables zooming by wheel and pinch, also for panes that are attached later. */
  disableZoom = false;
  readonly onScroll = event();
  /** Fires when the user has zoomed with the wheel or a pinch. */
  readonly onZoomGesture = event();
  /**
   * Runs a scroll after the content has been resized to the new zoom. Replaced by the code that resizes the content.
   */
  scrollScheduler = (scroll: () => void): void => scroll();
  /** Returns the left edge of the content in the scrolled area. Replaced by the code that positions the content. */
  contentLeft = (): number => 0;
  #anchor: ZoomAnchor | undefined;

  get element(): HTMLElement | undefined {
    return this.activePane.element;
  }
  get viewport(): ObservableViewRect {
    return this.activePane.viewport;
  }
  get contentFrame(): ViewRect {
    return this.activePane.contentFrame;
  }
  get relativeContentFrame(): ObservableViewRect {
    return this.activePane.relativeContentFrame;
  }

  override init(): void {
    super.init();
    const ended = new AbortController();
    let listening = new AbortController();
    this.onDestroy(() => ended.abort());
    this.#followPixelRatio(ended.signal);
    this.#followWindow(ended.signal);
    this.onDestroy(this.throttledScrollTo.cancel);
    autorun(() => {
      listening.abort();
      listening = new AbortController();
      for (const pane of this.panes) this.#listen(pane, AbortSignal.any([listening.signal, ended.signal]));
    });
    autorun(() => {
      for (const { viewport } of this.panes) viewport.setValue({ zoom: this.zoom.value });
    });
  }

  @action setPanes(panes: readonly [ScrollPane, ...ScrollPane[]]): void {
    this.panes = panes;
    this.activePane = panes[0];
  }

  @action setActivePane(pane: ScrollPane): void {
    this.activePane = pane;
  }

  zoomIn(): void {
    this.#zoomAround(TOP, () => this.zoom.zoomIn());
  }

  zoomOut(): void {
    this.#zoomAround(TOP, () => this.zoom.zoomOut());
  }

  /** Keeps the content at `point` of the pane in place. By default, the content at the top. */
  setZoom(value: number, point: ZoomPoint = TOP): void {
    this.#zoomAround(point, () => this.zoom.setZoom(value));
  }

  /** An omitted coordinate stays unchanged. */
  scrollTo({ x, y }: Partial<Point>, behavior: ScrollBehavior = "smooth"): void {
    this.element?.scrollTo({ left: x, top: y, behavior });
    // The element fires its scroll event only in the next frame.
    this.activePane.handleScroll();
  }

  /** Limits frequent scrolls to one at a time. The last position is always reached. */
  readonly throttledScrollTo = throttle(
    (point: Partial<Point>, behavior?: ScrollBehavior) => this.scrollTo(point, behavior),
    SCROLL_STEP_MS,
  );

  scrollBy({ x, y }: Point, behavior?: ScrollBehavior): void {
    this.scrollTo({ x: this.viewport.x + x, y: this.viewport.y + y }, behavior);
  }

  /** Resolves after the scroll. Returns `false` if there was nothing to scroll or `signal` has aborted. */
  async scrollToAndWait(
    { x = this.viewport.x, y = this.viewport.y }: Partial<Point>,
    { behavior, signal }: { behavior?: ScrollBehavior; signal?: AbortSignal } = {},
  ): Promise<boolean> {
    const { element, viewport } = this;
    if (!element || signal?.aborted || Math.hypot(x - viewport.x, y - viewport.y) <= 1) return false;
    const over = AbortSignal.any([AbortSignal.timeout(SCROLL_LIMIT_MS), ...(signal ? [signal] : [])]);
    await new Promise((resolve) => {
      element.addEventListener("scrollend", resolve, { once: true, signal: over });
      over.addEventListener("abort", resolve);
      this.scrollTo({ x, y }, behavior);
    });
    if (signal?.aborted) this.scrollTo({ x: element.scrollLeft, y: element.scrollTop }, "instant");
    return !signal?.aborted;
  }

  @action #zoomAround(point: ZoomPoint, change: () => void): void {
    const { viewport, zoom } = this;
    // Several zoom steps may precede the scroll. Only before the first one, the scroll position matches the zoom.
    const isScheduled = this.#anchor !== undefined;
    this.#anchor ??= {
      content: {
        x: (viewport.x + (point.x ?? 0) - this.contentLeft()) / zoom.value,
        y: (viewport.y + point.y) / zoom.value,
      },
      pane: point,
    };
    change();
    if (!isScheduled) this.scrollScheduler(() => this.#scrollOnZoom());
  }

  #scrollOnZoom(): void {
    const { content, pane } = this.#anchor!;
    const zoom = this.zoom.value;
    this.#anchor = undefined;
    const x = pane.x === undefined ? undefined : Math.round(this.contentLeft() + content.x * zoom - pane.x);
    this.scrollTo({ x, y: Math.round(content.y * zoom - pane.y) }, "instant");
  }

  #listen(pane: ScrollPane, signal: AbortSignal): void {
    const { element } = pane;
    if (!element) return;
    const stop = pane.scrolled((delta) => {
      for (const other of this.panes) if (other !== pane) other.scrollBy(delta);
      this.onScroll.fire();
    });
    signal.addEventListener("abort", stop);
    element.addEventListener("pointerenter", () => this.setActivePane(pane), { signal });
    if (!this.disableZoom) this.#listenForZoom(element, signal);
  }

  #listenForZoom(element: HTMLElement, signal: AbortSignal): void {
    const zoomAt = ({ x, y }: Point, change: () => void) => {
      const { left, top } = element.getBoundingClientRect();
      this.onZoomGesture.fire();
      this.#zoomAround({ x: x - left, y: y - top }, change);
    };
    const step = throttle((wheel: WheelEvent) => zoomAt(wheel, () => this.zoom.zoomWheel(wheel.deltaY)), WHEEL_STEP_MS);
    signal.addEventListener("abort", step.cancel);
    // A pinch on a touchpad is also reported as a wheel event with Ctrl.
    const handleWheel = (wheel: WheelEvent) => {
      if (!wheel.ctrlKey && !wheel.metaKey) return;
      wheel.preventDefault();
      if (wheel.deltaY) step(wheel);
    };
    element.addEventListener("wheel", handleWheel, { passive: false, signal });
    const startPinch = (center: Point) => {
      const start = this.zoom.value;
      return (scale: number) => zoomAt(center, () => this.zoom.setZoom(start * scale));
    };
    followPinches(element, startPinch, signal);
  }

  #followWindow(signal: AbortSignal): void {
    const read = () =>
      runInAction(() => {
        this.visibilityState = document.visibilityState;
        this.visualViewportScale = window.visualViewport?.scale ?? 1;
      });
    document.addEventListener("visibilitychange", read, { signal });
    window.visualViewport?.addEventListener("resize", read, { signal });
    read();
  }

  /** The ratio changes when the window is moved to another screen. */
  @action #followPixelRatio(signal: AbortSignal): void {
    this.devicePixelRatio = window.devicePixelRatio;
    const unchanged = matchMedia(`(resolution: ${window.devicePixelRatio}dppx)`);
    unchanged.addEventListener("change", () => this.#followPixelRatio(signal), { once: true, signal });
  }
}

export const viewport = service(Viewport);
