/*
 * Builds a table of single instructions, each broken in the way that its key describes. The
 * targets are the first section, its first child and that node's first child, and two helpers
 * assemble the updates and insertions around their ids. The result therefore belongs to the
 * document passed in, or to one with the same ids. Nothing is applied here.
 */
import { TreeOp } from "@zorvy/document-editor/editing";
import { idGenerator } from "@zorvy/signals";
import type { DocumentNode, Snapshot } from "@zorvy/zizove";

/** Instructions that would make the document impossible to show or save, or remove its only text. */
export function invalidInstructions(document: DocumentNode): Readonly<Record<string, readonly unknown[]>> {
  // The document needs a section with a paragraph that has a child. If one of them is missing,
  // reading an `_id` below throws before any instruction is returned.
  const [section] = document.sections;
  const paragraph = section!.firstChild!;
  const text = paragraph.firstChild!;
  // The default id of every inserted node. Some entries also give it to a child, which makes a
  // duplicate: in "a paragraph in itself", the new paragraph and its text both have it.
  const id = "qix:00000000000new";
  // Needs only an `_id`, so the document, a section, a paragraph and a text can all be targets. An
  // empty path addresses the node itself, as in the entry that puts a wrong `pgSz` beside
  // `titlePg`.
  const update = ({ _id }: { _id: string }, path: readonly string[], value: unknown) => [
    TreeOp.Update,
    _id,
    path,
    value,
  ];
  // `data` is spread last so that it can replace the default id: `{ _id: "new" }` gives a node
  // whose `_id` is "new". The first argument is a neighbour, not the parent, so passing `text`
  // places the new node inside the paragraph.
  const insert = ({ _id }: { _id: string }, _typeName: string, data?: Snapshot) => [
    TreeOp.Insert,
    _id,
    { _typeName, _id: id, ...data },
  ];
  // The entries that delete the first section or paragraph leave none only if the document has no
  // other, so use a document with a single section and paragraph.
  return {
    "a section without a size": update(section!, ["pgSz"], null),
    "columns that are a text": update(section!, ["cols"], "x"),
    "a width that is a text": update(section!, ["pgSz", "w"], "x"),
    "a width that is a text, with other members": update(section!, [], { titlePg: true, pgSz: { w: "x" } }),
    "a document without settings": update(document, ["settings"], null),
    "a member that there isn't": update(paragraph, ["ind"], "x"),
    "an indent that is a text": update(paragraph, ["styles", "ownStyles", "pPr", "ind"], "x"),
    "a size that is a text": update(text, ["styles", "ownStyles", "rPr"], { sz: "big" }),
    "a style of another kind": update(document, ["styles", "collection", "a"], { _typeName: "SectionSize" }),
    "an element of the file that is none": update(paragraph, ["unsupported", "children"], [{}]),
    "the grid of a file that is a number": update(paragraph, ["unsupported", "__grid"], 5),
    "a text that is a number": update(text, ["value"], 5),
    "another type": update(text, ["_typeName"], "TabNode"),
    "a node of no known type": insert(paragraph, "Nonsense"),
    "a node whose id is none": insert(paragraph, "ParagraphNode", { _id: "new" }),
    "a node with the id of an end": insert(paragraph, "ParagraphNode", { _id: idGenerator.tail(id) }),
    "a text with the id of a range's end": insert(text, "TextNode", { _id: idGenerator.end(id) }),
    "a second half without an id": [TreeOp.Split, text._id, "x"],
    "a second half with the id of an end": [TreeOp.Split, text._id, idGenerator.head(id)],
    "a second text without an id": [TreeOp.SplitText, text._id, "x", 1],
    "a second text with the id of an end": [TreeOp.SplitText, text._id, idGenerator.tail(id), 1],
    "a second text that is a paragraph": [TreeOp.SplitText, text._id, paragraph._id, 1],
    "a paragraph in itself": insert(paragraph, "ParagraphNode", { children: [{ _typeName: "TextNode", _id: id }] }),
    "a paragraph with a text that is a section": insert(paragraph, "ParagraphNode", {
      children: [{ _typeName: "TextNode", _id: section!._id }],
    }),
    "a paragraph in which something is unsound": insert(paragraph, "ParagraphNode", {
      children: [{ _typeName: "TextNode", _id: "qix:0000000000text", value: 5 }],
    }),
    "a picture without a frame": insert(text, "TreePictureNode"),
    "a style without an id": update(document, ["styles", "collection", "a"], { _typeName: "ParagraphStyleClass" }),
    "a text among paragraphs": insert(paragraph, "TextNode"),
    "a section in a paragraph": insert(text, "SectionNode"),
    "a section in itself": [TreeOp.Move, section!._id, text._id],
    "no section": [TreeOp.Delete, section!._id],
    "no paragraph": [TreeOp.Delete, paragraph._id],
    "no document": [TreeOp.Delete, document._id],
  };
}
