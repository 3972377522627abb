import { toCommentText } from "@zorvy/editor-shared/comments";
import type { CellPath } from "@zorvy/ranges";
import {
  addCommentFromAuthor,
  convertNoteToThread,
  deleteThreadedComment,
  type InstructionContext,
  replyToThread,
  setNote,
  updateThreadedComment,
} from "@zorvy/sheet-operations";
import { changeCells } from "../editing/changeCells.ts";
import type { CellThread } from "./threads.ts";

/** Adds a comment to a cell: a new thread or a reply. Like the functions below, returns whether that succeeded. */
export function addComment(cell: CellPath, typed: string): boolean {
  const [sheet, row, col] = cell;
  const text = toCommentText(typed);
  const add = (context: InstructionContext) => void addCommentFromAuthor(context, cell, text);
  return !!text && changeCells("AddComment", [[sheet, row, col, row, col]], add);
}

/** Adds a reply to a thread, which reopens a resolved one. */
export function addReply(thread: CellThread, typed: string): boolean {
  const { sheet, cell, id } = thread;
  if (cell) return addComment([sheet, cell[0], cell[1]], typed);
  const text = toCommentText(typed);
  return !!text && changeThread("AddComment", thread, (context) => void replyToThread(context, sheet, id, text));
}

export function editComment(thread: CellThread, id: string, typed: string): boolean {
  const text = toCommentText(typed);
  if (text === thread.comments.find((comment) => comment.id === id)?.text.trim()) return true;
  return !!text && changeThread("EditComment", thread, (context) => update(context, thread, id, { text }));
}

export function resolveThread(thread: CellThread, done: boolean): boolean {
  return changeThread("ResolveComment", thread, (context) => update(context, thread, thread.id, { done }));
}

/** Deletes a reply, or the whole thread if `id` is its first comment. */
export function deleteComment(thread: CellThread, id: string): boolean {
  const { sheet, cell, isNote } = thread;
  return changeThread("DeleteComment", thread, (context) => {
    if (isNote && id === thread.id) return setNote(context, [sheet, cell![0], cell![1]], "");
    deleteThreadedComment(context, sheet, knownId(context, thread, id));
  });
}

function changeThread(
  actionName: string,
  { sheet, cell }: CellThread,
  edit: Parameters<typeof changeCells>[2],
): boolean {
  return changeCells(actionName, cell ? [[sheet, ...cell]] : [], edit);
}

function update(
  context: InstructionContext,
  thread: CellThread,
  id: string,
  change: { text?: string; done?: boolean },
): void {
  updateThreadedComment(context, thread.sheet, knownId(context, thread, id), change);
}

/** Returns the id of a comment in the file. Converts a note to a thread first. */
function knownId(context: InstructionContext, { sheet, cell, isNote, comments }: CellThread, id: string): string {
  if (!isNote) return id;
  const ids = convertNoteToThread(context, [sheet, cell![0], cell![1]])!;
  return ids[comments.findIndex((comment) => comment.id === id)]!;
}
