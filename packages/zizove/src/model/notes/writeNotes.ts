import type { ContentFile } from "@zorvy/core-contracts";
import type { OOJSON } from "@zorvy/ooxml-transformer";
import { isEqual, type Task } from "@zorvy/utils";
import { findElements } from "../../elements/findElements.ts";
import type { ExportContext } from "../../transforms/contexts/ExportContext.ts";
import type { DocumentNode } from "../document/DocumentNode.ts";
import { findNotesPart, isNote, noteIdOf, noteKinds, readNoteOrder, renumberReferences } from "./noteOrder.ts";

/** What the parts held when they were read. A note that a save has left out comes back when its text does. */
const sources = new WeakMap<ContentFile, OOJSON>();

/**
 * Leaves out the notes whose text is gone, and brings the others with their ids into the order of the text, since other
 * programs go by that. Each copy of a reference gets a copy of the note. Comes after the text. While that refers to its notes
 * as it did, all stays as it was.
 */
export function* writeNotes(document: DocumentNode, mainFile: ContentFile, context: ExportContext): Task<void> {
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
    const others = source.c_!.filter((note) => !isNote(note));
    const notes = new Map(source.c_!.filter(isNote).map((note) => [noteIdOf(note), note]));
    const ids = idsFor(now, source.c_!.map(noteIdOf));
    const written: OOJSON[] = [];
    for (const [index, id] of now.entries()) {
      const note = notes.get(id);
      if (!note) continue;
      const own = now.indexOf(id) === index ? note : yield* copyNote(note, document, context);
      written.push({ ...own, "w:id": String(ids[index]) });
    }
    const known = new Set([...before, ...now]);
    // Notes that the text never referred to stay, as the last.
    const rest = [...notes].flatMap(([id, note]) => (known.has(id) ? [] : note));
    part.setSource({ ...source, c_: [...others, ...written, ...rest] });
    const left = ids.values();
    yield* renumberReferences(mainFile.deserialize()!, (other, id) => (other === kind ? left.next().value! : id));
  }
}

/** An id for each reference in the order of the text: those that it has, and new ones for copies. */
function idsFor(references: readonly number[], taken: readonly number[]): number[] {
  const ids = [...new Set(references)].sort((one, other) => one - other);
  let last = Math.max(...taken, ...ids);
  while (ids.length < references.length) ids.push(++last);
  return ids;
}

/** Marks have partners and names, of which a file has one each. */
const marks = /^w:((bookmark|perm|commentRange|moveFromRange|moveToRange)(Start|End)|commentReference)$/;

function* copyNote(note: OOJSON, document: DocumentNode, context: ExportContext): Task<OOJSON> {
  const copy = structuredClone(note);
  for (const element of yield* findElements(copy, () => true)) {
    for (const key of ["w14:paraId", "w14:textId"]) delete element[key];
    element.c_ &&= element.c_.filter(({ t_ }) => !marks.test(t_) && !(element.t_ === "w:sdtPr" && t_ === "w:id"));
  }
  yield* context.revisionsTransformer.renew(copy);
  context.drawingIds.renew(copy, document);
  return copy;
}
