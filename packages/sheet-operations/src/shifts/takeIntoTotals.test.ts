/*
 * Checks that formulas over a list take in blank or copied cells inserted at its edges, and still
 * cover the list after a line is moved. The tests open the same small sheet, change it through
 * `edit` and compare the resulting formulas as text.
 */
import { ShiftAxis } from "@zorvy/ranges";
import { expect, test } from "vitest";
import { insertCopiedCells } from "../clipboard/insertCopiedCells.ts";
import { moveLines } from "../clipboard/moveLines.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { at, contentsOf, edit, openSheet } from "../testing/sheetFixtures.ts";
import { insertCells, insertColumns, insertRows } from "./shiftCells.ts";

const formula = (text: string) => `<c><f>${text}</f></c>`;
const number = "<c><v>1</v></c>";
/**
 * With a text, the cell defines shared formula 0 for C4:C5. With an empty one, it only refers to
 * it by index, and its references follow from its offset: C5 reads as AVERAGE(A3:A4).
 */
const shared = (text: string) => `<c><f t="shared" si="0"${text ? ' ref="C4:C5"' : ""}>${text}</f></c>`;

/** A list of three rows with sums of its rows, a total below and a tax on it, and a running mean beside it. */
const rows = `<row><c t="s"><v>0</v></c><c t="s"><v>0</v></c></row>
  <row>${number}${number}${formula("SUM(A2:B2)")}</row><row>${number}${number}${formula("SUM(A3:B3)")}</row>
  <row>${number}${number}${shared("AVERAGE(A2:A3)")}</row>
  <row>${formula("SUM(A2:A4)")}${formula("A4")}${shared("")}</row><row>${formula("SUM(A2:A4)*0.2")}${formula("SUM(B$2:B$4)")}</row>`;

// Two inserted rows push the total and the tax to rows 7 and 8. SUM(A2:A4) grows to A2:A6, while
// =A4 refers to a single cell and isn't widened. Above the header, the list just moves to A4:A6.
// Cells inserted in column A alone leave column B where it was, so B7 and B8 are empty, shown as
// dots.
test.each<[string, string[], (context: InstructionContext) => unknown]>([
  ["right above it", ["=SUM(A2:A6) =A4", "=SUM(A2:A6)*0.2 =SUM(B$2:B$6)"], (context) => insertRows(context, 0, 4, 5)],
  ["below the header", ["=SUM(A2:A6) =A6", "=SUM(A2:A6)*0.2 =SUM(B$2:B$6)"], (context) => insertRows(context, 0, 1, 2)],
  ["above the header", ["=SUM(A4:A6) =A6", "=SUM(A4:A6)*0.2 =SUM(B$4:B$6)"], (context) => insertRows(context, 0, 0, 1)],
  [
    "in one column",
    ["=SUM(A2:A6) .", "=SUM(A2:A6)*0.2 ."],
    (context) => insertCells(context, at("A5:A6"), ShiftAxis.Y),
  ],
  [
    "below the header of one column",
    ["=SUM(A2:A6) .", "=SUM(A2:A6)*0.2 ."],
    (context) => insertCells(context, at("A2:A3"), ShiftAxis.Y),
  ],
  [
    "as copies",
    ["=SUM(A2:A6) =A4", "=SUM(A2:A6)*0.2 =SUM(B$2:B$6)"],
    (context) => insertCopiedCells(context, at("2:3"), at("5:5"), ShiftAxis.Y),
  ],
])("a total takes in rows that are inserted %s", async (_, totals, operate) => {
  const model = edit(await openSheet(rows, { strings: ["Costs"] }), operate);
  expect(contentsOf(model, "A7:B8")).toEqual(totals);
});

test("a total takes in a row that is moved to the end of its list, and a column that is inserted before it", async () => {
  const model = await openSheet(rows, { strings: ["Costs"] });
  expect(
    contentsOf(
      edit(model, (context) => moveLines(context, at("2:2"), 4)),
      "A5:A6",
    ),
  ).toEqual(["=SUM(A2:A4)", "=SUM(A2:A4)*0.2"]);
  // This starts from the model before the move. The row sums shift from C to D and take in the new
  // column C, but the averages run down column A and keep their ranges.
  const wider = edit(model, (context) => insertColumns(context, 0, 2));
  expect(contentsOf(wider, "D2:D5")).toEqual(["=SUM(A2:C2)", "=SUM(A3:C3)", "=AVERAGE(A2:A3)", "=AVERAGE(A3:A4)"]);
});
