import { localSession } from "@zorvy/editor-shared";
import { compareStructural, logger } from "@zorvy/signals";
import { type CursorLike, MapperCursor, modelNodeRegistry, Range, TextIdentity } from "@zorvy/zizove";
import {
  type Position,
  type PositionRange,
  type SelectionInstruction,
  SelectionOp,
  type UpdateSelection,
} from "../instructions/Instruction.ts";
import { editorSelection } from "../places/EditorSelection.ts";
import { rangeBetween } from "../places/rangeBetween.ts";

/** The instruction that brings the user's selection back as it is now. */
export function currentSelection(): UpdateSelection {
  const ranges = editorSelection.ranges.map(({ anchor, head }) => [positionOf(anchor), positionOf(head)] as const);
  return [SelectionOp.UpdateSelection, localSession.userId, ranges];
}

/**
 * Carries an instruction for a selection out, and returns the one that undoes it. It never fails: ranges whose nodes
 * are gone are dropped, and without any the selection stays. Other users' selections don't move the local one.
 */
export function applySelectionInstruction(instruction: SelectionInstruction): SelectionInstruction {
  const [op, userId] = instruction;
  const isLocal = userId === localSession.userId;
  if (op === SelectionOp.StoreSelection) return isLocal ? currentSelection() : instruction;
  const ranges = isLocal ? rangesOf(instruction[2]) : [];
  if (ranges.length) editorSelection.select(ranges);
  else if (isLocal) logger.error("Cannot make a cursor for a non tree element", "command");
  return [SelectionOp.StoreSelection, userId];
}

/**
 * Puts the selection where an edit of another user has moved it. This user has done nothing, so the view stays where it
 * is.
 */
export function followSelection(instruction: UpdateSelection): void {
  const ranges = rangesOf(instruction[2]);
  if (!ranges.length || compareStructural(currentSelection(), instruction)) return;
  editorSelection.follow(ranges);
}

/** The ranges that positions stand for, without those whose nodes aren't there. */
export function rangesOf(positions: readonly PositionRange[]): Range[] {
  return positions.flatMap((ends) => {
    const [anchor, head] = ends.map(cursorOf);
    if (!anchor || !head) return [];
    // An end stands on the other side of the next letter once its own is gone.
    const hasMoved = anchor.direction === head.direction && !anchor.isEqualStrict(head);
    return hasMoved ? rangeBetween(anchor, head) : Range.fromAligned(anchor, head);
  });
}

function positionOf({ node, index, direction = 0 }: CursorLike): Position {
  return [node._id, index, direction];
}

function cursorOf([id, index, direction]: Position): MapperCursor | undefined {
  let node = modelNodeRegistry.get(id);
  // A text may have been cut in two meanwhile.
  while (TextIdentity.is(node) && index > node.length && TextIdentity.is(node.nextSibling)) {
    index -= node.length;
    node = node.nextSibling;
  }
  return node?.hasRoot ? new MapperCursor(node, index, direction) : undefined;
}
