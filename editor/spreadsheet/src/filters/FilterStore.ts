import { lazyComponent, openHoldingInput } from "@zorvy/editor-shared";
import { containsCell } from "@zorvy/ranges";
import { filtersOf, findWholeFilterRange, type SheetFilter } from "@zorvy/sheet-operations";
import { computed, observable, service } from "@zorvy/signals";
import { commandManager } from "../editing/CommandManager.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { TrackedCells } from "../selection/TrackedCells.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";

export const FilterPopup = lazyComponent(() => import("./FilterPopup.tsx"), "FilterPopup");

/** The filters of the active sheet, and the column whose pop-up is open. */
export class FilterStore {
  /** The header cell of the column whose pop-up is open. */
  @observable.ref accessor #opened: TrackedCells | undefined;

  @computed get filters(): readonly SheetFilter[] {
    return sheetsStore.worksheet ? filtersOf(commandManager.model, sheetsStore.activeSheetIndex) : [];
  }

  /** The filter around the active cell, or otherwise that of the sheet. */
  get current(): SheetFilter | undefined {
    return this.around ?? this.filters.find(({ place }) => place.tableIndex === undefined);
  }

  get around(): SheetFilter | undefined {
    const [row, column] = selectionStore.activeCell;
    return this.filters.find(({ range }) => containsCell(range, row, column));
  }

  /** Like `around`, but also finds the sheet's own filter from rows of its list that it doesn't include yet. */
  findForActiveCell(): SheetFilter | undefined {
    if (this.around) return this.around;
    const [row, column] = selectionStore.activeCell;
    const range = findWholeFilterRange(commandManager.model, sheetsStore.activeSheetIndex);
    return range && containsCell(range, row, column) ? this.current : undefined;
  }

  open(row: number, column: number): Promise<void> {
    return openHoldingInput(FilterPopup, () => {
      this.close();
      this.#opened = new TrackedCells([row, column, row, column]);
    });
  }

  close(): void {
    this.#opened?.stop();
    this.#opened = undefined;
  }

  isOpen(row: number, column: number): boolean {
    return `${this.#opened?.path}` === `${[sheetsStore.activeSheetIndex, row, column, row, column]}`;
  }
}

export const filterStore = service(FilterStore);
