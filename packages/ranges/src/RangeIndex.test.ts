/*
 * Runs one small index, filled through both the constructor and `add`, through cell lookups, a
 * range search and overlap checks.
 */
import { expect, test } from "vitest";
import { fromA1Text } from "./a1Text.ts";
import { RangeIndex } from "./RangeIndex.ts";

test("finds items by cell and by range, each once and in insertion order, including whole rows and columns", () => {
  const range = (text: string) => fromA1Text(text)!;
  const index = new RangeIndex([
    [range("D:F"), "columns"],
    [range("A1:B2"), "twice"],
    [range("A5"), "twice"],
  ]);
  index.add(range("2:2"), "row");
  // B2 lies in both A1:B2 and row 2, so the later insertion wins.
  expect([index.at(1_048_575, 5), index.at(1, 1), index.at(2, 2)]).toEqual(["columns", "row", undefined]);
  expect(index.search(range("A:D"))).toEqual(["columns", "twice", "row"]);
  // Only row 5 brings in A5.
  expect([index.intersects(range("A3:C4")), index.intersects(range("A3:C5"))]).toEqual([false, true]);
});
