import type { ModelTreeNode } from "@zorvy/zizove";
import { isSameFlowPosition } from "../flow/FlowPosition.ts";
import type { NoteQueue } from "./fillNotes.ts";

/** The notes that continue from the previous pages. */
export interface NotesPosition {
  readonly footnotes: NoteQueue;
  readonly endnotes: NoteQueue;
  /** The last footnote reference so far. Needed if numbering restarts on each page. */
  readonly lastReference: ModelTreeNode | undefined;
}

export function isSameNotesPosition(a: NotesPosition | undefined, b: NotesPosition | undefined): boolean {
  if (!a || !b) return a === b;
  return (
    a.lastReference === b.lastReference && isSameQueue(a.footnotes, b.footnotes) && isSameQueue(a.endnotes, b.endnotes)
  );
}

function isSameQueue(a: NoteQueue, b: NoteQueue): boolean {
  return (
    a.notes.length === b.notes.length &&
    a.notes.every((note, index) => note === b.notes[index]) &&
    isSameFlowPosition(a.from, b.from)
  );
}
