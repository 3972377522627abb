import { compareNodes, modelNodeRegistry, Ordering, ParagraphGlyphIdentity, Range } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { trackingSwitch } from "../editing/TrackingSwitch.ts";
import type { NodeRef } from "../instructions/Instruction.ts";
import { editorSelection } from "../places/EditorSelection.ts";
import { before, behind, isAtStartOfParagraph, paragraphOf } from "../places/places.ts";
import { comparePlaces } from "../places/rangeBetween.ts";
import { selectedParagraphs } from "../places/selectedNodes.ts";
import { asMove } from "../tracking/newRevision.ts";
import { cutRanges } from "./cutRanges.ts";

/** Takes a cut back, as the first part of what `move` does with the text. Returns whether that was possible. */
export type BringBack = (move: (range: Range) => void) => boolean;

/** Cuts out what is going to be pasted. It can come back to go there itself, unless that is in another cell or section. */
export function cutToMove(ranges: readonly Range[]): BringBack {
  const { from, to, isCellRange } = ranges[0]!;
  const [first, last] = [paragraphOf(from), paragraphOf(to)];
  const holder = last.parent!;
  const [hasStart, hasEnd] = [isAtStartOfParagraph(from), ParagraphGlyphIdentity.is(to.node)];
  const isRow = !isCellRange && first.parent === holder && !(hasEnd && last.isLastParagraph);
  const canComeBack = isRow && editorSelection.ranges === ranges && !trackingSwitch.isTracking;
  const paragraphs = selectedParagraphs(ranges).flatMap(({ _id, parent }) => (parent === holder ? _id : []));
  const whole = paragraphs.slice(hasStart ? 0 : 1, hasEnd ? undefined : -1);
  const point = commandManager.currentPoint;
  asMove(() => cutRanges(ranges));
  if (!canComeBack || commandManager.currentPoint === point) return () => false;
  const takeBack = commandManager.keepLastStep(whole);
  const rest = hasStart && hasEnd ? undefined : paragraphOf(editorSelection.first.from)._id;
  return (move) =>
    paragraphOf(editorSelection.first.from).parent === holder &&
    // Words would bring back the paragraph out of which they were cut.
    (!rest || modelNodeRegistry.hasInModel(rest)) &&
    takeBack(([selected]) => {
      const range = rest ? selected : rangeOf(whole, selected);
      // Where others have deleted it all, its ends have passed each other.
      if (!range || comparePlaces(range.from, range.to) !== Ordering.LT) return false;
      move(range);
      return true;
    });
}

/**
 * Paragraphs with what others have written at their edges since, and with what they have cut off from the last one. Nothing if they have
 * deleted them all.
 */
function rangeOf(ids: readonly NodeRef[], selected: Range | undefined): Range | undefined {
  const left = ids.flatMap((id) => (modelNodeRegistry.hasInModel(id) ? modelNodeRegistry.get(id)! : []));
  const last = left.at(-1);
  if (!last) return undefined;
  const end = selected && paragraphOf(selected.to);
  const isCutOff = end?.parent === last.parent && compareNodes(last, end!) < 0;
  return new Range(before(left[0]!.firstChild!), behind((isCutOff ? end! : last).tail!));
}
