import type { CommentNode, CommentRange, ModelTreeNode } from "@zorvy/zizove";
import type { PlainCommands } from "./PlainCommands.ts";

/**
 * Returns the ranges of a comment thread's copies. Moving commented text while changes are tracked leaves a copy
 * on the original text.
 */
export function threadCopiesOf(comment: CommentNode): CommentRange[] {
  return [...comment.root.comments!.collection].flatMap(({ copyOf, range }) =>
    copyOf === comment._id && range ? range : [],
  );
}

/**
 * Moves a thread whose text is deleted to the original text, replacing its copy there. Returns whether there was a copy
 * that isn't deleted as well. Only valid within a command.
 */
export function moveThreadToCopy(
  range: CommentRange,
  plain: PlainCommands,
  going: ReadonlySet<ModelTreeNode>,
): boolean {
  const copies = range.hasComment ? threadCopiesOf(range.comment).filter((copy) => !going.has(copy)) : [];
  const [first] = copies;
  if (!first) return false;
  plain.moveToElement(first, range, "prev");
  plain.moveToElement(first.end, range.end, "prev");
  // There are several copies if several users have moved the text.
  for (const copy of copies) plain.deleteElement(copy);
  return true;
}
