import { SheetOp } from "@zorvy/instructions";
import {
  containsRange,
  intersectRanges,
  type Range,
  type RangePath,
  rangeOf,
  ShiftAxis,
  spanLength,
  spanOf,
  withSpan,
} from "@zorvy/ranges";
import { isEqual, ok } from "@zorvy/utils";
import { columnRecordAt, type WorksheetNode } from "@zorvy/workbook";
import { tablesAndPivotTablesOf } from "../areas/tablesAndPivotTablesOf.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { refuse } from "../context/refuse.ts";
import { defaultColumnWidth } from "../lines/columns.ts";
import { updateLineProperties } from "../lines/updateLineProperties.ts";
import { removeMerges } from "../merges/unmergeCells.ts";
import { deleteCells, insertCells } from "../shifts/shiftCells.ts";
import { copyWorksheet } from "../styles/copyStyles.ts";
import { buildClipboardRange } from "./buildClipboardRange.ts";

/**
 * Moves whole rows or columns before another one, like dragging their headers, and returns their new range. Merged
 * ranges that would be split are unmerged.
 */
export function moveLines(context: InstructionContext, path: RangePath, before: number) {
  const [sheet] = path;
  const axis = path[2] < 0 ? ShiftAxis.Y : ShiftAxis.X;
  const [first, last] = spanOf(path, axis);
  const count = spanLength([first, last]);
  if (before >= first && before <= last + 1) return ok(path);
  const linesFrom = (line: number) => withSpan(path, axis, [line, line + count - 1]);
  const isTorn = (range: Range) => intersectRanges(range, rangeOf(path)) && !containsRange(rangeOf(path), range);
  // Formulas refer to the columns of a table by name, which moving the cells doesn't preserve.
  if (
    axis === ShiftAxis.X &&
    tablesAndPivotTablesOf(context.model, sheet).some((table) => isTorn(rangeOf(table.path)))
  ) {
    return refuse("moves-table-column");
  }
  removeMerges(context, path, isTorn);

  const [source, target] = [linesFrom(before < first ? first + count : first), linesFrom(before)];
  const inserted = insertCells(context, target, axis);
  if (!inserted.ok) return inserted;
  // Moving a filter shows the rows that it hides, so the previous state is kept for `moveVisibility`.
  const former = copyWorksheet(context.worksheet(sheet));
  const moved = buildClipboardRange(context, source, target, { cut: true, takesHidden: true });
  if (!moved.ok) return moved;
  moveVisibility(context, former, source, before, axis);
  const deleted = deleteCells(context, source, axis);
  return deleted.ok ? ok(linesFrom(before < first ? before : before - count)) : deleted;
}

/**
 * Keeps moved rows and columns hidden and grouped. Shows the rows that they leave, because filtered-out rows can't be
 * deleted.
 */
function moveVisibility(
  context: InstructionContext,
  former: WorksheetNode,
  source: RangePath,
  to: number,
  axis: ShiftAxis,
): void {
  const [sheet] = source;
  const [first, last] = spanOf(source, axis);
  const worksheet = copyWorksheet(context.worksheet(sheet));
  const isOfRows = axis === ShiftAxis.Y;
  const stateOf = (line: number) => {
    const record = isOfRows ? former.sheetData.rowProperties(line) : columnRecordAt(former, line);
    return {
      hidden: record?.hidden || null,
      ...(isOfRows && { isHiddenByUser: former.sheetData.rowProperties(line)?.isHiddenByUser || null }),
      outlineLevel: record?.outlineLevel || null,
      collapsed: record?.collapsed || null,
    };
  };
  updateLineProperties(
    context,
    isOfRows ? SheetOp.UpdateRows : SheetOp.UpdateColumns,
    sheet,
    [to, to + last - first],
    (line) => {
      const state = stateOf(first + line - to);
      if (isEqual(state, stateOf(line))) return undefined;
      return Object.entries(
        isOfRows ? state : { ...state, width: columnRecordAt(worksheet, line)?.width ?? defaultColumnWidth(worksheet) },
      );
    },
  );
  if (isOfRows)
    updateLineProperties(context, SheetOp.UpdateRows, sheet, [first, last], (row) =>
      stateOf(row).hidden ? Object.entries({ hidden: null, isHiddenByUser: null }) : undefined,
    );
}
