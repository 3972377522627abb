import { expect, test } from "vitest";
import { AnchorEndNode, AnchorNode } from "../common/AnchorNode.ts";
import { field } from "../common/fields.ts";
import { Identity } from "../common/Identity.ts";
import { ParagraphIdentity, TextIdentity } from "../common/identities.ts";
import { ModelLeafNode, ModelTreeNode } from "../common/ModelTreeNode.ts";
import { ZizoveModel } from "../common/ZizoveModel.ts";
import { ChunkBuilder } from "./ChunkBuilder.ts";
import { readChunk } from "./readChunk.ts";
import { writeChunk } from "./writeChunk.ts";

@(new Identity("TestRoot").identifyAndRegister)
class Root extends ModelTreeNode {}

@ParagraphIdentity.identifyAndRegister
class Paragraph extends ModelTreeNode {}

@TextIdentity.identifyAndRegister
class Text extends ModelLeafNode {
  @field accessor value = "";
}

@(new Identity("TestEnd").identifyAndRegister)
class End extends AnchorEndNode {}

@(new Identity("TestAnchor").identifyAndRegister)
class Anchor extends AnchorNode {
  protected getEndNode() {
    return new End();
  }
}

const text = (value: string) => Text.new({ value });
const shape = (tokens: unknown[]) =>
  tokens.map((token) => (typeof token === "object" ? (token as any)._typeName : token));

/** Sends a document through JSON into another model, as between processes. */
function transfer(root: ModelTreeNode) {
  const written = JSON.stringify(writeChunk(root));
  return new ZizoveModel().run(() => {
    const copy = readChunk(JSON.parse(written));
    return { copy, again: JSON.stringify(writeChunk(copy)), written };
  });
}

test("the text of a paragraph is written in a group of its own", () => {
  const root = new Root().append(new Paragraph().append(text("abc"))).append(new Paragraph());
  expect(shape(writeChunk(root))).toEqual([
    ...["TestRoot", 0, "ParagraphNode", 0, "TextNode", 0, "abc", 1, 1],
    ...["ParagraphNode", 1],
  ]);
  const { written, again } = transfer(root);
  expect(again).toBe(written);
});

test("a long document can be split into several streams", () => {
  const root = new Root().append(new Paragraph().append(text("0123456789abcdefghij12345"))).append(new Paragraph());
  const streams = new ChunkBuilder(10).serialize(root);
  expect(streams.map(shape)).toEqual([
    ["TestRoot", 0, "ParagraphNode", 0, "TextNode", 0, "0123456789"],
    ["abcdefghij"],
    ["12345", 1, 1, "ParagraphNode", 1],
  ]);
  const copy = new ZizoveModel().run(() => writeChunk(readChunk(streams.flat())));
  expect(JSON.stringify(copy)).toBe(JSON.stringify(writeChunk(root)));
});

test("a start marker finds its end marker two paragraphs later", () => {
  const anchor = new Anchor();
  const root = new Root()
    .append(new Paragraph().append(anchor).append(text("a")))
    .append(new Paragraph().append(text("b")))
    .append(new Paragraph().append(anchor.end));
  const { copy, written, again } = transfer(root);
  expect(again).toBe(written);
  const read = copy.firstChild!.firstChild as Anchor;
  expect(read.end).toBe(copy.lastChild!.firstChild);
  expect(read.end.start).toBe(read);
});
