import { type AttributeChanges, SheetOp } from "@zorvy/instructions";
import { MAX_COLUMNS, MAX_ROWS, type Span } from "@zorvy/ranges";
import { ok, type Result, sum } from "@zorvy/utils";
import { columnRecordAt, type WorksheetNode } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { refuse } from "../context/refuse.ts";
import { columnSpans, defaultColumnWidth } from "../lines/columns.ts";
import { expandOutlineGroups } from "../lines/expandOutlineGroups.ts";
import { rowsHiddenByFilter, rowsUnderFilters } from "../lines/filteredRows.ts";
import { appendSpan, subtractSpans } from "../lines/spans.ts";
import { updateLineProperties } from "../lines/updateLineProperties.ts";
import { hasLockedLines } from "../protection/requireUnlocked.ts";

export type RowsOrColumns = "rows" | "columns";

/** Returns the hidden rows or columns of a sheet. Files can also hide them with the size 0. */
export function hiddenSpans(worksheet: WorksheetNode, lines: RowsOrColumns): Span[] {
  const spans: Span[] = [];
  if (lines === "rows") {
    worksheet.sheetData.walkRows(
      0,
      MAX_ROWS - 1,
      (row, { hidden, ht }) => (hidden || ht === 0) && appendSpan(spans, row),
    );
    return spans;
  }
  for (const { first, last, column } of columnSpans(worksheet, [0, MAX_COLUMNS - 1])) {
    if (column?.hidden || column?.width === 0) appendSpan(spans, first, last);
  }
  return spans;
}

/** Whether a cell is invisible because its row or column is hidden. */
export function isHiddenCell(worksheet: WorksheetNode, row: number, col: number): boolean {
  const { hidden, ht } = worksheet.sheetData.rowProperties(row) ?? {};
  const column = columnRecordAt(worksheet, col);
  return !!hidden || ht === 0 || !!column?.hidden || column?.width === 0;
}

/** Returns the hidden rows or columns that the user can show again, which excludes filtered-out rows. */
export function showableSpans(worksheet: WorksheetNode, lines: RowsOrColumns): Span[] {
  const hidden = hiddenSpans(worksheet, lines);
  const filtered = lines === "rows" ? rowsHiddenByFilter(worksheet, [0, MAX_ROWS - 1]) : [];
  return filtered.length ? hidden.flatMap((span) => subtractSpans(span, filtered)) : hidden;
}

/**
 * Hides or shows rows or columns. Returns them together with adjacent hidden ones. If none in the span is hidden,
 * showing applies to those on either side, because hidden rows at the start of a sheet can't be enclosed in a
 * selection.
 */
export function setRowsColumnsVisibility(
  context: InstructionContext,
  sheet: number,
  lines: RowsOrColumns,
  [start, end]: Span,
  hide: boolean,
): Result<Span, "hides-everything" | "locked-cells"> {
  const worksheet = context.worksheet(sheet);
  if (hasLockedLines(worksheet, lines)) return refuse("locked-cells");
  const hidden = hide ? hiddenSpans(worksheet, lines) : showableSpans(worksheet, lines);
  const within = (margin: number) => hidden.filter(([first, last]) => first <= end + margin && last >= start - margin);
  const reached = hide || !within(0).length ? within(1) : within(0);
  const changed = hide ? subtractSpans([start, end], hidden) : reached;
  const count = sum([...hidden, ...changed].map(([first, last]) => last - first + 1));
  if (hide && count >= (lines === "rows" ? MAX_ROWS : MAX_COLUMNS)) return refuse("hides-everything");

  const shownRow = (row: number): AttributeChanges =>
    Object.entries({
      hidden: null,
      isHiddenByUser: null,
      ...(worksheet.sheetData.rowProperties(row)?.ht === 0 && { ht: null, customHeight: null }),
    });
  // Among the rows of a filter, the file must distinguish rows hidden by the user from filtered-out ones.
  const underFilters = hide && lines === "rows" ? rowsUnderFilters(worksheet) : [];
  const hiddenRow = (row: number): AttributeChanges => {
    const isUnderFilter = underFilters.some(([first, last]) => first <= row && row <= last);
    return isUnderFilter
      ? [
          ["hidden", true],
          ["isHiddenByUser", true],
        ]
      : [["hidden", true]];
  };
  const columnProps = (col: number): AttributeChanges => {
    const width = columnRecordAt(worksheet, col)?.width || (hide ? 0 : defaultColumnWidth(worksheet));
    return Object.entries({ customWidth: true, hidden: hide || null, width });
  };
  for (const span of changed) {
    if (lines === "columns") updateLineProperties(context, SheetOp.UpdateColumns, sheet, span, columnProps);
    else if (hide) updateLineProperties(context, SheetOp.UpdateRows, sheet, span, hiddenRow);
    else updateLineProperties(context, SheetOp.UpdateRows, sheet, span, shownRow);
  }
  if (!hide) expandOutlineGroups(context, sheet, lines, changed);
  return ok([Math.min(start, reached[0]?.[0] ?? start), Math.max(end, reached.at(-1)?.[1] ?? end)]);
}
