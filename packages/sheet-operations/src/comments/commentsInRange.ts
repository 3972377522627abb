import {
  boundingRange,
  type CellPath,
  cellText,
  containsCell,
  limitRangeToGrid,
  type Move,
  type Range,
  type RangePath,
  rangeOf,
} from "@zorvy/ranges";
import { cloneFrom } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { moveNoteShape } from "../following/adjustAnchors.ts";
import { type CommentThread, commentIndexOf, type NoteNode, noteIndexOf } from "./commentIndexOf.ts";
import { copyNoteShape, moveNoteShapeToSheet, noteShapeAt, type ShapeNode } from "./noteShapes.ts";
import { addNote, authorOf, noteAt, removeNote } from "./notes.ts";
import { removeUnusedPersons } from "./persons.ts";
import {
  addThreadedComment,
  detachThread,
  editedCommentsOf,
  findThreadOfComment,
  isLegacyNoteOfThread,
  removeThread,
  writeLegacyComment,
} from "./threadedComments.ts";

/** A copy of all comments of a cell. */
export interface CellComment {
  readonly cell: CellPath;
  readonly thread?: CommentThread;
  /** A plain note. */
  readonly note?: { readonly node: NoteNode; readonly author: string };
  readonly shape?: ShapeNode;
}

/** Returns the threads and plain notes of a range, in reading order. */
export function readComments(context: InstructionContext, path: RangePath): CellComment[] {
  const worksheet = context.worksheet(path[0]);
  const found = [...commentIndexOf(worksheet).search(rangeOf(path)), ...noteIndexOf(worksheet).search(rangeOf(path))];
  const cells = new Map(found.map(({ cell }) => [`${cell}`, cell!]));
  return [...cells.values()]
    .sort((a, b) => a[0] - b[0] || a[1] - b[1])
    .map(([row, col]) => {
      const cell: CellPath = [path[0], row, col];
      const thread = commentIndexOf(worksheet).at(row, col);
      const edited = noteAt(context, cell);
      const note =
        edited && !(thread && isLegacyNoteOfThread(edited, thread.root))
          ? { node: edited.value, author: authorOf(edited) }
          : undefined;
      return { ...cloneFrom({ cell, thread, note }), shape: copyNoteShape(context, cell) };
    });
}

/**
 * Removes the comments and notes of a range. With `detach`, threads are only detached from their cells, and also if
 * another user has started them and this one isn't the owner of the workbook.
 */
export function removeCommentsInPath(context: InstructionContext, path: RangePath, { detach = false } = {}): void {
  const comments = readComments(context, path);
  for (const comment of comments) removeComment(context, comment, detach);
  const written = comments.flatMap(({ thread }) => (thread ? [thread.root, ...thread.replies] : []));
  removeUnusedPersons(
    context,
    written.map(({ personId }) => personId),
  );
}

/** Copies a thread or a note to cells of a sheet. Existing threads there are detached. */
export function pasteComment(context: InstructionContext, comment: CellComment, ...cells: CellPath[]): void {
  const targets = new Set(cells.map(String));
  const area = boundingRange(cells.map(rangeOf));
  for (const old of area ? readComments(context, [cells[0]![0], ...area]) : [])
    if (targets.has(`${old.cell}`)) removeComment(context, old, true);
  for (const cell of cells) addComment(context, comment, cell, true);
}

/** Moves the comments and notes of a range to another range of the same size. Existing threads there are detached. */
export function moveComments(context: InstructionContext, { srcPath, dstPath }: Move): void {
  const [from, to] = [limitRangeToGrid(rangeOf(srcPath)), limitRangeToGrid(rangeOf(dstPath))];
  const [down, right] = [to[0] - from[0], to[1] - from[1]];
  const isSameSheet = srcPath[0] === dstPath[0];
  if (isSameSheet && !down && !right) return;
  const comments = readComments(context, srcPath);
  for (const old of readComments(context, dstPath)) {
    if (!isSameSheet || !containsCell(from, old.cell[1], old.cell[2])) removeComment(context, old, true);
  }
  // Begins with those at the front, so that no cell ever has two.
  for (const comment of (down || right) > 0 ? comments.reverse() : comments) {
    const cell: CellPath = [dstPath[0], comment.cell[1] + down, comment.cell[2] + right];
    if (isSameSheet) moveOnSheet(context, comment, cell);
    else if (!moveCommentToSheet(context, comment, cell)) {
      if (comment.thread) removeThread(context, srcPath[0], comment.thread);
      else removeNote(context, comment.cell);
      addComment(context, comment, cell, false);
    }
  }
}

