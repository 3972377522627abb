import { contentAlignment, PAGE_PADDING } from "@zorvy/core";
import { appStore, userSettingsStore } from "@zorvy/editor-shared";
import { viewport } from "@zorvy/graphics";
import { action, event, Initable, observable, reaction, service } from "@zorvy/signals";
import { documentView } from "./DocumentView.ts";

/** A window that is being resized is zoomed when it has rested this long. */
const REST_MS = 100;

/** The zoom as the user chooses it: a number, or whatever makes the pages as wide as the window allows. */
export class ZoomStore extends Initable {
  @observable.ref accessor autoZoom = false;
  /** The user is about to get the zoom that he has chosen. */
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
      { delay: REST_MS },
    );
    this.#fit();
    reaction(
      () => this.#leftOfLines,
      (x) => x !== undefined && viewport.scrollTo({ x }, "instant"),
      { delay: REST_MS },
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

  /** Nothing as long as the window or the pages have no width. */
  get #fittingZoom(): number | undefined {
    const [room, pages] = [viewport.viewport.width, viewport.relativeContentFrame.width];
    if (!room || !pages) return undefined;
    // Rounded up, the pages would be too wide by a few pixels, and bring a scroll bar.
    return Math.floor(((room - 2 * PAGE_PADDING - contentAlignment.minLeftOffset) * 100) / pages) / 100;
  }

  /** Where a pane begins that is too narrow for the pages, as beside a panel, but has room for whole lines. */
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

  /** A new window begins as the user has left the last one. */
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
