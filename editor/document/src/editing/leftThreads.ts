import type { CommentNode, CommentRange, ModelTreeNode } from "@zorvy/zizove";
import type { PlainCommands } from "./PlainCommands.ts";

/** What the copies of a thread are about: the old words of text that was moved as a tracked change. */
export function copiesOf(comment: CommentNode): CommentRange[] {
  return [...comment.root.comments!.collection].flatMap(({ copyOf, range }) =>
    copyOf === comment._id && range ? range : [],
  );
}

/**
 * Within a command, puts a thread whose text goes back to the old words, in place of its copy. Returns whether there is
 * one that doesn't go as well.
 */
export function takeBack(range: CommentRange, plain: PlainCommands, going: ReadonlySet<ModelTreeNode>): boolean {
  const copies = range.hasComment ? copiesOf(range.comment).filter((copy) => !going.has(copy)) : [];
  const [first] = copies;
  if (!first) return false;
  plain.moveToElement(first, range, "prev");
  plain.moveToElement(first.end, range.end, "prev");
  // Several users may have moved the text.
  for (const copy of copies) plain.deleteElement(copy);
  return true;
}
