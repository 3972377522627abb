import type { ContentFile } from "@zorvy/core-contracts";
import type { OOJSON } from "@zorvy/ooxml-transformer";
import type { Task } from "@zorvy/utils";
import { findElements } from "../../elements/findElements.ts";
import { findPart } from "../../elements/parts.ts";
import type { NoteKind } from "./noteReferences.ts";

export const noteKinds: readonly NoteKind[] = ["footnote", "endnote"];

/** The ids of the notes that a text refers to, each where it does so first. */
export type NoteOrder = Record<NoteKind, readonly number[]>;

export function findNotesPart(mainFile: ContentFile, kind: NoteKind): ContentFile | undefined {
  return findPart(mainFile, kind === "footnote" ? "w:CT_Footnotes" : "w:CT_Endnotes") as ContentFile | undefined;
}

/** Looks through the whole text of a file, if the file has notes at all. */
export function* readNoteOrder(mainFile: ContentFile): Task<NoteOrder> {
  const hasNotes = noteKinds.some((kind) => findNotesPart(mainFile, kind)?.deserialize()?.c_?.some(isNote));
  const root = hasNotes ? yield* mainFile.deserializeDeferred() : undefined;
  const references = root ? yield* findElements(root, (element) => noteKinds.some(isReferenceTo(element))) : [];
  const idsOf = (kind: NoteKind) => [...new Set(references.filter((one) => isReferenceTo(one)(kind)).map(noteIdOf))];
  return { footnote: idsOf("footnote"), endnote: idsOf("endnote") };
}

export function isReferenceTo({ t_ }: OOJSON): (kind: NoteKind) => boolean {
  return (kind) => t_ === `w:${kind}Reference`;
}

/** Others stand between the notes and the text. */
export function isNote({ "w:type": type = "normal" }: OOJSON): boolean {
  return type === "normal";
}

export function noteIdOf(element: OOJSON): number {
  return Number(element["w:id"]);
}
