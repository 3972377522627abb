/*
 * Checks that `visitAttributes` goes breadth-first through nested objects, arrays and children.
 */
import { expect, it } from "vitest";
import { visitAttributes } from "./visitAttributes.ts";

it("visits the nearest values first", () => {
  const element = {
    children: [{ id: "child", pPr: { val: 1 }, children: [{ id: "grandchild" }] }],
    pPr: { val: 2 },
    list: ["a"],
    id: "own",
  };
  const seen: unknown[] = [];
  visitAttributes(element, (key, owner) => seen.push(owner[key]));
  // "own" comes before 2 although `pPr` is declared first, because objects are queued.
  expect(seen).toEqual(["own", 2, "a", "child", 1, "grandchild"]);
});
