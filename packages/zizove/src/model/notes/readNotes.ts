import type { ContentFile } from "@zorvy/core-contracts";
import type { Task } from "@zorvy/utils";
import { dataSerializeDeferred, type Typed, type TypedElement } from "@zorvy/xsd-types";
import type { ImportContext } from "../../transforms/contexts/ImportContext.ts";
import { readRelationships } from "../relationships/readRelationships.ts";
import { NoteNode, NotesNode } from "./NotesNode.ts";
import { findNotesPart, type NoteOrder, noteKinds } from "./noteOrder.ts";

/** Reads the footnotes and endnotes of a document. `order` has the references in the body. */
export function* readNotes(mainFile: ContentFile, order: NoteOrder, context: ImportContext): Task<void> {
  for (const kind of noteKinds) {
    const notes = yield* readPart(findNotesPart(mainFile, kind), context);
    if (notes) notes.referenced = order[kind];
    context.root[`${kind}s`] = notes;
  }
}

function* readPart(file: ContentFile | undefined, context: ImportContext): Task<NotesNode | undefined> {
  if (!file) return undefined;
  // The content of the part isn't replaced, so that it is saved unchanged.
  const content: TypedElement = yield* dataSerializeDeferred(file.deserialize()!, file.config);
  const elements = (content.children ?? []).filter(({ __type }) => __type === "w:CT_FtnEdn") as Typed<"w:CT_FtnEdn">[];
  // Most files contain the separators even without any notes.
  if (elements.every(({ type = "normal" }) => type !== "normal")) return undefined;
  const notes = new NotesNode();
  readRelationships(file, notes.rels);
  for (const { id, type, children } of elements) {
    const note = NoteNode.new({ id, type: type === "normal" ? undefined : type }).appendTo(notes);
    yield* context.readDisplayedBlocks(children, note, file);
  }
  return notes;
}
