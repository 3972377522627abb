import { othersEdits, ScrollStore } from "@zorvy/spreadsheet-editor/shared";
import { linesAfter } from "./places.ts";

/** What the user looks at stays there when others insert or delete lines before it. */
export class SharedScrollStore extends ScrollStore {
  override init(): void {
    super.init();
    othersEdits.changed((change) => {
      for (const [sheet, { sheetId = 0 }] of change.before.workbook.sheets.sheet.entries()) {
        const place = this.places.get(sheetId);
        if (!place) continue;
        const { row, column } = place;
        // Who is at the beginning of the sheet stays there.
        const line = row.line && linesAfter([sheet, row.line, -1, row.line, -1], change)[1];
        const columnLine = column.line && linesAfter([sheet, -1, column.line, -1, column.line], change)[2];
        if (line === row.line && columnLine === column.line) continue;
        this.places.set(sheetId, { ...place, row: { ...row, line }, column: { ...column, line: columnLine } });
      }
    });
  }
}
