/*
 * Tests a document as a whole: copying it through chunks, telling edited parts from unchanged
 * ones, notifying observers, the page background and the allocation of bookmarks. Copies are read
 * inside a new model, apart from the nodes they were written from.
 */
import { autorun } from "@zorvy/signals";
import { expect, test } from "vitest";
import { readChunk } from "../../chunk/readChunk.ts";
import { writeChunk } from "../../chunk/writeChunk.ts";
import { ZizoveModel } from "../../common/ZizoveModel.ts";
import { BookmarkNode } from "../inline/BookmarkNode.ts";
import { TextNode } from "../inline/TextNode.ts";
import { ParagraphNode } from "../paragraphs/ParagraphNode.ts";
import { Relationship } from "../relationships/Relationship.ts";
import { SectionHeaderNode } from "../sections/SectionHeaderNode.ts";
import { SectionNode } from "../sections/SectionNode.ts";
import { DocumentNode } from "./DocumentNode.ts";

const paragraph = (value: string) => new ParagraphNode().append(TextNode.new({ value }));

test("a document keeps its headers when it is sent to another process", () => {
  const header = new SectionHeaderNode().append(paragraph("top"));
  const document = new DocumentNode().append(new SectionNode().append(paragraph("body")));
  // The header isn't a child of the document. It becomes one of the local roots through its
  // relationship, and stops being one when the relationship is removed below.
  document.rels.add(Relationship.new({ id: "rId-1", type: "header" }).set(header));
  expect([...document.localRoots]).toEqual([document, header]);
  const written = JSON.stringify(writeChunk(document));
  new ZizoveModel().run(() => {
    const copy = readChunk(JSON.parse(written)) as DocumentNode;
    // Comparing strings also checks that the members keep their order.
    expect(JSON.stringify(writeChunk(copy))).toBe(written);
    // The first root is the document itself, so the header is the second.
    const [, copiedHeader] = copy.localRoots;
    expect((copiedHeader!.firstChild!.firstChild as TextNode).value).toBe("top");
    copy.rels.remove("rId-1");
    expect([...copy.localRoots]).toEqual([copy]);
  });
});

test("only edited parts of a document count as changed since it was read", () => {
  const written = writeChunk(
    new DocumentNode().append(new SectionNode().append(paragraph("a")).append(paragraph("b"))),
  );
  new ZizoveModel().run(() => {
    const document = readChunk(written) as DocumentNode;
    const paragraphs = [...document.sections[0]!.stableChildren].slice(0, 2);
    const areAsRead = () => paragraphs.map((node) => document.isAsRead(node));
    expect(areAsRead()).toEqual([true, true]);
    // Changing the text also counts as a change of the paragraph around it, but not of its
    // sibling.
    (paragraphs[1]!.firstChild as TextNode).value = "c";
    expect(areAsRead()).toEqual([true, false]);
  });
});

test("an observer of the document runs after every change in it", () => {
  const text = TextNode.new({ value: "a" });
  const document = new DocumentNode().append(new SectionNode().append(new ParagraphNode().append(text)));
  let runs = 0;
  const stop = autorun(() => {
    runs++;
    // Each run has to observe again with a new timestamp. Otherwise the second edit might not
    // reach the document, as only the first change with a timestamp is passed on.
    document.observeChanges();
  });
  text.value = "b";
  text.value = "c";
  document.settings.trackRevisions = true;
  stop();
  text.value = "d";
  // One run at the start, two for the texts "b" and "c", and one for the setting. The text "d"
  // comes after `stop` and adds none.
  expect(runs).toBe(4);
});

test("pages are white if the document sets no background", () => {
  const document = new DocumentNode().append(new SectionNode()) as DocumentNode;
  const [section] = document.sections;
  expect(section!.background).toBe("#ffffff");
  document.update({ background: { color: "ff0000" } });
  // The colour is set without a number sign and in lower case, but read with the sign and in
  // capitals.
  expect(section!.background).toBe("#FF0000");
});

test("new bookmarks have unique ids and names, whether or not the others are in the text", () => {
  const { bookmarks } = new DocumentNode();
  // These bookmarks are never inserted, so their names differ because the allocator remembers what
  // it has issued.
  const names = [1, 2, 3].map(() => bookmarks.allocateTocIdentity("_Toc1").name);
  expect(new Set(names).size).toBe(3);
  expect(names.every((name) => /^_Toc\d+$/.test(name))).toBe(true);
  // Without a prefix the name is "b" and the seed: 13 digits of time and 10 random ones make 23.
  expect(bookmarks.getNextIdentity().name).toMatch(/^b\d{23}$/);
  const document = new DocumentNode();
  const node = BookmarkNode.new(document.bookmarks.allocateInternalLinkIdentity());
  document.append(new SectionNode().append(new ParagraphNode().append(node)));
  expect(document.bookmarks.getByName(node.name)).toBe(node);
  // Removing the node from the text also ends the lookup by name.
  node.removeSelf();
  expect(document.bookmarks.getByName(node.name)).toBeUndefined();
});
