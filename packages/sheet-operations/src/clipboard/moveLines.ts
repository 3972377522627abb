import { SheetOp } from "@zorvy/instructions";
import {
  containsRange,
  intersectRanges,
  lengthOf,
  type Range,
  type RangePath,
  rangeOf,
  ShiftAxis,
  spanOf,
  withSpan,
} from "@zorvy/ranges";
import { isEqual, ok } from "@zorvy/utils";
import { columnRecordAt, type WorksheetNode } from "@zorvy/workbook";
import { tablesAndPivotTablesOf } from "../areas/tablesAndPivotTablesOf.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { refuse } from "../context/refuse.ts";
import { defaultColumnWidth } from "../lines/columns.ts";
import { updateLines } from "../lines/updateLines.ts";
import { removeMerges } from "../merges/unmergeCells.ts";
import { deleteCells, insertCells } from "../shifts/shiftCells.ts";
import { snapshotOf } from "../styles/copyStyles.ts";
import { buildClipboardRange } from "./buildClipboardRange.ts";

/**
 * Takes whole rows or columns out and puts them in before another one, as a drag of their headers does, and returns
 * where they are then. Merged ranges that would be torn are taken apart.
 */
export function moveLines(context: InstructionContext, path: RangePath, before: number) {
  const [sheet] = path;
  const axis = path[2] < 0 ? ShiftAxis.Y : ShiftAxis.X;
  const [first, last] = spanOf(path, axis);
  const count = lengthOf([first, last]);
  if (before >= first && before <= last + 1) return ok(path);
  const linesFrom = (line: number) => withSpan(path, axis, [line, line + count - 1]);
  const isTorn = (range: Range) => intersectRanges(range, rangeOf(path)) && !containsRange(rangeOf(path), range);
  // Formulas know a table's column by its name, which its cells don't take along.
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
  // A filter that is moved lets go of its rows.
  const former = snapshotOf(context.worksheet(sheet));
  const moved = buildClipboardRange(context, source, target, { cut: true, takesHidden: true });
  if (!moved.ok) return moved;
  moveVisibility(context, former, source, before, axis);
  const deleted = deleteCells(context, source, axis);
  return deleted.ok ? ok(linesFrom(before < first ? before : before - count)) : deleted;
}

/**
 * Lines stay hidden and grouped where they land. The rows that they leave are shown, or a filter would keep them from
 * going.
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
  const worksheet = snapshotOf(context.worksheet(sheet));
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
  updateLines(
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
    updateLines(context, SheetOp.UpdateRows, sheet, [first, last], (row) =>
      stateOf(row).hidden ? Object.entries({ hidden: null, isHiddenByUser: null }) : undefined,
    );
}
