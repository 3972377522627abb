import { compareNodes, modelNodeRegistry, Ordering, ParagraphGlyphIdentity, Range } from "@zorvy/zizove";
import { commandManager, type StepWork } from "../editing/CommandManager.ts";
import { trackingSwitch } from "../editing/TrackingSwitch.ts";
import type { NodeRef } from "../instructions/Instruction.ts";
import { editorSelection } from "../places/EditorSelection.ts";
import { before, behind, isAtStartOfParagraph, paragraphOf } from "../places/places.ts";
import { comparePlaces } from "../places/rangeBetween.ts";
import { selectedCells, selectedParagraphs } from "../places/selectedNodes.ts";
import { isWithin, rectOfCells, type TableRect } from "../places/TableRect.ts";
import { hasWholeRows, rowsOf } from "../tables/structure/rows.ts";
import { asMove, beginMove, type Move } from "../tracking/newRevision.ts";
import { cutRanges } from "./cutRanges.ts";
import { rowPlaceAtCaret } from "./rowPlaceAtCaret.ts";

/**
 * Takes a cut back, as the first part of what `move` does with the text or the rows, if it can. Once they were pasted
 * and another user has edited them there, `move` copies them from there. Returns whether that was possible.
 */
export type BringBack = (move: (cut: Range | TableRect, isPasted: boolean) => boolean | undefined) => boolean;

/**
 * Cuts out what is going to be pasted. Text can come back to go there itself, and so can whole rows, unless that is in
 * another table.
 */
export function cutToMove(ranges: readonly Range[], cut = beginMove()): BringBack {
  const { from, to, isCellRange } = ranges[0]!;
  if (isCellRange) return cutCellsToMove(ranges);
  const [first, last] = [paragraphOf(from), paragraphOf(to)];
  const holder = last.parent!;
  const isRow = first.parent === holder;
  const hasStart = isAtStartOfParagraph(from);
  const hasEnd = ParagraphGlyphIdentity.is(to.node) && !last.isLastParagraph;
  const paragraphs = selectedParagraphs(ranges).flatMap(({ _id, parent }) => (parent === holder ? _id : []));
  const whole = paragraphs.slice(hasStart ? 0 : 1, hasEnd ? undefined : -1);
  const takeBack = cutOut(ranges, whole, cut);
  const rest = hasStart && hasEnd ? undefined : paragraphOf(editorSelection.first.from)._id;
  return (move) =>
    isRow &&
    // Words would bring back the paragraph out of which they were cut.
    (!rest || modelNodeRegistry.hasInModel(rest)) &&
    takeBack(([selected], isPasted) => {
      const range = rest ? selected : rangeOf(whole, selected);
      // Where another user has deleted all of it, its ends have passed each other.
      const isLeft = range !== undefined && comparePlaces(range.from, range.to) === Ordering.LT;
      return isLeft && move(range, isPasted) === true;
    });
}

function cutCellsToMove(ranges: readonly Range[]): BringBack {
  const rect = rectOfCells(selectedCells(ranges));
  const { table, rows } = rect;
  const ids = hasWholeRows(rect) ? rowsOf(table).flatMap(({ _id }, index) => (isWithin(rows, index) ? _id : [])) : [];
  const isTracked = trackingSwitch.isTracking;
  const takeBack = cutOut(ranges, ids);
  return (move) =>
    ids.length > 0 &&
    // Whole rows don't go elsewhere as a tracked change.
    !isTracked &&
    !trackingSwitch.isTracking &&
    rowPlaceAtCaret(table.meta.colsCount)?.table === table &&
    takeBack((_, isPasted) => {
      const left = rowsOf(table).flatMap(({ _id }, index) => (ids.includes(_id) ? index : []));
      const cut: TableRect = { table, rows: [left[0]!, left.at(-1)!], columns: [0, Infinity] };
      return left.length > 0 && move(cut, isPasted) === true;
    });
}

/** Returns what takes the cut back, as far as that is possible. */
function cutOut(ranges: readonly Range[], whole: readonly NodeRef[], cut?: Move): (work: StepWork) => boolean {
  const canComeBack = editorSelection.ranges === ranges;
  const point = commandManager.currentPoint;
  asMove(() => cutRanges(ranges), cut);
  return canComeBack && commandManager.currentPoint !== point ? commandManager.keepLastStep(whole) : () => false;
}

/**
 * The paragraphs that were cut, from the first to the last that is left. Where another user has split the last one, its
 * second part belongs to them. Nothing if all were deleted.
 */
function rangeOf(ids: readonly NodeRef[], selected: Range | undefined): Range | undefined {
  const left = ids.flatMap((id) => (modelNodeRegistry.hasInModel(id) ? modelNodeRegistry.get(id)! : []));
  const last = left.at(-1);
  if (!last) return undefined;
  const end = selected && paragraphOf(selected.to);
  const isCutOff = end?.parent === last.parent && compareNodes(last, end!) < 0;
  return new Range(before(left[0]!.firstChild!), behind((isCutOff ? end! : last).tail!));
}
