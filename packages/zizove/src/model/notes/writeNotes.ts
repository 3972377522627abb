import type { ContentFile } from "@zorvy/core-contracts";
import type { OOJSON } from "@zorvy/ooxml-transformer";
import { isEqual, stopCounter, type Task } from "@zorvy/utils";
import type { DocumentNode } from "../document/DocumentNode.ts";
import { findNotesPart, isNote, noteIdOf, noteKinds, readNoteOrder } from "./noteOrder.ts";

/** What the parts held when they were read. A note that a save has left out comes back when its text does. */
const sources = new WeakMap<ContentFile, OOJSON>();

/**
 * Leaves out the notes whose text is gone, and brings the others with their ids into the order of the text, since other
 * programs go by that. Comes after the text. While that refers to its notes as it did, all stays as it was.
 */
export function* writeNotes(document: DocumentNode, mainFile: ContentFile): Task<void> {
  const order = yield* readNoteOrder(mainFile);
  for (const kind of noteKinds) {
    const part = findNotesPart(mainFile, kind);
    const before = document[`${kind}s`]?.referenced;
    if (!part || !before) continue;
    const source = sources.get(part) ?? part.deserialize()!;
    sources.set(part, source);
    const now = order[kind];
    if (isEqual(before, now)) {
      part.setSource(source);
      continue;
    }
    const ascending = now.toSorted((one, other) => one - other);
    const ids = new Map(now.map((id, index) => [id, ascending[index]!]));
    part.setSource({ ...source, c_: arrange(source.c_!, before, ids) });
    if (!isEqual(now, ascending)) yield* renameReferences(mainFile.deserialize()!, `w:${kind}Reference`, ids);
  }
}

/** Notes that the text never referred to stay, as the last. */
function arrange(notes: readonly OOJSON[], before: readonly number[], ids: ReadonlyMap<number, number>): OOJSON[] {
  const gone = new Set(before.filter((id) => !ids.has(id)));
  const placeOf = (note: OOJSON) => (isNote(note) ? (ids.get(noteIdOf(note)) ?? Number.POSITIVE_INFINITY) : -1);
  return notes
    .filter((note) => !isNote(note) || !gone.has(noteIdOf(note)))
    .toSorted((one, other) => (placeOf(one) < placeOf(other) ? -1 : Number(placeOf(one) > placeOf(other))))
    .map((note) => (isNote(note) ? renamed(note, note.t_, ids) : note));
}

function* renameReferences(root: OOJSON, tag: string, ids: ReadonlyMap<number, number>): Task<void> {
  const counter = stopCounter(200);
  const { c_: blocks = [] } = root.c_!.find(({ t_ }) => t_ === "w:body")!;
  for (const [index, block] of blocks.entries()) {
    if (counter.incStopCounter()) yield;
    blocks[index] = renamed(block, tag, ids);
  }
}

/** The element itself may belong to the document, which keeps the ids that it was read with. */
function renamed(element: OOJSON, tag: string, ids: ReadonlyMap<number, number>): OOJSON {
  if (element.t_ === tag) return { ...element, "w:id": String(ids.get(noteIdOf(element)) ?? element["w:id"]) };
  const children = element.c_?.map((child) => renamed(child, tag, ids));
  return children?.some((child, index) => child !== element.c_![index]) ? { ...element, c_: children! } : element;
}
