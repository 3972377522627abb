import { initialsOf } from "@zorvy/design-system/core";
import { toCommentText } from "@zorvy/editor-shared/comments";
import {
  CommentNode,
  CommentRange,
  type CursorLike,
  commentThreadOf,
  ParagraphNode,
  RevisionCommentIdentity,
  TextNode,
} from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { command } from "../editing/command.ts";
import { splitTextAt } from "../editing/splitText.ts";
import { edit, trackingSwitch } from "../editing/TrackingSwitch.ts";
import { threadCopiesOf } from "../editing/threadCopies.ts";
import { currentAuthor } from "../tracking/newRevision.ts";
import { hasOnlyDeletedText, isEmptyRange } from "./CommentRangeAnchors.ts";

/** The text between two positions of the body. */
export interface CommentedText {
  readonly from: CursorLike;
  readonly to: CursorLike;
}

/** Begins a thread, and returns its first comment. */
export const addComment = command(
  { actionName: "commentAdd", revisionsDisabled: true },
  (about: CommentedText, text: string): CommentNode | undefined => {
    const comment = newComment(CommentNode, text);
    const thread = comment && registerComment(comment);
    if (thread) attachComment(thread, about);
    return thread;
  },
);

/** Adds an answer to a thread. Reopens a resolved one. */
export const answerComment = command(
  { actionName: "commentAnswer", revisionsDisabled: true },
  (thread: CommentNode, text: string): CommentNode | undefined => {
    const answer = newComment(CommentNode, text);
    if (answer && thread.done) resolveThread(thread, false);
    return answer && addAnswer(thread, answer);
  },
);

/**
 * If all text of a thread is marked as deleted, moves the thread to its copy, and the copy to the deleted text. Only
 * valid within a command.
 */
export function continueThreadAt({ _id: copyOf, range: old }: CommentNode, copy: CommentNode): void {
  const { plain } = trackingSwitch;
  const { range } = copy;
  if (!old || !range || isEmptyRange(range) || !hasOnlyDeletedText(old)) return;
  for (const [mark, other] of [
    [old, range],
    [old.end, range.end],
  ] as const) {
    const next = other.nextSibling!;
    plain.moveToElement(mark, other, "prev");
    plain.moveToElement(next, mark, "prev");
  }
  plain.updateElement(copy, { copyOf });
}

/** Changes the text of a comment. This removes its formatting, so a comment with unchanged text stays as it is. */
export const editComment = command(
  { actionName: "commentEdit", revisionsDisabled: true },
  (comment: CommentNode, text: string) => {
    const paragraphs = text.trim() === comment.text.trim() ? undefined : textToParagraphs(text);
    if (!paragraphs) return comment;
    const old = [...comment.stableChildren];
    // Other parts of the file refer to a comment by the id of its last paragraph.
    const paraId = old.at(-1)?.unsupported.paraId;
    if (paraId) paragraphs.at(-1)!.update({ unsupported: { paraId } });
    for (const paragraph of paragraphs) edit().insertChildElement(comment, paragraph, "prev");
    for (const block of old) edit().deleteElement(block);
    return edit().updateElement(comment, { lastEditDate: new Date().toISOString() });
  },
);

/**
 * Deletes an answer, or a thread with its range. If a thread is the discussion of an open revision, only its answers
 * can be deleted.
 */
export const deleteComment = command(
  { actionName: "commentDelete", revisionsDisabled: true },
  (comment: CommentNode): boolean => {
    if (isOpenDiscussion(comment)) return false;
    const thread = commandManager.document.comments.getComment(comment.parentComment);
    if (thread) unlistAnswer(thread, comment._id);
    for (const copy of threadCopiesOf(comment)) edit().deleteElement(copy);
    if (comment.range) edit().deleteElement(comment.range);
    else
      for (const { _id } of commentThreadOf(comment).reverse())
        edit().setNodeAsProperty(commandManager.document, undefined, pathOf(_id));
    return true;
  },
);

/** Files store for each comment whether it is resolved, and other applications display each separately. */
export const resolveThread = command(
  { actionName: "commentResolve", revisionsDisabled: true },
  (thread: CommentNode, done: boolean) => {
    for (const comment of commentThreadOf(thread)) edit().updateElement(comment, { done });
  },
);

/** Whether a comment represents a revision that isn't resolved yet. */
export function isOpenDiscussion(comment: CommentNode): boolean {
  return (
    RevisionCommentIdentity.is(comment) && !comment.finalization && comment.root.revisions!.has(comment.revisionId!)
  );
}

/** Returns a new comment by the user, or `undefined` if there is no text. */
export function newComment<Comment extends CommentNode>(Kind: new () => Comment, text: string): Comment | undefined {
  const paragraphs = textToParagraphs(text);
  if (!paragraphs) return undefined;
  const author = currentAuthor();
  const comment = new Kind().update({
    author: { initials: initialsOf(author.name), ...author },
    date: `${new Date().toISOString().slice(0, 19)}Z`,
  });
  for (const paragraph of paragraphs) comment.append(paragraph);
  return comment;
}

/** Adds a comment to the document, within a command. */
export function registerComment<Comment extends CommentNode>(comment: Comment): Comment {
  const { document } = commandManager;
  const { _id } = comment;
  edit().setNodeAsProperty(document, comment, pathOf(_id));
  return document.comments.getComment(_id) as Comment;
}

/** Adds a new comment at the end of a thread, within a command. */
export function addAnswer(thread: CommentNode, answer: CommentNode): CommentNode {
  const added = registerComment(answer.setParentComment(thread._id));
  edit().setNodeAsProperty(thread, added._id, ["answerComments", added._id]);
  return added;
}

/** Undo can only add an answer at the end, so the later answers are removed and added again. */
function unlistAnswer(thread: CommentNode, id: string): void {
  const ids = [...thread.answerComments];
  const later = ids.slice(ids.indexOf(id) + 1);
  for (const other of [id, ...later].reverse()) edit().setNodeAsProperty(thread, undefined, ["answerComments", other]);
  for (const other of later) edit().setNodeAsProperty(thread, other, ["answerComments", other]);
}

/** Gives a thread its range, within a command. */
export function attachComment(thread: CommentNode, { from, to }: CommentedText): void {
  const end = commandManager.keep(to);
  const next = splitTextAt(from);
  const first = next;
  const range = edit().addToElement(first, CommentRange.new({ commentId: thread._id }), "prev");
  if (from === to) edit().addToElement(range, range.end);
  else edit().addToElement(splitTextAt(end.cursor), range.end, "prev");
}

/** Returns a paragraph for each line, or `undefined` for blank text. */
export function textToParagraphs(text: string): ParagraphNode[] | undefined {
  const lines = toCommentText(text);
  if (!lines) return undefined;
  return lines.split("\n").map((line) => {
    const paragraph = new ParagraphNode();
    if (line.trim()) paragraph.append(TextNode.new({ value: line.trim() }));
    return paragraph;
  });
}

function pathOf(id: string): string[] {
  return ["comments", "collection", id];
}
