import { lazyComponent, openForTyping } from "@zorvy/editor-shared";
import { containsCell } from "@zorvy/ranges";
import { filtersOf, type SheetFilter } from "@zorvy/sheet-operations";
import { computed, observable, service } from "@zorvy/signals";
import { commandManager } from "../editing/CommandManager.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";

export const FilterPopup = lazyComponent(() => import("./FilterPopup.tsx"), "FilterPopup");

/** The filters of the active sheet, and the column whose pop-up is open. */
export class FilterStore {
  /** On the sheet. */
  @observable.ref accessor openColumn:
    | { readonly sheetId: number; readonly row: number; readonly column: number }
    | undefined;

  @computed get filters(): readonly SheetFilter[] {
    return sheetsStore.worksheet ? filtersOf(commandManager.model, sheetsStore.activeSheetIndex) : [];
  }

  /** The one that the active cell is in, or else the sheet's own. */
  get current(): SheetFilter | undefined {
    return this.around ?? this.filters.find(({ place }) => place.tableIndex === undefined);
  }

  get around(): SheetFilter | undefined {
    const [row, column] = selectionStore.activeCell;
    return this.filters.find(({ range }) => containsCell(range, row, column));
  }

  open(row: number, column: number): Promise<void> {
    return openForTyping(FilterPopup, () => {
      this.openColumn = { sheetId: sheetsStore.activeSheetId, row, column };
    });
  }

  close(): void {
    this.openColumn = undefined;
  }

  isOpen(row: number, column: number): boolean {
    const open = this.openColumn;
    return open?.sheetId === sheetsStore.activeSheetId && open.row === row && open.column === column;
  }
}

export const filterStore = service(FilterStore);
