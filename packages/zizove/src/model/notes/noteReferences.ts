import { UnsupportedRunChildIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { simplify } from "../../elements/simplify.ts";
import type { DocumentNode } from "../document/DocumentNode.ts";
import type { SectionNode } from "../sections/SectionNode.ts";
import type { NoteNode } from "./NotesNode.ts";

export type NoteKind = "footnote" | "endnote";

/** The reference of a note in the text. */
export interface NoteReference {
  readonly kind: NoteKind;
  readonly note: NoteNode;
  /** Whether the text after the reference is used as the note mark. Such a note isn't numbered. */
  readonly hasCustomMark: boolean;
}

/** The numbering of the notes in a section. */
export interface NoteNumbering {
  readonly format: string;
  readonly start: number;
  /** "continuous", "eachSect" or "eachPage". */
  readonly restart: string;
}

/** Returns `undefined` for all other nodes, and for a reference to a missing note. */
export function readNoteReference(node: ModelTreeNode): NoteReference | undefined {
  if (!UnsupportedRunChildIdentity.is(node)) return undefined;
  const { __tag: tag, id, customMarkFollows } = node.unsupported;
  const kind = tag === "footnoteReference" ? "footnote" : tag === "endnoteReference" ? "endnote" : undefined;
  const own = node.ownNote?.firstChild as NoteNode | undefined;
  const note = kind && (own ?? (node.root as DocumentNode)[`${kind}s`]?.find(id));
  return note && { kind: kind!, note, hasCustomMark: customMarkFollows === true };
}

/** Whether the node represents the number of a note within that note. */
export function isNumberInsideNote(node: ModelTreeNode): boolean {
  return node.unsupported.__tag === "footnoteRef" || node.unsupported.__tag === "endnoteRef";
}

/** Returns the note numbering of a section, or else that of the document. */
export function readNoteNumbering(section: SectionNode, kind: NoteKind): NoteNumbering {
  const { settings } = section.root as DocumentNode;
  const { numFmt, numStart, numRestart } = {
    ...simplify(settings.unsupported[`${kind}Pr`], "w:CT_FtnProps"),
    ...section.unsupported[`${kind}Pr`],
  } as { numFmt?: { val?: string }; numStart?: number; numRestart?: string };
  return {
    format: numFmt?.val ?? (kind === "footnote" ? "decimal" : "lowerRoman"),
    start: numStart ?? 1,
    restart: numRestart ?? "continuous",
  };
}
