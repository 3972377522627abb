import { type Point, type Size, viewport } from "@zorvy/graphics";
import { type GridState, layOutPanes, type Pane } from "@zorvy/grid";
import { action, computed, observable, service } from "@zorvy/signals";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { commandManager } from "../editing/CommandManager.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { frozenPanesStore } from "./FrozenPanesStore.ts";
import { gridDataStore } from "./GridDataStore.ts";

/** What the window shows of the active sheet, and how far it is scrolled. */
export class PanesStore implements GridState {
  /** Of the grid on the screen, headers included. */
  @observable.ref accessor size: Size = { width: 0, height: 0 };
  /** In pixels at zoom 1, from where nothing is scrolled. */
  @observable.ref accessor scroll: Point = { x: 0, y: 0 };

  get model(): SpreadsheetModel {
    return commandManager.model;
  }
  get sheet(): number {
    return sheetsStore.activeSheetIndex;
  }
  get geometry() {
    return gridDataStore.geometry;
  }
  get zoom(): number {
    return viewport.zoom.value;
  }
  get pixelRatio(): number {
    return viewport.devicePixelRatio;
  }
  get showsGridLines(): boolean {
    return gridDataStore.worksheet?.sheetViews.sheetView[0]?.showGridLines ?? true;
  }

  /** The one that scrolls both ways comes last. */
  @computed get panes(): readonly Pane[] {
    const { geometry, scroll, size, zoom, pixelRatio } = this;
    const { rows: frozenRows, columns: frozenColumns } = frozenPanesStore;
    return layOutPanes({ geometry, frozenRows, frozenColumns, scroll, size, zoom, pixelRatio });
  }

  @action scrollBy({ x, y }: Point): void {
    const { scroll } = this;
    this.scroll = { x: Math.max(scroll.x + x, 0), y: Math.max(scroll.y + y, 0) };
  }
}

export const panesStore = service(PanesStore);
