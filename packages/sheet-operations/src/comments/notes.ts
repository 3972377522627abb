import { type CellPath, cellText } from "@zorvy/ranges";
import type { NodeRecord } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { EditedField } from "../following/EditedField.ts";
import type { NoteNode } from "./commentIndexOf.ts";
import { addNoteShape, noteShapeAt, type ShapeNode } from "./noteShapes.ts";

/** Returns the note of a cell. There is at most one, because other programs report a file with two as damaged. */
export function noteAt(context: InstructionContext, [sheet, row, col]: CellPath): EditedField<NoteNode> | undefined {
  const ref = cellText(row, col);
  const index = context
    .worksheet(sheet)
    .comments.commentList.comment.findIndex((note) => note.ref?.split(":")[0] === ref);
  return index < 0 ? undefined : new EditedField(context, [...notesOf(sheet), index]);
}

export function authorOf({ context, sheet, value }: EditedField<NoteNode>): string {
  return context.worksheet(sheet).comments.authors.author[value.authorId ?? 0]?.v_ ?? "";
}

/** Adds a note and its shape to a cell without a note. */
export function addNote(
  context: InstructionContext,
  cell: CellPath,
  author: string,
  note: NodeRecord<NoteNode>,
  shape?: ShapeNode,
): void {
  const [sheet, row, col] = cell;
  const authorId = findOrAddAuthor(context, sheet, author);
  context.append(notesOf(sheet), { ...note, ref: cellText(row, col), authorId, shapeId: 0 });
  noteShapeAt(context, cell)?.remove();
  addNoteShape(context, cell, shape);
}

/**
 * Removes the note of a cell and its shape. Its author stays in the list, because other notes refer to authors by
 * index.
 */
export function removeNote(context: InstructionContext, cell: CellPath): void {
  noteShapeAt(context, cell)?.remove();
  noteAt(context, cell)?.remove();
}

export function findOrAddAuthor(context: InstructionContext, sheet: number, author: string): number {
  const index = context.worksheet(sheet).comments.authors.author.findIndex(({ v_ }) => v_ === author);
  return index < 0 ? context.append(["worksheet", sheet, "comments", "authors", "author"], { v_: author }) : index;
}

function notesOf(sheet: number) {
  return ["worksheet", sheet, "comments", "commentList", "comment"];
}
