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
import { editorSelection } from "../positions/EditorSelection.ts";
import { rangeBetween } from "../positions/rangeBetween.ts";

/** Returns the instruction that restores the user's present selection. */
export function currentSelection(): UpdateSelection {
  const ranges = editorSelection.ranges.map(({ anchor, head }) => [positionOf(anchor), positionOf(head)] as const);
  return [SelectionOp.UpdateSelection, localSession.userId, ranges];
}

/**
 * Applies a selection instruction and returns the inverse one. Never throws: ranges whose nodes were deleted are
 * dropped, and if none is left the selection stays. Selections of other users don't affect the local one.
 */
export function applySelectionInstruction(instruction: SelectionInstruction): SelectionInstruction {
  const [op, userId] = instruction;
  const isLocal = userId === localSession.userId;
  if (op === SelectionOp.StoreSelection) return isLocal ? currentSelection() : instruction;
  const ranges = isLocal ? toRanges(instruction[2]) : [];
  if (ranges.length) editorSelection.select(ranges);
  else if (isLocal) logger.error("Cannot make a cursor for a non tree element", "command");
  return [SelectionOp.StoreSelection, userId];
}

/**
 * Updates the selection after an edit of another user has moved it. Doesn't scroll, because this user has done nothing.
 */
export function followSelection(instruction: UpdateSelection): void {
  const ranges = toRanges(instruction[2]);
  if (!ranges.length || compareStructural(currentSelection(), instruction)) return;
  editorSelection.follow(ranges);
}

/** Converts stored positions to ranges. Omits those whose nodes don't exist. */
export function toRanges(positions: readonly PositionRange[]): Range[] {
  return positions.flatMap((ends) => {
    const [anchor, head] = ends.map(cursorOf);
    if (!anchor || !head) return [];
    // If the character at one end was deleted, that end refers to the other side of the next character.
    const hasMoved = anchor.direction === head.direction && !anchor.isEqualStrict(head);
    return hasMoved ? rangeBetween(anchor, head) : Range.fromAligned(anchor, head);
  });
}

function positionOf({ node, index, direction = 0 }: CursorLike): Position {
  return [node._id, index, direction];
}

function cursorOf([id, index, direction]: Position): MapperCursor | undefined {
  let node = modelNodeRegistry.get(id);
  // The text may have been split since the position was stored.
  while (TextIdentity.is(node) && index > node.length && TextIdentity.is(node.nextSibling)) {
    index -= node.length;
    node = node.nextSibling;
  }
  return node?.hasRoot ? new MapperCursor(node, index, direction) : undefined;
}
