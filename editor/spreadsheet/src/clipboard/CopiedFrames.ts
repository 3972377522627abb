import { copiedFrameNodes } from "@zorvy/grid";
import { rangeOf } from "@zorvy/ranges";
import { autorun, Initable, observable, service } from "@zorvy/signals";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { sheetScene } from "../grid/SheetScene.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { copiedRangeStore } from "./CopiedRangeStore.ts";
import { copyFormatStore } from "./CopyFormatStore.ts";

const STEP_MS = 120;

/** Frames what was copied with dashes that march, and while the format painter is on, the cells that it copies from. */
class CopiedFrames extends Initable {
  /** How far the dashes have marched, in pixels. */
  @observable.ref accessor #phase = 0;

  override init(): void {
    super.init();
    let timer: ReturnType<typeof setInterval> | undefined;
    const stop = () => clearInterval(timer);
    const march = autorun(() => {
      stop();
      const isStill = !copiedRangeStore.copied || matchMedia("(prefers-reduced-motion: reduce)").matches;
      if (!isStill) timer = setInterval(() => document.hidden || this.#phase++, STEP_MS);
    });
    this.onDestroy(march);
    this.onDestroy(stop);
    sheetScene.add((pane) => {
      const paths = copyFormatStore.source ? [copyFormatStore.source] : (copiedRangeStore.copied?.paths ?? []);
      const scene = { geometry: gridDataStore.geometry, zoom: scrollStore.zoom, phase: this.#phase };
      return paths
        .filter(([sheet]) => sheet === sheetsStore.activeSheetIndex)
        .flatMap((path) => copiedFrameNodes(rangeOf(path), scene, pane));
    });
  }
}

export const copiedFrames = service(CopiedFrames);
