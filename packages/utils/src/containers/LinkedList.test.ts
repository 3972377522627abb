/*
 * Fills lists with one letter per value and compares the joined contents after each group of
 * edits. Plain lists cover indexes and items that move between lists. `MappedList` covers distinct
 * values and deletion inside a loop.
 */
import { expect, it } from "vitest";
import { LinkedList, ListItem } from "./LinkedList.ts";
import { MappedList } from "./MappedList.ts";

const listOf = <L extends LinkedList<string>>(list: L, text: string): L => {
  for (const letter of text) list.push(letter);
  return list;
};

it("returns the item at a positive or negative index", () => {
  const list = listOf(new LinkedList<string>(), "abcde");
  expect([0, 3, 4, 5, -1, -5, -6].map((index) => list.at(index))).toEqual([
    "a",
    "d",
    "e",
    undefined,
    "e",
    "a",
    undefined,
  ]);
  list.insertAt(-1, "1");
  list.insertAt(9, "2");
  // With 7 values, -9 becomes -2, which has no node, so "3" goes to the front.
  list.insertAt(-9, "3");
  expect([...list].join("")).toBe("3abcd1e2");
  expect([...list.deleteAt(0).deleteAt(-1).deleteAt(9).reversed].join("")).toBe("e1dcba");
  expect([list.shift(), list.pop(), list.size]).toEqual(["a", "e", 4]);
});

it("moves an item that is added again, also to another list", () => {
  const list = listOf(new LinkedList<string>(), "abc");
  const other = listOf(new LinkedList<string>(), "x");
  const item = list.firstNode()!;
  list.pushNode(item);
  expect([[...list].join(""), list.size]).toEqual(["bca", 3]);
  // `place` first takes the item out of the list it belongs to, so `list` shrinks too.
  other.insertBefore(other.left!, item);
  expect([[...list].join(""), list.size, [...other].join("")]).toEqual(["bc", 2, "ax"]);
  expect(() => list.deleteNode(item)).toThrow("belongs to another list");
  // With both neighbours given, the item goes right after the first one, between "b" and "c".
  item.links(list.left, list.right);
  expect([[...list].join(""), list.size, [...other].join("")]).toEqual(["bac", 3, "x"]);
  item.unlink();
  expect([[...list].join(""), list.size]).toEqual(["bc", 2]);
});

it("allows removing the current value during iteration", () => {
  const list = listOf(new MappedList<string>(), "abcd");
  // `deleteNode` clears the links of the removed item, so the loop must not depend on them
  // afterwards.
  for (const value of list) list.delete(value);
  expect([list.size, list.left, list.right]).toEqual([0, undefined, undefined]);
});

it("holds each value only once", () => {
  const list = listOf(new MappedList<string>(), "abcde");
  const item = list.getNode("b");
  expect(list.pushNode("b")).toBe(item);
  expect(list.unshiftNode(new ListItem("b"))).toBe(item);
  expect([...list].join("")).toBe("abcde");
  expect([...list.cloneFrom("c")].join("")).toBe("cde");
  expect([...list.cloneFrom("z")]).toEqual([]);
  // `pop` goes through the overridden `deleteNode`, which also drops "e" from the map that `has`
  // reads.
  list.pop();
  expect([list.has("e"), list.has("d"), list.clear().has("d")]).toEqual([false, true, false]);
});
