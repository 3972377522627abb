import { type ContentFile, relationshipTypes } from "@zorvy/core-contracts";
import type { OOJSON } from "@zorvy/ooxml-transformer";
import { isEqual, type Task } from "@zorvy/utils";
import { dataDeserialize, ensureIdented, get, type Typed } from "@zorvy/xsd-types";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { findElements } from "../../elements/findElements.ts";
import { writePart } from "../../elements/parts.ts";
import type { ExportContext } from "../../transforms/contexts/ExportContext.ts";
import type { DocumentNode } from "../document/DocumentNode.ts";
import { findNotesPart, isRegularNote, noteIdOf, noteKinds, readNoteOrder, renumberReferences } from "./noteOrder.ts";
import type { NoteKind } from "./noteReferences.ts";

/** The original content of the parts. Notes that a save has omitted are restored if their reference is restored. */
const sources = new WeakMap<ContentFile, OOJSON>();

/**
 * Writes the notes. Omits notes without a reference, and assigns ids in the order of the references, which other
 * programs require. Copied references get a copy of their note. If the references haven't changed, the part stays
 * unchanged. Must be called after writing the body.
 */
export function* writeNotes(document: DocumentNode, mainFile: ContentFile, context: ExportContext): Task<void> {
  const { broughtNotes } = context;
  const order = yield* readNoteOrder(mainFile, !broughtNotes.isEmpty);
  for (const kind of noteKinds) {
    const now = order[kind];
    if (now.some((id) => broughtNotes.get(id))) ensureNotesPart(mainFile, kind);
    const part = findNotesPart(mainFile, kind);
    const before = document[`${kind}s`]?.referenced ?? [];
    if (!part) continue;
    const source = sources.get(part) ?? part.deserialize()!;
    sources.set(part, source);
    if (isEqual(before, now)) {
      part.setSource(source);
      continue;
    }
    const others = source.c_!.filter((note) => !isRegularNote(note));
    const notes = new Map(source.c_!.filter(isRegularNote).map((note) => [noteIdOf(note), note]));
    const known = now.filter((id) => !broughtNotes.get(id));
    const ids = idsFor(known, now.length, source.c_!.map(noteIdOf));
    const written: OOJSON[] = [];
    for (const [index, id] of now.entries()) {
      const brought = broughtNotes.get(id);
      const note = brought ? yield* writeNote(brought, kind, context) : notes.get(id);
      if (!note) continue;
      const own = now.indexOf(id) === index ? note : yield* copyNote(note, document, context);
      written.push({ ...own, "w:id": String(ids[index]) });
    }
    const referenced = new Set([...before, ...known]);
    // Notes that never had a reference are kept at the end.
    const rest = [...notes].flatMap(([id, note]) => (referenced.has(id) ? [] : note));
    part.setSource({ ...source, c_: [...others, ...written, ...rest] });
    const left = ids.values();
    yield* renumberReferences(mainFile.deserialize()!, (other, id) => (other === kind ? left.next().value! : id));
  }
}

/** Returns `count` ids for the references in text order: the existing ids first, then new ones. */
function idsFor(references: readonly number[], count: number, taken: readonly number[]): number[] {
  const ids = [...new Set(references)].sort((one, other) => one - other);
  let last = Math.max(0, ...taken, ...ids);
  while (ids.length < count) ids.push(++last);
  return ids;
}

/** Creates the part for notes if necessary. It starts with the separators, which other programs expect. */
function ensureNotesPart(mainFile: ContentFile, kind: NoteKind): void {
  if (findNotesPart(mainFile, kind)) return;
  const type = kind === "footnote" ? "w:CT_Footnotes" : "w:CT_Endnotes";
  const relationship = { Type: relationshipTypes[`${kind}s`], Target: `${kind}s.xml` };
  writePart(mainFile, ensureIdented({}, get(type), `${kind}s`), relationship);
  const part = findNotesPart(mainFile, kind)!;
  const separators = ["separator", "continuationSeparator"].map((name, index) => ({
    t_: `w:${kind}`,
    "w:type": name,
    "w:id": String(index - 1),
    c_: [{ t_: "w:p", c_: [{ t_: "w:r", c_: [{ t_: `w:${name}` }] }] }],
  }));
  part.setSource({ ...part.deserialize()!, c_: separators });
}

/** Matches names in namespaces that all programs support. Others would have to be declared as ignorable in the part. */
const isCommon = (name: string) => /^(w|m|xml):|^[^:]*$/.test(name);

function* writeNote(note: ModelTreeNode, kind: NoteKind, context: ExportContext): Task<OOJSON> {
  const children = yield* context.writeBlocks(note);
  const typed = ensureIdented({ children: children as Typed<"w:CT_FtnEdn">["children"] }, get("w:CT_FtnEdn"), kind);
  const element = dataDeserialize(typed, get("w:CT_FtnEdn"));
  for (const inner of yield* findElements(element, () => true)) {
    for (const key of Object.keys(inner)) if (!isCommon(key)) delete inner[key];
    inner.c_ &&= inner.c_.filter(({ t_ }) => isCommon(t_));
  }
  return element;
}

/** Matches markers, which have ids or names that must be unique in a file. */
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
