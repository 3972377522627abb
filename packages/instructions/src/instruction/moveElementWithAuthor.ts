import type { SpreadsheetModel } from "@zorvy/workbook";
import type { EditInstruction, MoveElement } from "./EditInstruction.ts";
import { NOTE_AUTHORS } from "./indexedLists.ts";
import { SheetOp } from "./SheetOp.ts";

/**
 * Returns the instructions to move an element. If it is a note that moves to another sheet, its author must be added
 * there, and the note can only refer to the author after it has moved.
 */
export function moveElementWithAuthor({ worksheet }: SpreadsheetModel, move: MoveElement): EditInstruction[] {
  const [, from, part, list, , index] = move.path;
  const to = Number(move.newPath[1]);
  const note = worksheet[Number(from)]?.comments.commentList.comment[Number(index)];
  if (part !== "comments" || list !== "commentList" || from === to || !note) return [move];
  const authors = worksheet[to]!.comments.authors.author;
  const author = worksheet[Number(from)]!.comments.authors.author[note.authorId ?? 0];
  const known = authors.findIndex(({ v_ }) => v_ === author?.v_);
  const v = known < 0 ? authors.length : known;
  const naming = { t: SheetOp.UpdateElement, prop: "authorId", sideEffect: true } as const;
  return [
    ...(known < 0 ? [{ t: SheetOp.InsertElement, path: [...NOTE_AUTHORS.pathOn(to), v], content: author }] : []),
    { ...naming, path: move.path, v: 0 },
    move,
    { ...naming, path: move.newPath, v },
  ];
}
