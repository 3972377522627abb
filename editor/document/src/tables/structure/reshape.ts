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
import type { Lines } from "../../places/TableRect.ts";
import { moveCellContent } from "./moveCellContent.ts";
import { keepOuterBorders } from "./partBorders.ts";
import { applySpanChanges, areasAcross, crossesMerge, dropFalseSpans, splitArea } from "./spans.ts";

/**
 * Changes the rows, the columns or the merged cells of a table, within a command. While changes are tracked, it does so
 * plainly and says so, unless the change is one that can be tracked.
 */
export function reshape<Result>(table: TableNode, isTrackable: boolean, change: () => Result): Result {
  dropFalseSpans(table);
  return trackingSwitch.run({ revisionsNotSupported: !isTrackable }, change);
}

/**
 * Whether columns that come and go can be tracked, and the sizes of columns and rows. Rows that come and go always are.
 */
export function tracksGrid(): boolean {
  return !featureFlags.isOff(FeatureFlagKey.REVISION_TABLES);
}

/** Whether a row or a cell counts as gone: its deletion is tracked, and so is what the running command does. */
export function isStruckOut({ del }: ModelTreeNode): boolean {
  return del !== undefined && trackingSwitch.isTracking;
}

/** Whether a merged cell reaches out of some rows or columns. */
export function isAcrossMerge(table: TableNode, isRowAxis: boolean, [first, last]: Lines): boolean {
  return [first, last + 1].some((index) => crossesMerge(table, { isRowAxis, index }));
}

/**
 * Prepares for some rows or columns to go: a merged cell that begins in them and ends behind them begins there, with
 * its text. One that begins before them just gets shorter.
 */
export function cutOutOfMerges(table: TableNode, isRowAxis: boolean, lines: Lines): void {
  keepOuterBorders(table, isRowAxis, lines);
  const line = { isRowAxis, index: lines[1] + 1 };
  const parts = areasEndingBehind(table, isRowAxis, lines).map((origin) => splitArea(origin, line));
  for (const [{ node: cutOff }, { node: heir }] of parts) if (hasMoreThanMarks(cutOff)) moveCellContent(heir, cutOff)();
  applySpanChanges(parts.flat());
}

/** The merged cells that begin in some rows or columns and end behind them. */
export function areasEndingBehind(table: TableNode, isRowAxis: boolean, [first, last]: Lines): EffectiveCellMeta[] {
  return areasAcross(table, { isRowAxis, index: last + 1 }).filter(
    ({ rowIndex, gridColumn }) => (isRowAxis ? rowIndex : gridColumn) >= first,
  );
}

/** Whether anything is in a cell but empty paragraphs. */
function hasMoreThanMarks(cell: TableCellNode): boolean {
  return [...cell.stableChildren].some((block) => !ParagraphIdentity.is(block) || block.hasContent);
}
