import { textOfRichText, type WorksheetNode } from "@zorvy/workbook";
import type { NoteNode } from "./commentIndexOf.ts";

/** The part of a note that one person has written. */
export interface NoteComment {
  readonly author?: string;
  readonly text: string;
}

/** Matches text that begins with a name and a colon on a separate line. */
const NAMED = /^([^\n:]+):\n(.*)$/s;

/**
 * Returns the comments of a note, at least one. Programs write the author's name above the text. Those without support
 * for threads keep the note of a thread, with the names of all authors, but sometimes lose the author of the note
 * itself.
 */
export function readNote({ comments }: WorksheetNode, note: NoteNode): readonly [NoteComment, ...NoteComment[]] {
  const text = note.text ? textOfRichText(note.text) : "";
  const author = comments.authors.author[note.authorId ?? 0]?.v_?.trim();
  const [, name, rest] = NAMED.exec(text) ?? [];
  // The author of a thread's note is the id of the thread.
  if (author && !author.startsWith("tc=")) return [{ author, text: name?.trim() === author ? rest! : text }];
  if (!name) return [{ text }];
  return text.split(/\n\n(?=[^\n:]+:\n)/).map((part) => {
    const [, own, said] = NAMED.exec(part)!;
    return { author: own!.trim(), text: said! };
  }) as [NoteComment, ...NoteComment[]];
}
