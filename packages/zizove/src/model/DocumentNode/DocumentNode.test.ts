import { autorun } from "@zorvy/signals";
import { expect, test } from "vitest";
import { readChunk } from "../../chunk/readChunk.ts";
import { writeChunk } from "../../chunk/writeChunk.ts";
import { ZizoveModel } from "../../common/ZizoveModel.ts";
import { TextNode } from "../inline/TextNode.ts";
import { ParagraphNode } from "../ParagraphNode/ParagraphNode.ts";
import { Relationship } from "../Relationships/Relationship.ts";
import { SectionHeaderNode } from "../sections/SectionHeaderNode.ts";
import { SectionNode } from "../sections/SectionNode.ts";
import { DocumentNode } from "./DocumentNode.ts";

const paragraph = (value: string) => new ParagraphNode().append(TextNode.new({ value }));

test("a document goes from one process to another with its headers", () => {
  const header = new SectionHeaderNode().append(paragraph("top"));
  const document = new DocumentNode().append(new SectionNode().append(paragraph("body")));
  document.rels.add(Relationship.new({ id: "rId-1", type: "header" }).set(header));
  expect([...document.localRoots]).toEqual([document, header]);
  const written = JSON.stringify(writeChunk(document));
  new ZizoveModel().run(() => {
    const copy = readChunk(JSON.parse(written)) as DocumentNode;
    expect(JSON.stringify(writeChunk(copy))).toBe(written);
    const [, copiedHeader] = copy.localRoots;
    expect((copiedHeader!.firstChild!.firstChild as TextNode).value).toBe("top");
    copy.rels.remove("rId-1");
    expect([...copy.localRoots]).toEqual([copy]);
  });
});

test("an observer of the document follows any change in it", () => {
  const text = TextNode.new({ value: "a" });
  const document = new DocumentNode().append(new SectionNode().append(new ParagraphNode().append(text)));
  let runs = 0;
  const stop = autorun(() => {
    runs++;
    document.observeChanges();
  });
  text.value = "b";
  text.value = "c";
  document.settings.trackRevisions = true;
  stop();
  text.value = "d";
  expect(runs).toBe(4);
});
