import { type CellFormat, cellFormatAt } from "@zorvy/sheet-operations";
import { computed, service } from "@zorvy/signals";
import { commandManager } from "../editing/CommandManager.ts";
import { selectionStore } from "../grid/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";

/** How the active cell looks. The toolbar shows it, and reads no other cell. */
export class ActiveCellStyleStore {
  @computed.struct get format(): CellFormat | undefined {
    if (!sheetsStore.worksheet) return undefined;
    const [row, column] = selectionStore.activeCell;
    return cellFormatAt(commandManager.model, [sheetsStore.activeSheetIndex, row, column]);
  }

  get bold(): boolean {
    return this.format?.font.b ?? false;
  }
  get italic(): boolean {
    return this.format?.font.i ?? false;
  }
  get strike(): boolean {
    return this.format?.font.strike ?? false;
  }
  get underline(): string {
    return this.format?.font.u ?? "none";
  }
}

export const activeCellStyleStore = service(ActiveCellStyleStore);
