import { contentAlignment, PAGE_PADDING } from "@zorvy/core";
import { appStore, userSettingsStore } from "@zorvy/editor-shared";
import { viewport } from "@zorvy/graphics";
import { action, event, Initable, observable, reaction, service } from "@zorvy/signals";
import { documentView } from "./DocumentView.ts";

/** Delay between resizing the window and adapting the zoom. */
const RESIZE_DELAY_MS = 100;

/** The zoom as the user has chosen it: a fixed number, or fitting the pages to the window. */
export class ZoomStore extends Initable {
  @observable.ref accessor autoZoom = false;
  /** Fires before the zoom that the user has chosen is applied. */
  readonly onChoice = event();

  get zoom(): number {
    return viewport.zoom.value;
  }
  get zoomMin(): number {
    return viewport.zoom.zoomMin;
  }
  get zoomMax(): number {
    return viewport.zoom.zoomMax;
  }

  override init(): void {
    super.init();
    this.#configureCompactUi();
    this.#keepBetweenWindows();
    viewport.onZoomGesture(() => this.setAutoZoom(false));
    reaction(
      () => this.#fittingZoom,
      () => this.#fit(),
      { delay: RESIZE_DELAY_MS },
    );
    this.#fit();
    reaction(
      () => this.#leftOfLines,
      (x) => x !== undefined && viewport.scrollTo({ x }, "instant"),
      { delay: RESIZE_DELAY_MS },
    );
  }

  @action setZoom(value: number): void {
    this.autoZoom = false;
    this.onChoice.fire();
    viewport.setZoom(value);
  }

  @action setAutoZoom(on: boolean): void {
    this.autoZoom = on;
    this.#fit();
  }

  /** `undefined` while the window or the pages have no width. */
  get #fittingZoom(): number | undefined {
    const [space, pages] = [viewport.viewport.width, viewport.relativeContentFrame.width];
    if (!space || !pages) return undefined;
    // Rounded down, because slightly too wide pages would cause a scroll bar.
    return Math.floor(((space - 2 * PAGE_PADDING - contentAlignment.minLeftOffset) * 100) / pages) / 100;
  }

  /**
   * The scroll position for a pane that is too narrow for the page but wide enough for its text, such as one next to a
   * panel.
   */
  get #leftOfLines(): number | undefined {
    const { viewport: pane, contentFrame, zoom } = viewport;
    const body = documentView.builder?.pages[0]?.body;
    const isWideEnough = contentAlignment.left + contentFrame.width <= pane.width;
    if (!body || isWideEnough || body.width * zoom.value > pane.width) return undefined;
    return contentAlignment.left + (body.x + body.width / 2) * zoom.value - pane.width / 2;
  }

  #fit(): void {
    const zoom = this.#fittingZoom;
    if (this.autoZoom && zoom !== undefined) viewport.setZoom(zoom);
  }

  /** Uses the zoom of the last window for a new one. */
  #keepBetweenWindows(): void {
    const [zoom, autoZoom] = ["zoom", "autoZoom"].map((key) => userSettingsStore.getLocalStorageSettings(key));
    if (typeof zoom === "number") viewport.setZoom(zoom);
    if (typeof autoZoom === "boolean") this.autoZoom = autoZoom;
    reaction(
      () => this.autoZoom,
      (isOn) => userSettingsStore.updateLocalStorageSetting("autoZoom", isOn),
    );
    reaction(
      () => !this.autoZoom && this.zoom,
      (chosen) => chosen && userSettingsStore.updateLocalStorageSetting("zoom", chosen),
    );
  }

  #configureCompactUi(): void {
    const { isCompactUi } = appStore;
    this.autoZoom = isCompactUi;
    contentAlignment.setDefaultLeftOffset(isCompactUi ? 0 : 40);
    if (isCompactUi) viewport.zoom.setBounds({ min: 0.4 });
  }
}

export const zoomStore = service(ZoomStore);
