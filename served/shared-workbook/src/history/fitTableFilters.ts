import { type EditInstruction, SheetOp } from "@zorvy/instructions";
import { fromA1Text, toA1Text } from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import type { SpreadsheetModel, WorkbookDraft } from "@zorvy/workbook";
import { sheetsBehind } from "./joinNotes.ts";

/** A table's filter has the cells of the table. Yields what gives it these where one user has resized the table that another one filters. */
export function* fitTableFilters(before: SpreadsheetModel, draft: WorkbookDraft): Generator<EditInstruction> {
  for (const [at, { tableParts }, old] of sheetsBehind(before, draft)) {
    if (tableParts === old?.tableParts) continue;
    for (const [index, { table }] of tableParts.tablePart.entries()) {
      const [range, filtered] = [table?.ref, table?.autoFilter?.ref].map((ref = "") => fromA1Text(ref));
      if (!range || !filtered) continue;
      const [top, left, bottom, right] = range;
      const next = [top, left, bottom - (table!.totalsRowCount ?? 0), right] as const;
      const path = ["worksheet", at, "tableParts", "tablePart", index, "table", "autoFilter"];
      if (!isEqual(filtered, next)) yield { t: SheetOp.UpdateElement, path, prop: "ref", v: toA1Text(next) };
    }
  }
}
