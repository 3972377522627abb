import { type CellPath, cellText } from "@zorvy/ranges";
import type { NodeRecord } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { EditedField } from "../following/EditedField.ts";
import {
  type CommentThread,
  commentIndexOf,
  type NoteNode,
  type ThreadedCommentNode,
  threadsOf,
} from "./commentIndexOf.ts";
import type { ShapeNode } from "./noteShapes.ts";
import { addNote, authorOf, findOrAddAuthor, noteAt, removeNote } from "./notes.ts";
import { findOrAddPerson, removeUnusedPersons } from "./persons.ts";
import { readNote } from "./readNote.ts";

/**
 * Adds a comment of the user to a cell, and returns its id. A cell has a single thread, so this is a reply if there is
 * already a comment or a plain note.
 */
export function addCommentFromAuthor(context: InstructionContext, cell: CellPath, text: string): string {
  const [sheet, row, col] = cell;
  const rootId =
    commentIndexOf(context.worksheet(sheet)).at(row, col)?.root.id ?? convertNoteToThread(context, cell)?.[0];
  const id = addOwnComment(context, sheet, { ref: cellText(row, col), parentId: rootId }, text);
  reopen(context, sheet, rootId ?? id);
  return id;
}

/**
 * Adds a reply to a thread, even if it is detached from its cell, and reopens it. Returns the id of the reply, or
 * `undefined` if the thread is deleted.
 */
export function replyToThread(
  context: InstructionContext,
  sheet: number,
  rootId: string,
  text: string,
): string | undefined {
  const thread = findThreadOfComment(context, sheet, rootId);
  const id = thread && addOwnComment(context, sheet, { ref: thread.root.ref, parentId: thread.root.id }, text);
  if (thread) reopen(context, sheet, thread.root.id!);
  return id;
}

/**
 * Converts a plain note to a thread, and returns the ids of its comments. The first one is the thread's. Returns
 * `undefined` if the cell has no such note. The comments have no date, because the note has none.
 */
export function convertNoteToThread(
  context: InstructionContext,
  cell: CellPath,
): readonly [string, ...string[]] | undefined {
  const [sheet, row, col] = cell;
  const note = noteAt(context, cell);
  if (!note || commentIndexOf(context.worksheet(sheet)).at(row, col)) return undefined;
  const ids: string[] = [];
  for (const { author = "", text } of readNote(context.worksheet(sheet), note.value)) {
    const personId = findOrAddPerson(context, author);
    const comment = { ref: cellText(row, col), parentId: ids[0], personId, text: { v_: text }, dT: undefined };
    ids.push(addThreadedComment(context, sheet, comment));
  }
  note.at("uid").set(ids[0]);
  writeLegacyComment(context, sheet, ids[0]!);
  return ids as [string, ...string[]];
}

/** Changes the text of a comment or reply, or resolves or reopens a thread. */
export function updateThreadedComment(
  context: InstructionContext,
  sheet: number,
  id: string,
  { text, done }: { readonly text?: string; readonly done?: boolean },
): void {
  const thread = findThreadOfComment(context, sheet, id);
  if (!thread) return;
  const [root, comment] = [editedComment(context, sheet, thread.root.id), editedComment(context, sheet, id)];
  if (done !== undefined && done !== !!root.value.done) root.at("done").set(done || undefined);
  if (text === undefined || text === comment.value.text?.v_) return;
  comment.at("text").set({ v_: text });
  // Mentions refer to positions in the text, which has changed.
  comment.at("mentions").set(undefined);
  writeLegacyComment(context, sheet, id);
}

/** Detaches a thread from its cell. It stays in the list of the sheet. */
export function detachThread(context: InstructionContext, sheet: number, id: string): void {
  const thread = findThreadOfComment(context, sheet, id);
  if (!thread?.cell) return;
  removeNote(context, [sheet, thread.cell[0], thread.cell[1]]);
  for (const comment of editedCommentsOf(context, sheet, thread)) comment.at("ref").set(undefined);
}

/** Deletes a reply, or the whole thread with its first comment, and persons that nothing refers to any more. */
export function deleteThreadedComment(context: InstructionContext, sheet: number, id: string): void {
  const thread = findThreadOfComment(context, sheet, id);
  if (!thread) return;
  if (thread.root.id === id) removeThread(context, sheet, thread);
  else {
    editedComment(context, sheet, id).remove();
    writeLegacyComment(context, sheet, thread.root.id!);
  }
  removeUnusedPersons(
    context,
    [thread.root, ...thread.replies].map(({ personId }) => personId),
  );
}

