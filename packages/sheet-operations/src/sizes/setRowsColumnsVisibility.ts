import { type AttributeChanges, SheetOp } from "@zorvy/instructions";
import { MAX_COLUMNS, MAX_ROWS } from "@zorvy/ranges";
import { ok, type Result, sum } from "@zorvy/utils";
import { columnRecordAt, type WorksheetNode } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { refuse } from "../context/refuse.ts";
import { columnSpans, defaultColumnWidth } from "../lines/columns.ts";
import { rowsHiddenByFilter, rowsUnderFilters } from "../lines/filteredRows.ts";
import { openGroups } from "../lines/openGroups.ts";
import { extendRuns, type Run, runsWithout } from "../lines/runs.ts";
import { updateLines } from "../lines/updateLines.ts";
import { hasLockedLines } from "../protection/requireUnlocked.ts";

export type RowsOrColumns = "rows" | "columns";

/** Returns the hidden rows or columns of a sheet. Files can also hide them with the size 0. */
export function hiddenRuns(worksheet: WorksheetNode, lines: RowsOrColumns): Run[] {
  const runs: Run[] = [];
  if (lines === "rows") {
    worksheet.sheetData.walkRows(
      0,
      MAX_ROWS - 1,
      (row, { hidden, ht }) => (hidden || ht === 0) && extendRuns(runs, row),
    );
    return runs;
  }
  for (const { first, last, column } of columnSpans(worksheet, [0, MAX_COLUMNS - 1])) {
    if (column?.hidden || column?.width === 0) extendRuns(runs, first, last);
  }
  return runs;
}

/** Whether a cell is invisible because its row or column is hidden. */
export function isHiddenCell(worksheet: WorksheetNode, row: number, col: number): boolean {
  const { hidden, ht } = worksheet.sheetData.rowProperties(row) ?? {};
  const column = columnRecordAt(worksheet, col);
  return !!hidden || ht === 0 || !!column?.hidden || column?.width === 0;
}

/** Returns the hidden rows or columns that the user can show again, which excludes filtered-out rows. */
export function showableSpans(worksheet: WorksheetNode, lines: RowsOrColumns): Run[] {
  const hidden = hiddenRuns(worksheet, lines);
  const filtered = lines === "rows" ? rowsHiddenByFilter(worksheet, [0, MAX_ROWS - 1]) : [];
  return filtered.length ? hidden.flatMap((run) => runsWithout(run, filtered)) : hidden;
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
  [start, end]: Run,
  hide: boolean,
): Result<Run, "hides-everything" | "locked-cells"> {
  const worksheet = context.worksheet(sheet);
  if (hasLockedLines(worksheet, lines)) return refuse("locked-cells");
  const hidden = hide ? hiddenRuns(worksheet, lines) : showableSpans(worksheet, lines);
  const within = (margin: number) => hidden.filter(([first, last]) => first <= end + margin && last >= start - margin);
  const reached = hide || !within(0).length ? within(1) : within(0);
  const changed = hide ? runsWithout([start, end], hidden) : reached;
  const count = sum([...hidden, ...changed].map(([first, last]) => last - first + 1));
  if (hide && count >= (lines === "rows" ? MAX_ROWS : MAX_COLUMNS)) return refuse("hides-everything");

  const shownRow = (row: number): AttributeChanges =>
    Object.entries({
      hidden: null,
      isHiddenByUser: null,
      ...(worksheet.sheetData.rowProperties(row)?.ht === 0 && { ht: null, customHeight: null }),
    });
  // The file has to distinguish these rows from filtered-out ones.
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
  for (const run of changed) {
    if (lines === "columns") updateLines(context, SheetOp.UpdateColumns, sheet, run, columnProps);
    else if (hide) updateLines(context, SheetOp.UpdateRows, sheet, run, hiddenRow);
    else updateLines(context, SheetOp.UpdateRows, sheet, run, shownRow);
  }
  if (!hide) openGroups(context, sheet, lines, changed);
  return ok([Math.min(start, reached[0]?.[0] ?? start), Math.max(end, reached.at(-1)?.[1] ?? end)]);
}