/** Moves the comments and notes of a range to other cells in it, for example when rows are sorted. */
export function rearrangeComments(
  context: InstructionContext,
  path: RangePath,
  placeOf: (cell: CellPath) => CellPath,
): void {
  const movers = readComments(context, path).map((comment) => [moverOf(context, comment), comment.cell] as const);
  for (const [move, cell] of movers) move(placeOf(cell));
}

/**
 * Moves a comment to the first cell of a merged range, unless it has one: the comment of the cell whose value is kept,
 * or else the first comment.
 */
export function moveCommentsToMergeOrigin(context: InstructionContext, mergePath: RangePath, root?: Range): void {
  const origin = limitRangeToGrid(rangeOf(mergePath));
  const comments = readComments(context, mergePath);
  const at = (range?: Range) => comments.find(({ cell }) => cell[1] === range?.[0] && cell[2] === range[1]);
  const comment = at(root) ?? comments[0];
  if (comment && !at(origin)) moveOnSheet(context, comment, [mergePath[0], origin[0], origin[1]]);
}

function removeComment(context: InstructionContext, { cell, thread }: CellComment, detach: boolean): void {
  const { author, isOwner } = context.host;
  const person = context.model.persons.person.find(({ id }) => id === thread?.root.personId);
  if (!thread) removeNote(context, cell);
  else if (!detach && (isOwner || person?.userId === author.userId)) removeThread(context, cell[0], thread);
  else detachThread(context, cell[0], thread.root.id!);
}

function addComment(
  context: InstructionContext,
  { thread, note, shape }: CellComment,
  cell: CellPath,
  isCopy: boolean,
): void {
  const [sheet, row, col] = cell;
  if (note) {
    // Without the anchor of the original position, which the shape also contains.
    const { uid, guid, commentPr, ...node } = note.node;
    addNote(context, cell, note.author, node, shape);
  }
  if (!thread) return;
  let parentId: string | undefined;
  for (const { id, mentions, ...comment } of [thread.root, ...thread.replies]) {
    const keepsId = !isCopy && !findThreadOfComment(context, sheet, id!);
    const added = addThreadedComment(context, sheet, {
      ...comment,
      ...(keepsId && { id, mentions }),
      parentId,
      ref: cellText(row, col),
    });
    parentId ??= added;
  }
  writeLegacyComment(context, sheet, parentId!, shape);
}

/**
 * Moves the original comment to another sheet instead of copying it. Returns `false` if the other sheet already
 * contains the id of the thread, or if the note has an unusual shape.
 */
function moveCommentToSheet(context: InstructionContext, { cell, thread }: CellComment, to: CellPath): boolean {
  const ref = cellText(to[1], to[2]);
  const shape = noteShapeAt(context, cell);
  if ((thread && findThreadOfComment(context, to[0], thread.root.id!)) || (shape && shape.path.at(-2) !== "shapes"))
    return false;
  const end = context.worksheet(to[0]).threadedComments.threadedComment.length;
  for (const comment of thread ? editedCommentsOf(context, cell[0], thread) : [])
    comment.moveTo(to[0], end).at("ref").set(ref);
  const note = noteAt(context, cell)?.moveTo(to[0]);
  note?.at("ref").set(ref);
  // Removes the anchor of the old position, which the shape also contains.
  note?.at("commentPr").adapt(undefined);
  if (shape) moveNoteShapeToSheet(context, shape, to);
  return true;
}

function moveOnSheet(context: InstructionContext, comment: CellComment, to: CellPath): void {
  moverOf(context, comment)(to);
}

/**
 * Returns a function that moves everything that belongs to a comment. The target must be free, or its own comment must
 * already have such a function.
 */
function moverOf(context: InstructionContext, { cell, thread }: CellComment): (to: CellPath) => void {
  const comments = thread ? editedCommentsOf(context, cell[0], thread) : [];
  const note = noteAt(context, cell);
  const shape = noteShapeAt(context, cell);
  return (to) => {
    const ref = cellText(to[1], to[2]);
    for (const comment of comments) comment.at("ref").set(ref);
    note?.at("ref").set(ref);
    if (shape) moveNoteShape(shape, to);
  };
}
