import type { ContentFile } from "@zorvy/core-contracts";
import { type OOJSON, withChildren } from "@zorvy/ooxml-transformer";
import { stopCounter, type Task } from "@zorvy/utils";
import { findPart } from "../../elements/parts.ts";
import type { NoteKind } from "./noteReferences.ts";

export const noteKinds: readonly NoteKind[] = ["footnote", "endnote"];

/** The ids of the notes that the body refers to, once for each reference. */
export type NoteOrder = Record<NoteKind, readonly number[]>;

export function findNotesPart(mainFile: ContentFile, kind: NoteKind): ContentFile | undefined {
  return findPart(mainFile, kind === "footnote" ? "w:CT_Footnotes" : "w:CT_Endnotes") as ContentFile | undefined;
}

/**
 * Returns the order of the note references in the body. Skips the search if the file has no notes, and none will be
 * written.
 */
export function* readNoteOrder(mainFile: ContentFile, hasNew = false): Task<NoteOrder> {
  const order = { footnote: [] as number[], endnote: [] as number[] };
  const hasNotes =
    hasNew || noteKinds.some((kind) => findNotesPart(mainFile, kind)?.deserialize()?.c_?.some(isRegularNote));
  const root = hasNotes ? yield* mainFile.deserializeDeferred() : undefined;
  if (root) {
    yield* renumberReferences(root, (kind, id) => {
      order[kind].push(id);
      return id;
    });
  }
  return order;
}

type IdFor = (kind: NoteKind, id: number) => number;

/** Changes the note ids of all references in the body to what `idFor` returns. */
export function* renumberReferences(root: OOJSON, idFor: IdFor): Task<void> {
  const counter = stopCounter(200);
  const blocks = root.c_?.find(({ t_ }) => t_ === "w:body")?.c_ ?? [];
  for (const [index, block] of blocks.entries()) {
    if (counter.incStopCounter()) yield;
    const renumbered = withReferences(block, idFor);
    if (renumbered !== block) blocks[index] = renumbered;
  }
}

/** Returns a copy if the id changes, because the document may use the element with its original ids. */
function withReferences(element: OOJSON, idFor: IdFor): OOJSON {
  const kind = noteKinds.find((one) => element.t_ === `w:${one}Reference`);
  if (kind) {
    const id = noteIdOf(element);
    const own = idFor(kind, id);
    return Object.is(own, id) ? element : { ...element, "w:id": String(own) };
  }
  // The alternatives contain the same text, so their references need the same ids.
  const idInside = element.t_ === "mc:AlternateContent" ? oncePerNote(idFor) : idFor;
  return withChildren(element, (child) => withReferences(child, idInside));
}

function oncePerNote(idFor: IdFor): IdFor {
  const known = new Map<string, number>();
  return (kind, id) => {
    const key = `${kind} ${id}`;
    if (!known.has(key)) known.set(key, idFor(kind, id));
    return known.get(key)!;
  };
}

/** All other types are separators. */
export function isRegularNote({ "w:type": type = "normal" }: OOJSON): boolean {
  return type === "normal";
}

export function noteIdOf(element: OOJSON): number {
  return Number(element["w:id"]);
}
