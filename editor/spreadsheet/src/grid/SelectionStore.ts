import type { Range } from "@zorvy/ranges";
import { mergeIndexOf } from "@zorvy/sheet-operations";
import { AtomMap, action, computed, service } from "@zorvy/signals";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { type SheetSelection, selectionOfFile } from "./fileView.ts";

/** What is selected on each sheet. It begins with what the file selects. */
export class SelectionStore {
  /** By the ids of the sheets. */
  readonly #selections = new AtomMap<number, SheetSelection>();

  get selections(): readonly Range[] {
    return this.#current.ranges;
  }

  /** The active cell, or the merged range that it lies in. */
  @computed.struct get activeCell(): Range {
    const [row, column] = this.#current.activeCell;
    const merge = sheetsStore.worksheet && mergeIndexOf(sheetsStore.worksheet).at(row, column);
    return merge?.range ?? [row, column, row, column];
  }

  /** Selects ranges on the active sheet. */
  @action updateSelections(selection: SheetSelection): void {
    this.#selections.set(sheetsStore.activeSheetId, selection);
  }

  @computed get #current(): SheetSelection {
    return this.#selections.get(sheetsStore.activeSheetId) ?? this.#selectionOfFile;
  }

  @computed.struct get #selectionOfFile(): SheetSelection {
    return selectionOfFile(sheetsStore.worksheet);
  }
}

export const selectionStore = service(SelectionStore);
