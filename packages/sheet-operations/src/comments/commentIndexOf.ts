import { fromA1Text, type Range, RangeIndex } from "@zorvy/ranges";
import { groupBy } from "@zorvy/utils";
import { memoizeByObject, type PartNode, type WorksheetNode } from "@zorvy/workbook";

export type ThreadedCommentNode = PartNode<"sc:CT_ThreadedComment">;
export type NoteNode = PartNode<"s:CT_Comment">;

/** A comment with its replies. */
export interface CommentThread {
  readonly root: ThreadedCommentNode;
  readonly replies: readonly ThreadedCommentNode[];
  /** `undefined` if the thread was detached from its cell. */
  readonly cell?: Range;
}

/** A plain note, or the note that represents a thread for programs without support for threads. */
export interface PlacedNote {
  readonly note: NoteNode;
  readonly cell: Range;
}

const listThreads = memoizeByObject((comments: readonly ThreadedCommentNode[]): readonly CommentThread[] => {
  const replies = groupBy(comments, ({ parentId }) => parentId);
  return comments
    .filter(({ parentId }) => !parentId)
    .map((root) => ({ root, replies: (root.id && replies.get(root.id)) || [], cell: cellOf(root) }));
});

const indexThreads = memoizeByObject(
  (threads: readonly CommentThread[]) =>
    new RangeIndex(threads.flatMap((thread) => (thread.cell ? [[thread.cell, thread] as const] : []))),
);

const indexNotes = memoizeByObject((notes: readonly NoteNode[]) => {
  const placed = notes
    .map((note) => ({ note, cell: cellOf(note) }))
    .filter((entry): entry is PlacedNote => !!entry.cell);
  return new RangeIndex(placed.map((entry) => [entry.cell, entry]));
});

/** Returns all threads of a sheet, in the order in which they were started. */
export function threadsOf({ threadedComments }: WorksheetNode): readonly CommentThread[] {
  return listThreads(threadedComments.threadedComment);
}

/** Returns the threads of a sheet, indexed by cell. */
export function commentIndexOf(worksheet: WorksheetNode): RangeIndex<CommentThread> {
  return indexThreads(threadsOf(worksheet));
}

/** Returns the notes of a sheet, indexed by cell. */
export function noteIndexOf({ comments }: WorksheetNode): RangeIndex<PlacedNote> {
  return indexNotes(comments.commentList.comment);
}

function cellOf({ ref = "" }: { ref?: string }): Range | undefined {
  const range = fromA1Text(ref);
  return range && [range[0], range[1], range[0], range[1]];
}
