import { remoteEdits, ScrollStore } from "@zorvy/spreadsheet-editor/shared";
import { rangeAfterShifts } from "./places.ts";

/** Keeps the visible cells in place when other users insert or delete rows or columns before them. */
export class SharedScrollStore extends ScrollStore {
  override init(): void {
    super.init();
    remoteEdits.changed((change) => {
      for (const [sheet, { sheetId = 0 }] of change.before.workbook.sheets.sheet.entries()) {
        const place = this.places.get(sheetId);
        if (!place) continue;
        const { row, column } = place;
        // A sheet that is scrolled to its beginning stays there.
        const line = row.line && rangeAfterShifts([sheet, row.line, -1, row.line, -1], change)[1];
        const columnLine = column.line && rangeAfterShifts([sheet, -1, column.line, -1, column.line], change)[2];
        if (line === row.line && columnLine === column.line) continue;
        this.places.set(sheetId, { ...place, row: { ...row, line }, column: { ...column, line: columnLine } });
      }
    });
  }
}
