/*
 * Adds a layer to the sheet's scene that draws moving stripes over loading AI cells. Its callback
 * reads the stores anew for each pane, and `AnimationSteps` supplies the time.
 */
import { loadingNodes } from "@zorvy/grid";
import { rangeOf } from "@zorvy/ranges";
import { mergeIndexOf } from "@zorvy/sheet-operations";
import { Initable, service } from "@zorvy/signals";
import { AnimationSteps } from "../grid/AnimationSteps.ts";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { sheetScene } from "../grid/SheetScene.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { currentAiCells } from "./currentAiCells.ts";

/**
 * Six steps, for example, move the stripes' clock on by 300 ms.
 */
const STEP_MS = 50;

/** Animates stripes over the cells that wait for the AI service. */
class LoadingStripes extends Initable {
  override init(): void {
    super.init();
    // A cell path begins with its sheet, so cells loading on other sheets don't keep the animation
    // going.
    const cellsOn = (sheet: number) => currentAiCells.store?.loadingCells.filter((cell) => cell[0] === sheet) ?? [];
    const motion = new AnimationSteps(() => cellsOn(sheetsStore.activeSheetIndex).length > 0, STEP_MS);
    sheetScene.add((pane) => {
      const { activeSheetIndex, worksheet } = sheetsStore;
      const cells = cellsOn(activeSheetIndex);
      if (!worksheet || !cells.length) return [];
      const merges = mergeIndexOf(worksheet);
      // Stripes cover the whole merged range, not just the cell with the formula.
      const ranges = cells.map((cell) => merges.at(cell[1], cell[2])?.range ?? rangeOf(cell));
      const scene = { geometry: gridDataStore.geometry, zoom: scrollStore.zoom, time: motion.steps * STEP_MS };
      return loadingNodes(ranges, scene, pane);
    });
  }
}

export const loadingStripes = service(LoadingStripes);
