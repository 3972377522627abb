/*
 * Adds a callback to `sheetScene` that returns the dashed frames for a pane. It reads the ranges,
 * geometry, zoom and animation phase from the stores on each call, so nothing has to be passed on
 * when a copy changes.
 */
import { copiedFrameNodes } from "@zorvy/grid";
import { rangeOf } from "@zorvy/ranges";
import { Initable, service } from "@zorvy/signals";
import { AnimationSteps } from "../grid/AnimationSteps.ts";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { sheetScene } from "../grid/SheetScene.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { copiedRangeStore } from "./CopiedRangeStore.ts";
import { copyFormatStore } from "./CopyFormatStore.ts";

const STEP_MS = 120;

/** Animated dashes around the copied cells, or around the source of the format painter while it is on. */
class CopiedFrames extends Initable {
  override init(): void {
    super.init();
    const march = new AnimationSteps(() => copiedRangeStore.copied !== undefined, STEP_MS);
    sheetScene.add((pane) => {
      // The source of the format painter goes first: while it is set, the copied cells have no
      // frame, though they remain copied.
      const paths = copyFormatStore.source ? [copyFormatStore.source] : (copiedRangeStore.copied?.paths ?? []);
      const scene = { geometry: gridDataStore.geometry, zoom: scrollStore.zoom, phase: march.steps };
      // Copied ranges outlive a switch to another sheet, where their frames mustn't appear.
      return paths
        .filter(([sheet]) => sheet === sheetsStore.activeSheetIndex)
        .flatMap((path) => copiedFrameNodes(rangeOf(path), scene, pane));
    });
  }
}

export const copiedFrames = service(CopiedFrames);
