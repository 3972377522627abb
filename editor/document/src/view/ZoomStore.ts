import { contentAlignment, PAGE_PADDING } from "@zorvy/core";
import { appStore, userSettingsStore } from "@zorvy/editor-shared";
import { viewport } from "@zorvy/graphics";
import { action, Initable, observable, reaction, service } from "@zorvy/signals";

/** A window that is being resized is zoomed when it has rested this long. */
const REST_MS = 100;

/** The zoom as the user chooses it: a number, or whatever makes the pages as wide as the window allows. */
export class ZoomStore extends Initable {
  @observable.ref accessor autoZoom = false;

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
  }

  @action setZoom(value: number): void {
    this.autoZoom = false;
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
