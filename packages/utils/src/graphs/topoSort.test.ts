/*
 * Checks the resulting order with and without a separate node list, and the errors for edges that
 * can't be satisfied.
 */
import { expect, it } from "vitest";
import { topoSort } from "./topoSort.ts";

it("puts the first node of each edge before the second", () => {
  expect(topoSort(["a", "b", "c", "a"], [])).toEqual(["a", "b", "c"]);
  // The visit starts at the last node: "c" first adds its successor "a", then itself, then "b"
  // follows. Reversed, this gives b, c, a.
  expect(topoSort(["a", "b", "c"], [["c", "a"]])).toEqual(["b", "c", "a"]);
  expect(
    topoSort([
      ["a", "b"],
      ["b", "c"],
      ["c", undefined],
    ]),
  ).toEqual(["a", "b", "c"]);
  expect(
    topoSort(
      [0, 1, 2],
      [
        [1, 0],
        [2, 1],
      ],
    ),
  ).toEqual([2, 1, 0]);
  // The edge to "" is skipped; otherwise it would throw for a missing node.
  expect(
    topoSort(
      ["a", "b"],
      [
        ["b", ""],
        ["b", "a"],
      ],
    ),
  ).toEqual(["b", "a"]);
});

it("throws for cycles and unknown nodes", () => {
  expect(() =>
    topoSort([
      ["a", "b"],
      ["b", "a"],
    ]),
  ).toThrow("Cyclic dependency");
  expect(() => topoSort(["a"], [["a", "x"]])).toThrow(expect.objectContaining({ message: "Missing node", node: "x" }));
});
