import { SheetOp } from "@zorvy/instructions";
import { MAX_COLUMNS, MAX_ROWS, type Span } from "@zorvy/ranges";
import { columnRecordAt } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { columnSpans } from "./columns.ts";

/**
 * Marks collapsed groups as expanded if some of their rows or columns are visible now. Otherwise, other programs would
 * hide them again. The mark is stored in the summary row or column next to the group.
 */
export function expandOutlineGroups(
  context: InstructionContext,
  sheet: number,
  lines: "rows" | "columns",
  shown: readonly Span[],
): void {
  const worksheet = context.worksheet(sheet);
  const { summaryBelow = true, summaryRight = true } = worksheet.sheetPr?.outlinePr ?? {};
  const isRows = lines === "rows";
  const isBehind = isRows ? summaryBelow : summaryRight;
  const folded: number[] = [];
  if (isRows)
    worksheet.sheetData.walkRows(0, MAX_ROWS - 1, (row, { collapsed }) => void (collapsed && folded.push(row)));
  else
    for (const span of columnSpans(worksheet, [0, MAX_COLUMNS - 1]))
      if (span.column?.collapsed) folded.push(isBehind ? span.first : span.last);

  const levelOf = (line: number) =>
    (isRows ? worksheet.sheetData.rowProperties(line) : columnRecordAt(worksheet, line))?.outlineLevel ?? 0;
  for (const total of folded) {
    const step = isBehind ? -1 : 1;
    let end = total;
    while (levelOf(end + step) > levelOf(total)) end += step;
    const [top, bottom] = isBehind ? [end, total - 1] : [total + 1, end];
    if (!shown.some(([first, last]) => first <= bottom && last >= top)) continue;
    const [t, path] = isRows
      ? ([SheetOp.UpdateRows, [sheet, total, -1, total, -1]] as const)
      : ([SheetOp.UpdateColumns, [sheet, -1, total, -1, total]] as const);
    context.add({ t, path, props: [["collapsed", null]] });
  }
}
