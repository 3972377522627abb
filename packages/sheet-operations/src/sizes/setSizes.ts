import { SheetOp } from "@zorvy/instructions";
import { MAX_ROWS, type Span } from "@zorvy/ranges";
import { clamp } from "@zorvy/utils";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { expandOutlineGroups } from "../lines/expandOutlineGroups.ts";
import { unfilteredRows } from "../lines/filteredRows.ts";
import { appendSpan } from "../lines/spans.ts";

/** The limits of other programs: in digits of the default font, and in points. */
export const MAX_COLUMN_WIDTH = 255;
export const MAX_ROW_HEIGHT = 409.5;

/**
 * Sets the width of columns in digits of the default font, and shows hidden ones among them. With `isFitted`, the width
 * is based on the contents and can grow with them.
 */
export function setColumnWidth(
  context: InstructionContext,
  sheet: number,
  [first, last]: Span,
  width: number,
  { isFitted = false } = {},
): void {
  const props = Object.entries({
    customWidth: true,
    width: clamp(width, 0, MAX_COLUMN_WIDTH),
    bestFit: isFitted || null,
    hidden: null,
  });
  context.add({ t: SheetOp.UpdateColumns, path: [sheet, -1, first, -1, last], props });
  expandOutlineGroups(context, sheet, "columns", [[first, last]]);
}

/**
 * Sets a custom height of rows in points, which no longer depends on their contents. Shows rows that the user has
 * hidden. Filtered-out rows don't change.
 */
export function setRowHeight(context: InstructionContext, sheet: number, rows: Span, height: number): void {
  const props = Object.entries({
    ht: clamp(height, 0, MAX_ROW_HEIGHT),
    customHeight: true,
    hidden: null,
    isHiddenByUser: null,
  });
  const isAll = rows[0] === 0 && rows[1] === MAX_ROWS - 1;
  const worksheet = context.worksheet(sheet);
  const unfiltered = unfilteredRows(worksheet, rows);
  for (const [first, last] of unfiltered) {
    const spans: Span[] = isAll ? [] : [[first, last]];
    if (isAll)
      worksheet.sheetData.walkRows(
        first,
        last,
        (row, { ht, hidden }) => (hidden || ht !== undefined) && appendSpan(spans, row),
      );
    for (const [top, bottom] of spans)
      context.add({ t: SheetOp.UpdateRows, path: [sheet, top, -1, bottom, -1], props });
  }
  expandOutlineGroups(context, sheet, "rows", unfiltered);
  // The height of all rows becomes the default of the sheet, which saves a million entries in the file.
  if (!isAll) return;
  const format = { ...worksheet.sheetFormatPr, defaultRowHeight: clamp(height, 0, MAX_ROW_HEIGHT), customHeight: true };
  context.update(["worksheet", sheet], "sheetFormatPr", format);
}

/** Makes the height of rows depend on their contents again, except for filtered-out rows. */
export function resetRowHeight(context: InstructionContext, sheet: number, [first, last]: Span): void {
  const worksheet = context.worksheet(sheet);
  const { customHeight, defaultRowHeight } = worksheet.sheetFormatPr ?? {};
  // If the sheet has a custom default height, rows without `ht` are never fitted to their contents. These rows get an
  // explicit height that isn't custom.
  const props = Object.entries({ ht: (customHeight && defaultRowHeight) || null, customHeight: null });
  const end = Math.min(last, worksheet.sheetData.usedArea?.[2] ?? -1);
  for (const [top, bottom] of unfilteredRows(worksheet, [first, end]))
    context.add({ t: SheetOp.UpdateRows, path: [sheet, top, -1, bottom, -1], props });
}
