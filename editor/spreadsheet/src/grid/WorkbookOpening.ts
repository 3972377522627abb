import { isPrintPreparationRenderer } from "@zorvy/editor-shared";
import type { GridRenderer } from "@zorvy/grid";
import { logger, observable, runInAction, service, when } from "@zorvy/signals";
import { sleep, yieldToOtherTasks } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { commandManager } from "../editing/CommandManager.ts";
import { fittedRowsStore } from "./FittedRowsStore.ts";
import { gridDataStore } from "./GridDataStore.ts";
import { ALL_ROWS, scrollStore } from "./ScrollStore.ts";

/** A window that is hidden paints nothing, and its workbook has to open all the same. */
const PAINT_LIMIT_MS = 300;

/** What the user sees of the page's workbook while that is opened. */
export class WorkbookOpening {
  /** There is a workbook, be it only its beginning. */
  @observable.ref accessor isShown = false;
  /** What paints the cells. */
  @observable.ref accessor renderer: GridRenderer | undefined;
  /** The user sees the first cells. */
  @observable.ref accessor #isPainted = false;

  /** Shows a workbook in place of its beginning, or of nothing. Of a beginning only these rows can be seen. */
  async show(model: SpreadsheetModel, rows = ALL_ROWS): Promise<void> {
    commandManager.load(model);
    scrollStore.rowsInReach = rows;
    await this.appear();
  }

  /** Shows the workbook that the page has, for those who bring that up to date before the user sees it. */
  async appear(): Promise<void> {
    await gridDataStore.loadFont();
    if (!this.isShown) {
      // The heights of the first rows are measured in a task of their own, and not when the page is rendered.
      service.instantiate(fittedRowsStore);
      await yieldToOtherTasks();
    }
    this.isShown = true;
    if (isPrintPreparationRenderer()) return;
    await (this.#isPainted ? yieldToOtherTasks() : Promise.race([when(() => this.#isPainted), sleep(PAINT_LIMIT_MS)]));
  }

  /** The first frame with cells is made. */
  async notePainted(): Promise<void> {
    // The browser has yet to put it on the screen.
    await sleep(0);
    performance.mark("workbook-first-screen");
    logger.info("First screen is painted", "desktop", { additional: { time: Date.now() } });
    runInAction(() => {
      this.#isPainted = true;
    });
  }
}

export const workbookOpening = service(WorkbookOpening);
