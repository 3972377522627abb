import { type Range, ShiftAxis, type Span, spanOf, withSpan } from "@zorvy/ranges";
import type { WorksheetNode } from "@zorvy/workbook";
import { hasData } from "../areas/growToData.ts";
import { mergeIndexOf } from "../areas/mergeIndexOf.ts";
import { filteredRows, unfilteredRows } from "../lines/filteredRows.ts";

/**
 * Returns the range to fill when the user drags the fill handle over `target`, which has the source at one of its ends.
 * Repetitions never end inside a merged range, and must be complete if other data follows below. Returns `undefined` if
 * there isn't enough space.
 */
export function findFillRange(worksheet: WorksheetNode, source: Range, target: Range): Range | undefined {
  const axis = source[0] !== target[0] || source[2] !== target[2] ? ShiftAxis.Y : ShiftAxis.X;
  const [from, to] = [spanOf([0, ...source], axis), spanOf([0, ...target], axis)];
  const height = from[1] - from[0] + 1;
  const isForward = to[1] > from[1];
  const wanted = isForward ? to[1] - from[1] : from[0] - to[0];
  // If rows are filtered out, the repetitions end elsewhere.
  if (height === 1 || wanted <= 0 || (axis === ShiftAxis.Y && filteredRows(worksheet, to).length)) return target;

  const merges = mergeIndexOf(worksheet)
    .search(source)
    .map(({ range }) => spanOf([0, ...range], axis));
  const rest = wanted % height;
  const cutsMerge = (count: number) => {
    const line = isForward ? from[0] + count : from[1] + 1 - count;
    return merges.some(([first, last]) => first < line && line <= last);
  };
  let partial = merges.length ? rest : 0;
  while (partial > 0 && cutsMerge(partial)) partial--;
  const count = wanted - rest + partial;
  if (count === wanted) return target;

  const end = from[1] + count;
  const isDown = axis === ShiftAxis.Y && isForward;
  const behind: Span = [end + 1, Math.max(to[1], end + height)];
  if (!merges.length && !(isDown && isTaken(worksheet, source, behind))) return target;
  const snapped: Span = isForward ? [from[0], end] : [from[0] - count, from[1]];
  const [, ...range] = withSpan([0, ...target], axis, snapped);
  return count ? range : undefined;
}

function isTaken(worksheet: WorksheetNode, [, left, , right]: Range, rows: Span): boolean {
  const isMerged = mergeIndexOf(worksheet).intersects([rows[0], left, rows[1], right]);
  return (
    isMerged ||
    unfilteredRows(worksheet, rows).some(([top, bottom]) => hasData(worksheet.sheetData, [top, left, bottom, right]))
  );
}
