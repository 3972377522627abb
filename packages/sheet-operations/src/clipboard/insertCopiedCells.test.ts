/*
 * Runs insertCopiedCells on three rows with 1 to 3 in column A and 10 to 30 in column B, then
 * compares the cells or the error of a refusal. A dot stands for an empty cell.
 */
import { ShiftAxis } from "@zorvy/ranges";
import { expect, test } from "vitest";
import { at, contentsOf, edit, openSheet, resultOf } from "../testing/sheetFixtures.ts";
import { insertCopiedCells } from "./insertCopiedCells.ts";

const rows = [1, 2, 3].map(
  (row) => `<row r="${row}"><c r="A${row}"><v>${row}</v></c><c r="B${row}"><v>${row}0</v></c></row>`,
);

// Inserting at A1 first pushes A3 down to A4, so the copy must read its source from the shifted
// position.
test.each([
  ["A3", "A1", ShiftAxis.Y, ["3 10", "1 20", "2 30", "3 ."]],
  ["A1:A2", "B2", ShiftAxis.X, ["1 10 .", "2 1 20", "3 2 30", ". . ."]],
  ["3:3", "1:1", ShiftAxis.Y, ["3 30", "1 10", "2 20", "3 30"]],
])("a copy of %s is inserted at %s", async (from, to, axis, expected) => {
  const model = edit(await openSheet(rows.join("")), (context) => insertCopiedCells(context, at(from), at(to), axis));
  expect(contentsOf(model, axis === ShiftAxis.X ? "A1:C4" : "A1:B4")).toEqual(expected);
});

test("copied cells can't be inserted into themselves, or split merged cells", async () => {
  // Only column A would move down, which would pull A3 away from B3.
  const after = '<mergeCells><mergeCell ref="A3:B3"/></mergeCells>';
  const tearing = resultOf(await openSheet(rows.join(""), { after }), (context) =>
    insertCopiedCells(context, at("A1"), at("A2"), ShiftAxis.Y),
  );
  expect(tearing).toMatchObject({ error: "tears-merge" });
  // The new cells would open a gap between A1 and A2, inside the source.
  const answer = resultOf(await openSheet(rows.join("")), (context) =>
    insertCopiedCells(context, at("A1:A3"), at("A2"), ShiftAxis.Y),
  );
  expect(answer).toMatchObject({ error: "selections-overlap" });
});
