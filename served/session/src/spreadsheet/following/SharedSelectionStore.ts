/*
 * Subscribes to other users' edits on `init` and, after each one, passes the selection of every
 * sheet that existed before it through `selectionAfter`. Selections are kept by `sheetId`, because
 * sheet indexes can shift.
 */
import {
  type CommittedChange,
  remoteEdits,
  SelectionStore,
  savedSelection,
  sheetsStore,
} from "@zorvy/spreadsheet-editor/shared";
import { isEqual } from "@zorvy/utils";
import { selectionAfter } from "./selectionAfter.ts";

/** Moves the selection along when other users move its cells. */
export class SharedSelectionStore extends SelectionStore {
  override init(): void {
    super.init();
    remoteEdits.changed((change) => this.#follow(change));
  }

  #follow(change: CommittedChange): void {
    this.forgetSteps();
    for (const [sheet, { sheetId = 0 }] of change.before.workbook.sheets.sheet.entries()) {
      // A sheet without an entry here starts from the selection saved in the workbook.
      const before = this.bySheet.get(sheetId) ?? savedSelection(change.before.worksheet[sheet]);
      const isActive = sheetId === sheetsStore.activeSheetId;
      const after = selectionAfter(before, { change, sheet }, (range) =>
        isActive ? this.includeMergedCells(range) : range,
      );
      if (!isEqual(after, before)) this.bySheet.set(sheetId, after);
      this.noteHiding(change, sheetId, before, after);
    }
  }
}