/** Removes a thread with its note, but not its persons. */
export function removeThread(context: InstructionContext, sheet: number, thread: CommentThread): void {
  if (thread.cell) removeNote(context, [sheet, thread.cell[0], thread.cell[1]]);
  for (const comment of editedCommentsOf(context, sheet, thread)) comment.remove();
}

/**
 * Adds a comment and returns its id. The date is the current time unless `dT` is set. Call `writeLegacyComment` to
 * update the note of the thread.
 */
export function addThreadedComment(
  context: InstructionContext,
  sheet: number,
  comment: NodeRecord<ThreadedCommentNode>,
): string {
  const { id = context.host.newId() } = comment;
  context.append(commentsOf(sheet), { dT: context.host.now().toISOString(), ...comment, id });
  return id;
}

/** Updates the note of a thread's cell to the text of the thread. A new note gets a copy of `shape`. */
export function writeLegacyComment(context: InstructionContext, sheet: number, id: string, shape?: ShapeNode): void {
  const { root, replies, cell } = findThreadOfComment(context, sheet, id)!;
  if (!cell) return;
  const path: CellPath = [sheet, cell[0], cell[1]];
  const nameOf = (id?: string) => context.model.persons.person.find((person) => person.id === id)?.displayName;
  const said = [root, ...replies].map(({ personId, text }) => {
    const [name, own = ""] = [nameOf(personId)?.trim(), text?.v_];
    // Comments that were converted from a note may already begin with the name.
    return name && !own.startsWith(`${name}:\n`) ? `${name}:\n${own}` : own;
  });
  const text = { t: { v_: said.join("\n\n") } };
  const note = noteAt(context, path);
  if (!note) addNote(context, path, authorOfThread(root), { uid: root.id, text }, shape);
  // A file can contain a plain note next to a thread. It stays unchanged.
  else if (isLegacyNoteOfThread(note, root)) {
    note.at("authorId").set(findOrAddAuthor(context, sheet, authorOfThread(root)));
    note.at("text").set(text);
  }
}

/** Whether a note only represents a thread. */
export function isLegacyNoteOfThread(note: EditedField<NoteNode>, root: ThreadedCommentNode): boolean {
  return note.value.uid === root.id || authorOf(note) === authorOfThread(root);
}

/** Returns the comments of a thread. The order is reversed, so that they can be removed one after another. */
export function editedCommentsOf(
  context: InstructionContext,
  sheet: number,
  { root }: CommentThread,
): EditedField<ThreadedCommentNode>[] {
  const comments = context.worksheet(sheet).threadedComments.threadedComment;
  const indexes = comments.flatMap(({ id, parentId }, index) => ((parentId || id) === root.id ? [index] : []));
  return indexes.reverse().map((index) => new EditedField(context, [...commentsOf(sheet), index]));
}

/** Returns the thread that contains a comment. */
export function findThreadOfComment(context: InstructionContext, sheet: number, id: string): CommentThread | undefined {
  return threadsOf(context.worksheet(sheet)).find(
    ({ root, replies }) => root.id === id || replies.some((reply) => reply.id === id),
  );
}

function addOwnComment(
  context: InstructionContext,
  sheet: number,
  place: NodeRecord<ThreadedCommentNode>,
  text: string,
): string {
  const { name, userId } = context.host.author;
  return addThreadedComment(context, sheet, {
    ...place,
    personId: findOrAddPerson(context, name, userId),
    text: { v_: text },
  });
}

function reopen(context: InstructionContext, sheet: number, rootId: string): void {
  writeLegacyComment(context, sheet, rootId);
  updateThreadedComment(context, sheet, rootId, { done: false });
}

/** This author marks a note as the representation of a thread for other programs. */
function authorOfThread({ id }: ThreadedCommentNode): string {
  return `tc=${id}`;
}

function editedComment(
  context: InstructionContext,
  sheet: number,
  id: string | undefined,
): EditedField<ThreadedCommentNode> {
  const index = context.worksheet(sheet).threadedComments.threadedComment.findIndex((comment) => comment.id === id);
  return new EditedField(context, [...commentsOf(sheet), index]);
}

function commentsOf(sheet: number) {
  return ["worksheet", sheet, "threadedComments", "threadedComment"];
}
