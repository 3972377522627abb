import { compareNodes, modelNodeRegistry, ParagraphGlyphIdentity, Range } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { trackingSwitch } from "../editing/TrackingSwitch.ts";
import type { NodeRef } from "../instructions/Instruction.ts";
import { editorSelection } from "../places/EditorSelection.ts";
import { before, behind, isAtStartOfParagraph, paragraphOf } from "../places/places.ts";
import { selectedParagraphs } from "../places/selectedNodes.ts";
import { asMove } from "../tracking/newRevision.ts";
import { cutRanges } from "./cutRanges.ts";

/** Takes a cut back, as the first part of what `move` does with the text. Returns whether that was possible. */
export type BringBack = (move: (range: Range) => void) => boolean;

/** Cuts out what is going to be pasted. Whole paragraphs can come back to go there themselves. */
export function cutToMove(ranges: readonly Range[]): BringBack {
  const { from, to, isCellRange } = ranges[0]!;
  const { parent: holder } = paragraphOf(to);
  const isWhole =
    isAtStartOfParagraph(from) && paragraphOf(from).parent === holder && ParagraphGlyphIdentity.is(to.node);
  const canComeBack = isWhole && !isCellRange && editorSelection.ranges === ranges && !trackingSwitch.isTracking;
  const paragraphs = selectedParagraphs(ranges).flatMap(({ _id, parent }) => (parent === holder ? _id : []));
  asMove(() => cutRanges(ranges));
  if (!canComeBack) return () => false;
  const takeBack = commandManager.keepLastStep();
  return (move) =>
    takeBack(([range]) => {
      const whole = rangeOf(paragraphs, range);
      if (whole) move(whole);
      return whole !== undefined;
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
