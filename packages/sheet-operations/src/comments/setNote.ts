/*
 * Routes one edit of a cell's note to removing, adding or rewriting it, once a thread in the cell
 * is ruled out.
 */
import type { CellPath } from "@zorvy/ranges";
import { ok, type Result } from "@zorvy/utils";
import { textOfRichText } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { refuse } from "../context/refuse.ts";
import { commentIndexOf } from "./commentIndexOf.ts";
import { addNote, noteAt, removeNote } from "./notes.ts";

/** Adds a plain note to a cell or changes its text. An empty text removes it. */
export function setNote(
  context: InstructionContext,
  cell: CellPath,
  text: string,
): Result<undefined, "cell-has-thread"> {
  // This check has to come first: a thread also keeps a note in its cell, and writing to that one
  // here would part it from the comments.
  if (commentIndexOf(context.worksheet(cell[0])).at(cell[1], cell[2])) return refuse("cell-has-thread");
  const note = noteAt(context, cell);
  if (!text) removeNote(context, cell);
  else if (!note) addNote(context, cell, context.host.author.name, { text: { t: { v_: text } } });
  else if (text !== textOfRichText(note.value.text ?? "")) note.at("text").set({ t: { v_: text } });
  return ok();
}
