import { action, autorun, event, Initable, observable, runInAction, service } from "@zorvy/signals";
import { throttle } from "@zorvy/utils";
import { followPinches } from "./followPinches.ts";
import { ScrollPane } from "./ScrollPane.ts";
import type { ObservableViewRect, Point, ViewRect } from "./ViewRect.ts";
import { ViewZoom } from "./ViewZoom.ts";

const WHEEL_STEP_MS = 100;
const SCROLL_STEP_MS = 200;
/** How long a smooth scroll may take before nobody waits for it any more. */
const SCROLL_LIMIT_MS = 2000;
const TOP = { y: 0 };

type ZoomPoint = Pick<Point, "y"> & Partial<Point>;

/** A point of the content that has to stay where it is on the screen. */
interface ZoomAnchor {
  /** In the content, at zoom 1. */
  content: Point;
  /** From the top left corner of the pane. Without an x, the pane stays where it is sideways. */
  pane: ZoomPoint;
}

/** What the user sees of a document: the panes that scroll over it, the zoom, and the screen that they are on. */
export class Viewport extends Initable {
  readonly zoom = new ViewZoom();
  @observable.ref accessor activePane = new ScrollPane(this.zoom);
  /** They all scroll together. */
  @observable.ref accessor panes: readonly ScrollPane[] = [this.activePane];
  @observable.ref accessor devicePixelRatio = 1;
  /** How far the user has magnified the whole page with two fingers. */
  @observable.ref accessor visualViewportScale = 1;
  @observable.ref accessor visibilityState: DocumentVisibilityState = "visible";
  /** Neither the wheel nor two fingers zoom. It counts for panes that get their element later. */
  disableZoom = false;
  readonly onScroll = event();
  /** The user has zoomed with the wheel or with two fingers. */
  readonly onZoomGesture = event();
  /** Runs a scroll once the content has the size of the new zoom. Whoever sizes the content says when that is. */
  scrollScheduler = (scroll: () => void): void => scroll();
  /** Where the content begins, from the left of all that scrolls. Whoever places it there says so. */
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

  /** What is at the point of the pane stays there: without one, what is at its top. */
  setZoom(value: number, point: ZoomPoint = TOP): void {
    this.#zoomAround(point, () => this.zoom.setZoom(value));
  }

  /** A coordinate that isn't given stays as it is. */
  scrollTo({ x, y }: Partial<Point>, behavior: ScrollBehavior = "smooth"): void {
    this.element?.scrollTo({ left: x, top: y, behavior });
    // The element itself tells only in the next frame.
    this.activePane.handleScroll();
  }

  /** Scrolls for code that asks often. The last place asked for is where it ends. */
  readonly throttledScrollTo = throttle(
    (point: Partial<Point>, behavior?: ScrollBehavior) => this.scrollTo(point, behavior),
    SCROLL_STEP_MS,
  );

  scrollBy({ x, y }: Point, behavior?: ScrollBehavior): void {
    this.scrollTo({ x: this.viewport.x + x, y: this.viewport.y + y }, behavior);
  }

  /** Returns whether there was a way to go, and the signal didn't stop it. */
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
    // Several steps may come before the scroll. Only at the first one is the pane where the zoom has it.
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
    // A pinch on a touchpad comes as a wheel with Ctrl too.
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
