/*
 * Checks that renaming an added sheet leaves later steps of its bundle intact, even a move past
 * the known sheets.
 */
import { type EditInstruction, SheetOp } from "@zorvy/instructions";
import { expect, test } from "vitest";
import { withFreeSheetNames } from "./freeSheetNames.ts";

test("a sheet gets a free name though it goes behind sheets that others add only later", () => {
  // Two names plus the added sheet make three, so index 5 lies beyond the list.
  const move: EditInstruction = { t: SheetOp.MoveWorksheet, path: [1], newId: 5 };
  const write: EditInstruction = { t: SheetOp.UpdateCells, path: [0, 0, 0, 0, 0], rows: [] };
  const add: EditInstruction = { t: SheetOp.AddWorksheet, path: [1], name: "Plan" };
  const [added, ...rest] = withFreeSheetNames([add, move, write], ["Data", "Plan"]);
  // "Plan" ends in no digits, so it is named like a copy.
  expect(added).toEqual({ ...add, name: "Plan (2)" });
  expect(rest).toEqual([move, write]);
});
