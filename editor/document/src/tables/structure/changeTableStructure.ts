import { FeatureFlagKey } from "@zorvy/constants";
import { featureFlags } from "@zorvy/editor-shared";
import {
  type EffectiveCellMeta,
  type ModelTreeNode,
  ParagraphIdentity,
  type TableCellNode,
  type TableNode,
} from "@zorvy/zizove";
import { trackingSwitch } from "../../editing/TrackingSwitch.ts";
import type { IndexRange } from "../../positions/TableRect.ts";
import { moveCellContent } from "./moveCellContent.ts";
import { keepOuterBorders } from "./partBorders.ts";
import { applySpanChanges, crossesMergedCell, mergedCellsAcross, removeInvalidSpans, splitArea } from "./spans.ts";

/**
 * Changes the rows, columns or merged cells of a table, within a command. If changes are tracked but `isTrackable` is
 * false, the change isn't tracked and the user is notified.
 */
export function changeTableStructure<Result>(table: TableNode, isTrackable: boolean, change: () => Result): Result {
  removeInvalidSpans(table);
  return trackingSwitch.run({ revisionsNotSupported: !isTrackable }, change);
}

/** Whether inserting, deleting and resizing columns can be tracked. Inserting and deleting rows always can. */
export function canTrackGrid(): boolean {
  return !featureFlags.isOff(FeatureFlagKey.REVISION_TABLES);
}

/** Whether a row or cell counts as deleted: its deletion is a revision, and the running command is tracked. */
export function isDeletionTracked({ del }: ModelTreeNode): boolean {
  return del !== undefined && trackingSwitch.isTracking;
}

/** Whether a merged cell extends beyond some rows or columns. */
export function cutsMergedCell(table: TableNode, isRowAxis: boolean, [first, last]: IndexRange): boolean {
  return [first, last + 1].some((index) => crossesMergedCell(table, { isRowAxis, index }));
}

/**
 * Prepares for deleting rows or columns: a merged cell that begins in them but extends beyond their end is moved there
 * with its text. One that begins before them gets smaller.
 */
export function detachFromMergedCells(table: TableNode, isRowAxis: boolean, lines: IndexRange): void {
  keepOuterBorders(table, isRowAxis, lines);
  const line = { isRowAxis, index: lines[1] + 1 };
  const parts = mergedCellsEndingAfter(table, isRowAxis, lines).map((origin) => splitArea(origin, line));
  for (const [{ node: cutOff }, { node: successor }] of parts)
    if (hasCellContent(cutOff)) moveCellContent(successor, cutOff)();
  applySpanChanges(parts.flat());
}

/** Returns the merged cells that begin in some rows or columns and extend beyond their end. */
export function mergedCellsEndingAfter(
  table: TableNode,
  isRowAxis: boolean,
  [first, last]: IndexRange,
): EffectiveCellMeta[] {
  return mergedCellsAcross(table, { isRowAxis, index: last + 1 }).filter(
    ({ rowIndex, gridColumn }) => (isRowAxis ? rowIndex : gridColumn) >= first,
  );
}

/** Whether a cell contains anything but empty paragraphs. */
function hasCellContent(cell: TableCellNode): boolean {
  return [...cell.stableChildren].some((block) => !ParagraphIdentity.is(block) || block.hasContent);
}
