/*
 * Checks whether accepted deletions show again once the proposal behind them is undone. Each case
 * builds a small tree, proposes a deletion as Boris and accepts it, then uses the returned
 * controls to undo the proposal with or without the acceptance in effect. The rendered text tells
 * whether the content is back.
 */
import { expect, it } from "vitest";
import type { Control } from "../controls/Control.ts";
import { DocumentTree } from "./DocumentTree.ts";

type Operation = (tree: DocumentTree, opId: string) => Control[];
type Marks = { readonly ins?: object; readonly del?: object | null };

/** A paragraph with a text and a picture, all of which say the same, and another paragraph. */
function open(marks: Marks = {}): DocumentTree {
  const tree = new DocumentTree({
    marksIn: (properties) => {
      const { ins, del } = (properties ?? {}) as Marks;
      // A deletion set to null counts as no mark, like a missing one.
      return { proposal: ins, strike: del ?? undefined };
    },
    proposals: [{ path: ["del"] }],
    ofEnds: ["del"],
  });
  const text = { id: "text", meta: { isText: true, text: "abc" }, own: marks };
  const first = {
    id: "qix:a",
    meta: {},
    tail: marks,
    children: [text, { id: "*", meta: { isLeaf: true }, own: marks }],
  };
  tree.addRoot({ id: "qix:root", meta: {}, children: [first, { id: "qix:b", meta: {} }] });
  return tree;
}

function show(tree: DocumentTree): string {
  const paragraphs = [...tree.getNode("qix:root")!.children()];
  const content = paragraphs.map((node) =>
    Array.from(node.children(), ({ id, isText }) => (isText ? tree.textOf(id) : id)),
  );
  return content.map((parts) => parts.join("")).join("/");
}

it.each<[string, string, Operation]>([
  ["text", "text", (tree, opId) => tree.delete(opId, "text", "accept")],
  ["picture", "*", (tree, opId) => tree.delete(opId, "*", "accept")],
  ["paragraph end", "qix:t/a", (tree, opId) => tree.union(opId, "qix:a", undefined, "accept")],
])(
  "a deleted %s is back once somebody undoes the last proposal to do that who doesn't know of it, also where older ones are forgotten",
  (_, id, accept) => {
    for (const [last, isKnown] of [
      [{ author: "Anna" }, false],
      [null, false],
      [null, true],
    ] as const) {
      // Both trees start from the same marks: `old` gets them by updates, `loaded` has them in its
      // nodes from the beginning.
      const [old, loaded] = [open(), open({ del: last })];
      old.update("1.anna/0", id, ["del"], { author: "Anna" });
      if (!last) old.update("2.anna/0", id, ["del"], null);
      for (const tree of [old, loaded]) {
        tree.keepShown("3.boris/0");
        const proposal = new Set<Control>();
        for (const control of tree.update("3.boris/0", id, ["del"], { author: "Boris" }))
          control.collectToSet(proposal);
        const accepting = accept(tree, "4.anna/0");
        const accepted = show(tree);
        // Without this, an acceptance that removes nothing would pass the last check where the
        // content is expected back.
        expect(accepted).not.toBe("abc*/");
        // Retreating the acceptance first makes the undo concurrent with it, so the content
        // returns. With `isKnown` the acceptance stays in effect during the undo, and the deletion
        // holds.
        for (const control of isKnown ? [] : accepting) control.retreat();
        for (const control of [...proposal]) control.undo();
        for (const control of accepting) control.advance();
        expect(show(tree)).toBe(isKnown ? accepted : "abc*/");
      }
    }
  },
);

it("letters are a part of the proposal that somebody makes of their text", () => {
  const tree = open();
  tree.update("1.anna/0", "text", ["ins"], { author: "Anna" });
  expect(tree.strayLettersOf("text")).toEqual([]);
});
