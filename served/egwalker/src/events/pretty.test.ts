/*
 * Checks the printed form of an event, then the comparison of frontiers and the numbering of ids.
 */
import { expect, it } from "vitest";
import { CounterIdFactory } from "./CounterIdFactory.ts";
import { OpKind } from "./EditEvent.ts";
import { frontierEquals } from "./frontierEquals.ts";
import { printEvent } from "./pretty.ts";

it("printEvent shows an event with its ops", () => {
  const node = { _typeName: "TextNode", _id: "7", text: "a" };
  const event = {
    id: "2.a",
    frontier: ["1.a", "1.b"],
    undoable: true,
    actionName: "type",
    undoOf: "1.a",
    ops: [
      [OpKind.Insert, node, undefined],
      [OpKind.Update, "7", { size: [1, 2], unsupported: { x: 1 } }],
    ],
  };
  // Removes the colour codes, an escape character followed by a bracket, digits and "m", so that
  // the expected output is plain text.
  const colours = new RegExp(`${"\u001B"}\\[\\d+m`, "g");
  // The output leaves out the node's `text` and the `unsupported` member, and the undefined
  // argument leaves an empty place after the comma.
  expect(printEvent(event).replace(colours, "")).toBe(`
Event id: 2.a, undoOf: 1.a, actionName: type, frontier: [1.a, 1.b], undoable: true
├── 0, TextNode (7), 
└── 3, 7, { size:[ 1, 2 ] }
`);
});

it("frontiers are compared regardless of order, and each id factory has its own counter", () => {
  // The repeated "a" doesn't count, because both sides become sets first.
  expect([frontierEquals(["a", "b"], ["b", "a", "a"]), frontierEquals(["a"], ["a", "b"])]).toEqual([true, false]);
  const ids = new CounterIdFactory();
  // The second factory starts at 1 even after the first has returned two ids, and its prefix comes
  // from calling the function.
  const [plain, own] = [ids.factory(), ids.factory(() => "x")];
  expect([plain(), plain(), own()]).toEqual([".1", ".2", "x.1"]);
});
