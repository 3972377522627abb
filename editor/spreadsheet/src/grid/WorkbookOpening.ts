import { isPrintPreparationRenderer } from "@zorvy/editor-shared";
import type { GridRenderer } from "@zorvy/grid";
import { logger, observable, runInAction, service, when } from "@zorvy/signals";
import { sleep, yieldToOtherTasks } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { commandManager } from "../editing/CommandManager.ts";
import { fittedRowsStore } from "./FittedRowsStore.ts";
import { gridDataStore } from "./GridDataStore.ts";
import { ALL_ROWS, scrollStore } from "./ScrollStore.ts";

/** A hidden window doesn't paint, but its workbook must open as well. */
const PAINT_LIMIT_MS = 300;

/** The progress of showing a workbook while it is opened. */
export class WorkbookOpening {
  /** Whether there is a workbook, or at least its first rows. */
  @observable.ref accessor isShown = false;
  /** The renderer of the cells. */
  @observable.ref accessor renderer: GridRenderer | undefined;
  /** Whether the first cells have been painted. */
  @observable.ref accessor #isPainted = false;

  /** Shows a workbook, which may replace its own first rows. `rows` are those that are already loaded. */
  async show(model: SpreadsheetModel, rows = ALL_ROWS): Promise<void> {
    commandManager.load(model);
    scrollStore.scrollableRows = rows;
    await this.showLoaded();
  }

  /** Shows the workbook that is already loaded. */
  async showLoaded(): Promise<void> {
    await gridDataStore.loadFont();
    if (!this.isShown) {
      // Measuring the first rows takes time, so it runs in a task of its own before the first render.
      service.instantiate(fittedRowsStore);
      await yieldToOtherTasks();
    }
    this.isShown = true;
    if (isPrintPreparationRenderer()) return;
    await (this.#isPainted ? yieldToOtherTasks() : Promise.race([when(() => this.#isPainted), sleep(PAINT_LIMIT_MS)]));
  }

  /** Called when the first frame with cells has been rendered. */
  async onFirstPaint(): Promise<void> {
    // Waits until the browser has displayed the frame.
    await sleep(0);
    performance.mark("workbook-first-screen");
    logger.info("First screen is painted", "desktop", { additional: { time: Date.now() } });
    runInAction(() => {
      this.#isPainted = true;
    });
  }
}

export const workbookOpening = service(WorkbookOpening);
