/*
 * Edits a small document through a replica and compares its printed tree with the expected
 * indented lines.
 */
import { expect, it } from "vitest";
import { SmallDocument } from "../testing/SmallDocument.ts";
import { SmallReplica } from "../testing/SmallReplica.ts";
import { prettyPrint } from "./prettyPrint.ts";

it("prettyPrint prints a document line by line", () => {
  const children = [{ _tp: "TN", _id: "t", _txt: "Hello" } as const, { _tp: "IN", _id: "i" } as const];
  const { tree } = new SmallReplica(
    new SmallDocument({ _tp: "DN", _id: "d", _c: [{ _tp: "PN", _id: "p", _c: children }] }),
  );
  tree.insertText("1.a/0", "t", 5, "!");
  const text = prettyPrint(tree, tree.getNode("d")!);
  // The ids of the head and tail markers are cut off, so the expected text doesn't depend on them.
  expect(text.replace(/(Head|Tail)Node: .*/g, "$1")).toBe(`ModelNode: d
  Head
  ModelNode: p
    Head
    TextNode: t
      'Hello!'
    LeafNode: i
    Tail
  Tail
`);
});
