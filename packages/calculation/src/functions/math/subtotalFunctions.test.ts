/*
 * Checks which rows the subtotal functions skip, using a sheet with the values 1, 2, 4 and 8 below
 * a header row. Row 3 is hidden by a filter from the start, and row 5 is hidden by an edit later,
 * so the sums tell the two kinds of hidden rows apart.
 */
import { setRowsColumnsVisibility } from "@zorvy/sheet-operations";
import { openWorkbook } from "@zorvy/workbook/testing";
import { expect, it } from "vitest";
import { EditedWorkbook } from "../../testing/EditedWorkbook.ts";

it("subtotals ignore filtered-out rows, optionally all hidden rows, and other subtotals", async () => {
  const rows = [1, 2, 4, 8].map((value, at) => {
    const hidden = at === 1 ? ' hidden="1"' : "";
    return `<row r="${at + 2}"${hidden}><c r="A${at + 2}"><v>${value}</v></c></row>`;
  });
  // The filter ends at row 4, so row 5 isn't part of it.
  const filter =
    '<autoFilter ref="A1:A4"><filterColumn colId="0"><filters><filter val="1"/></filters></filterColumn></autoFilter>';
  const workbook = new EditedWorkbook(
    await openWorkbook({ sheets: { Sheet1: `<sheetData>${rows.join("")}</sheetData>${filter}` } }),
  );
  workbook.set({
    A6: "=SUBTOTAL(9,A2:A5)",
    C1: "=SUBTOTAL(9,A2:A6)",
    C2: "=SUBTOTAL(109,A2:A6)",
    C3: "=AGGREGATE(9,4,A2:A5)",
    C4: "=AGGREGATE(9,1,A2:A6)",
  });
  const sums = () => workbook.values("C1", "C2", "C3", "C4");
  expect(sums()).toEqual(["13", "13", "15", "13"]);
  // Row indexes start at 0, so this hides row 5 with the value 8. Only the formulas that skip all
  // hidden rows fall from 13 to 5.
  workbook.edit((context) => setRowsColumnsVisibility(context, 0, "rows", [4, 4], true));
  expect(sums()).toEqual(["13", "5", "15", "5"]);
});
