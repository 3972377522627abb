/*
 * Walks the runs of a field in order and collects the instruction text of the outermost field,
 * each piece with the insertion or deletion around it. These marks are passed down the recursion,
 * while the nesting depth is shared by all its levels, because the begin and end of a field can
 * stand in different runs. The marked pieces then yield the original and the changed text.
 */
import type { TypedElement } from "@zorvy/xsd-types";
import type { RevisionElement } from "../../revisions/revisionElements.ts";
import { trackedChangesEnabled } from "../../revisions/revisionSwitches.ts";

/** The instruction of a field, read from the runs before its result. */
export interface InstructionFromFile {
  /** The text of the instruction, split as in the file. */
  readonly pieces: readonly string[];
  /** Whether the instruction contains other fields. */
  readonly hasFields: boolean;
  /** The original and the current instruction, if only parts of it were inserted or deleted. */
  readonly change?: { readonly original: string; readonly changed: string; readonly revision: RevisionElement };
}

interface Piece {
  text: string;
  ins?: RevisionElement;
  del?: RevisionElement;
}

export function readInstruction(runs: readonly TypedElement[]): InstructionFromFile {
  const pieces: Piece[] = [];
  let depth = 0;
  let hasFields = false;
  const read = (elements: readonly TypedElement[], marks: Omit<Piece, "text">) => {
    for (const element of elements) {
      const { __tag, fldCharType, content, children } = element;
      if (__tag === "fldChar") {
        if (fldCharType === "begin" && ++depth > 1) hasFields = true;
        if (fldCharType === "end") depth--;
      } else if (__tag === "instrText" || (__tag === "delInstrText" && trackedChangesEnabled)) {
        // At depth 2 or more, the text belongs to a nested field.
        if (depth === 1) pieces.push({ text: String(content ?? ""), ...marks });
      } else if (__tag === "ins" || __tag === "moveTo") read(children!, { ...marks, ins: element });
      else if (__tag === "del" || __tag === "moveFrom") read(children!, { ...marks, del: element });
      else if (children) read(children, marks);
    }
  };
  read(runs, {});
  // An empty piece without marks would make a wholly inserted instruction look partly changed.
  const change = hasFields || !trackedChangesEnabled ? undefined : readChange(pieces.filter(({ text }) => text));
  return { pieces: pieces.map(({ text }) => text), hasFields, change };
}

function readChange(pieces: readonly Piece[]): InstructionFromFile["change"] {
  const revision = pieces.flatMap(({ ins, del }) => [ins, del]).reduce(later, undefined);
  const isWhole = pieces.every(({ ins, del }) => ins && !del) || pieces.every(({ ins, del }) => del && !ins);
  if (!revision || isWhole) return undefined;
  // If "PAGE" is unmarked, " 1" deleted and " 2" inserted, this gives "PAGE 1" and "PAGE 2". A
  // piece with both marks is in neither.
  return {
    original: join(pieces.filter(({ ins }) => !ins)),
    changed: join(pieces.filter(({ del }) => !del)),
    revision,
  };
}

function join(pieces: readonly Piece[]): string {
  return pieces.map(({ text }) => text).join("");
}

function later(a: RevisionElement | undefined, b: RevisionElement | undefined): RevisionElement | undefined {
  // On equal dates the earlier piece's revision stays, and an undefined `b` never replaces a
  // revision.
  return a && !(dateOf(b) > dateOf(a)) ? a : b;
}

function dateOf(revision: RevisionElement | undefined): number {
  // A missing or invalid date parses to NaN, which would fail every comparison, so it counts as
  // older than valid dates.
  return Date.parse(revision?.date ?? "") || Number.NEGATIVE_INFINITY;
}
