import type { ContentFile } from "@zorvy/core-contracts";
import type { Task } from "@zorvy/utils";
import { dataSerializeDeferred, type Typed, type TypedElement } from "@zorvy/xsd-types";
import { findPart } from "../../elements/parts.ts";
import type { ImportContext } from "../../transforms/contexts/ImportContext.ts";
import { readRelationships } from "../relationships/readRelationships.ts";
import { NoteNode, NotesNode } from "./NotesNode.ts";

/** Reads the footnotes and the endnotes of a document. */
export function* readNotes(mainFile: ContentFile, context: ImportContext): Task<void> {
  context.root.footnotes = yield* readPart(findPart(mainFile, "w:CT_Footnotes") as ContentFile | undefined, context);
  context.root.endnotes = yield* readPart(findPart(mainFile, "w:CT_Endnotes") as ContentFile | undefined, context);
}

function* readPart(file: ContentFile | undefined, context: ImportContext): Task<NotesNode | undefined> {
  if (!file) return undefined;
  // The part itself stays unread, so that it is written as it came.
  const content: TypedElement = yield* dataSerializeDeferred(file.deserialize()!, file.config);
  const elements = (content.children ?? []).filter(({ __type }) => __type === "w:CT_FtnEdn") as Typed<"w:CT_FtnEdn">[];
  // Most files have the separators although they have no note.
  if (elements.every(({ type = "normal" }) => type !== "normal")) return undefined;
  const notes = new NotesNode();
  readRelationships(file, notes.rels);
  for (const { id, type, children } of elements) {
    const note = NoteNode.new({ id, type: type === "normal" ? undefined : type }).appendTo(notes);
    yield* context.readShownBlocks(children, note, file);
  }
  return notes;
}
