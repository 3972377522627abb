/*
 * Checks that an undo or redo which can't be done is reported once, and that the next call takes
 * the step beyond it. Both cases need two rows inserted while another user's value fills the last
 * row.
 */
import { applyBundle, type EditInstruction, SheetOp } from "@zorvy/instructions";
import { type CellTexts, cellTextsOf, pathOf, storeOf, workbookOf } from "@zorvy/instructions/testing";
import { MAX_ROWS, ShiftAxis } from "@zorvy/ranges";
import { logger } from "@zorvy/signals";
import { unwrap } from "@zorvy/utils";
import { afterEach, expect, test, vi } from "vitest";
import { SharedWorkbook } from "../testing/SharedWorkbook.ts";

const write = (cell: string, cells: CellTexts): EditInstruction => ({
  t: SheetOp.UpdateCells,
  path: pathOf(cell),
  rows: storeOf(cells),
});
const shift = (t: typeof SheetOp.InsertCells | typeof SheetOp.DeleteCells, rows: string): EditInstruction => ({
  t,
  path: pathOf(rows),
  md: ShiftAxis.Y,
});
const last = `A${MAX_ROWS}`;

afterEach(() => void vi.restoreAllMocks());

test.each<[way: "undo" | "redo", EditInstruction, left: string]>([
  ["undo", shift(SheetOp.DeleteCells, "2:3"), "1 4 6 9"],
  ["redo", shift(SheetOp.InsertCells, "2:3"), "10 2 60 6 9"],
])("a step whose %s fails leaves the user all others", (way, step, left) => {
  vi.spyOn(logger, "error").mockImplementation(() => {});
  const shared = new SharedWorkbook(workbookOf({ Data: { cells: { A1: 1, A2: 2, A4: 4, A6: 6 } } }));
  const commit = (user: number, bundle: readonly EditInstruction[]) =>
    shared.commit(user, unwrap(applyBundle(shared.model, { bundle })));
  // Where an old value lies once the step has shifted it by two rows: the 6 from A6 after the
  // deletion, the 4 from A4 after the insertion.
  const third = way === "undo" ? "A4" : "A6";
  for (const bundle of [[write("A1", { A1: 10 })], [step], [write(third, { [third]: 60 })]]) commit(0, bundle);
  if (way === "undo") shared.replay(0, "undo");
  else {
    // Undoes until nothing is left, so that the single redo after it leaves the insertion next in
    // line.
    while (shared.replay(0, "undo"));
    shared.replay(0, "redo");
  }
  commit(1, [write(last, { [last]: 9 })]);
  expect(() => shared.replay(0, way)).toThrow("there is no room");
  // The redo passes over the insertion, so its 60 lands in A4 instead of A6.
  shared.replay(0, way);
  expect(Object.values(cellTextsOf(shared.model)).join(" ")).toBe(left);
});
