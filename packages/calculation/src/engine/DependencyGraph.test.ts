/*
 * Checks that a search gives the same readers whether ranges are already in the index or still
 * scanned one by one.
 */
import { runToEnd } from "@zorvy/utils";
import { expect, test } from "vitest";
import { DependencyGraph } from "./DependencyGraph.ts";
import { FormulaTable } from "./FormulaTable.ts";

test("the readers of a cell are found before all ranges are indexed, and after more have been added", () => {
  const graph = new DependencyGraph(new FormulaTable());
  const readersOf = (row: number) => {
    const readers: number[] = [];
    graph.spread([[0, [row, 5, row, 5]]], (formula) => {
      readers.push(formula);
      // Stops the search at direct readers; the table is empty, so these formulas have no cells to
      // continue from.
      return false;
    });
    return readers;
  };
  for (let row = 0; row < 9000; row++) graph.addRange(row, 0, [row, 1, row + 1, 9]);
  // Each search first indexes up to 2000 more ranges, so 7999 and 8000 are found by the scan, and
  // the fifth search indexes the last 1000.
  expect([8000, 100, 1999, 2000, 2001].map(readersOf)).toEqual([
    [7999, 8000],
    [99, 100],
    [1998, 1999],
    [1999, 2000],
    [2000, 2001],
  ]);
  graph.addRange(9000, 0, [-1, 5, -1, 5]);
  expect(readersOf(3999)).toEqual([3998, 3999, 9000]);
  runToEnd(graph.prepare());
  expect(readersOf(8999)).toEqual([8998, 8999, 9000]);
});
