import type { CommentRange, ModelTreeNode } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { command } from "../editing/command.ts";
import { edit, trackingSwitch } from "../editing/TrackingSwitch.ts";
import { moveThreadToCopy } from "../editing/threadCopies.ts";
import { isEmptyRange, originalTextIn } from "./CommentRangeAnchors.ts";

/** Deletes threads whose text was deleted, in the same undo step as that deletion. */
export const deleteEmptiedThreads = command(
  { actionName: "commentDelete", revisionsDisabled: true, forceGroup: true },
  (ranges: readonly CommentRange[]) => {
    const emptied = new Set<ModelTreeNode>(ranges);
    for (const range of ranges)
      if (!moveThreadToCopy(range, trackingSwitch.plain, emptied)) edit().deleteElement(range);
  },
);

/** Runs a command that may delete text, and then deletes the threads that have lost all their text. */
export function runAndDeleteEmptiedThreads<Result>(act: () => Result): Result {
  const ranges = [...commandManager.document.comments.collection]
    .map(({ range }) => range)
    .filter((range) => range !== undefined)
    .filter((range) => !isEmptyRange(range));
  // If commented text is deleted and replaced in a revision, the comment is about the replacement once the deletion is
  // accepted.
  const isUnstruck = (text: ModelTreeNode[]) => text.length > 0 && text.every(({ del }) => !del);
  const unstruck = new Set(ranges.filter((range) => isUnstruck(originalTextIn(range))));
  const result = act();
  const hasLostText = (range: CommentRange) => unstruck.has(range) && range.hasRoot && !originalTextIn(range).length;
  const emptied = ranges.filter((range) => !range.destroyed && (isEmptyRange(range) || hasLostText(range)));
  if (emptied.length) deleteEmptiedThreads(emptied);
  return result;
}
