import { compareNodes, modelNodeRegistry, Ordering, ParagraphGlyphIdentity, Range } from "@zorvy/zizove";
import { commandManager, type StepReplacement } from "../editing/CommandManager.ts";
import { trackingSwitch } from "../editing/TrackingSwitch.ts";
import type { NodeRef } from "../instructions/Instruction.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { cursorAfter, cursorBefore, isAtStartOfParagraph, paragraphOf } from "../positions/positions.ts";
import { compareCursors } from "../positions/rangeBetween.ts";
import { selectedCells, selectedParagraphs } from "../positions/selectedNodes.ts";
import { isIndexInRange, rectAroundCells, type TableRect } from "../positions/TableRect.ts";
import { hasWholeRows, rowsOf } from "../tables/structure/rows.ts";
import { beginMove, type TextMove, trackAsMove } from "../tracking/newRevision.ts";
import { cutRanges } from "./cutRanges.ts";
import { rowPositionAtCaret } from "./rowPositionAtCaret.ts";

/**
 * Undoes a cut within the step that `move` makes with the restored text or rows, if possible. If these were pasted
 * already and another user has edited them, `move` copies them from there. Returns whether it succeeded.
 */
export type RestoreCut = (move: (cut: Range | TableRect, isPasted: boolean) => boolean | undefined) => boolean;

/**
 * Cuts content that will be pasted. Text can be restored and moved to the new position, and so can whole rows within
 * the same table.
 */
export function cutToMove(ranges: readonly Range[], cut = beginMove()): RestoreCut {
  const { from, to, isCellRange } = ranges[0]!;
  if (isCellRange) return cutCellsToMove(ranges);
  const [first, last] = [paragraphOf(from), paragraphOf(to)];
  const holder = last.parent!;
  const isRow = first.parent === holder;
  const hasStart = isAtStartOfParagraph(from);
  const hasEnd = ParagraphGlyphIdentity.is(to.node) && !last.isLastParagraph;
  const paragraphs = selectedParagraphs(ranges).flatMap(({ _id, parent }) => (parent === holder ? _id : []));
  const whole = paragraphs.slice(hasStart ? 0 : 1, hasEnd ? undefined : -1);
  const takeBack = cutWithRestore(ranges, whole, cut);
  const rest = hasStart && hasEnd ? undefined : paragraphOf(editorSelection.first.from)._id;
  return (move) =>
    isRow &&
    // Restoring the text would also restore the paragraph that it was cut from.
    (!rest || modelNodeRegistry.hasInModel(rest)) &&
    takeBack(([selected], isPasted) => {
      const range = rest ? selected : rangeOf(whole, selected);
      // If another user has deleted all of it, the end is before the start.
      const isLeft = range !== undefined && compareCursors(range.from, range.to) === Ordering.LT;
      return isLeft && move(range, isPasted) === true;
    });
}

function cutCellsToMove(ranges: readonly Range[]): RestoreCut {
  const rect = rectAroundCells(selectedCells(ranges));
  const { table, rows } = rect;
  const ids = hasWholeRows(rect)
    ? rowsOf(table).flatMap(({ _id }, index) => (isIndexInRange(rows, index) ? _id : []))
    : [];
  const isTracked = trackingSwitch.isTracking;
  const takeBack = cutWithRestore(ranges, ids);
  return (move) =>
    ids.length > 0 &&
    // Moving whole rows can't be tracked.
    !isTracked &&
    !trackingSwitch.isTracking &&
    rowPositionAtCaret(table.meta.colsCount)?.table === table &&
    takeBack((_, isPasted) => {
      const left = rowsOf(table).flatMap(({ _id }, index) => (ids.includes(_id) ? index : []));
      const cut: TableRect = { table, rows: [left[0]!, left.at(-1)!], columns: [0, Infinity] };
      return left.length > 0 && move(cut, isPasted) === true;
    });
}

/** Cuts the ranges, and returns a function that undoes that if possible. */
function cutWithRestore(
  ranges: readonly Range[],
  whole: readonly NodeRef[],
  cut?: TextMove,
): (work: StepReplacement) => boolean {
  const canComeBack = editorSelection.ranges === ranges;
  const point = commandManager.currentPoint;
  trackAsMove(() => cutRanges(ranges), cut);
  return canComeBack && commandManager.currentPoint !== point ? commandManager.keepLastStep(whole) : () => false;
}

/**
 * Returns the range of the remaining cut paragraphs, or `undefined` if all were deleted. If another user has split the
 * last one, its second part isn't included.
 */
function rangeOf(ids: readonly NodeRef[], selected: Range | undefined): Range | undefined {
  const left = ids.flatMap((id) => (modelNodeRegistry.hasInModel(id) ? modelNodeRegistry.get(id)! : []));
  const last = left.at(-1);
  if (!last) return undefined;
  const end = selected && paragraphOf(selected.to);
  const isCutOff = end?.parent === last.parent && compareNodes(last, end!) < 0;
  return new Range(cursorBefore(left[0]!.firstChild!), cursorAfter((isCutOff ? end! : last).tail!));
}
