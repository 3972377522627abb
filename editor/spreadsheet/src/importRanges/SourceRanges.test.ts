/*
 * Runs one workbook through a chain of edits and checks which bundles each edit yields for a fixed
 * range and a defined name. Every step builds on the model and confirmations left by the previous
 * ones, so the order of the edits matters.
 */
import {
  addDefinedName,
  type InstructionContext,
  insertRows,
  removeDefinedName,
  setCellValueWithType,
} from "@zorvy/sheet-operations";
import { runOperation } from "@zorvy/sheet-operations/testing";
import { openWorkbook } from "@zorvy/workbook/testing";
import { expect, it } from "vitest";
import { SourceRanges } from "./SourceRanges.ts";

const rows = `<row><c><v>1</v></c><c><v>2</v></c></row><row><c><v>3</v></c></row>`;
/**
 * Counted from 1, unlike the cells in a bundle, whose offsets start at 0 within the range.
 */
const bounds = { startRow: 1, startCol: 1, endRow: 3, endCol: 3 };

it("sends the changes of an edit in each imported range", async () => {
  const ranges = new SourceRanges();
  ranges.register(["Data!A1:C3", "Prices"]);
  let model = await openWorkbook({ sheets: { Data: `<sheetData>${rows}</sheetData>` } });
  const change = (operate: (context: InstructionContext) => unknown, recursionIndex?: number) => {
    const before = model;
    model = runOperation(model, operate)!.model;
    const bundles = ranges.getRangeBundles("id", { before, model, recursionIndex });
    if (isTaken) ranges.confirm("id");
    return bundles;
  };
  // While false, bundles stay unconfirmed, as after a failed send.
  let isTaken = true;
  const put = (row: number, column: number, value: string | number) => (context: InstructionContext) =>
    setCellValueWithType(context, [0, row, column], value);

  const first = change(put(1, 1, "x"))!;
  const cells = [{ row: 1, col: 1, value: "x", cellType: "str" }];
  expect(first["Data!A1:C3"]).toEqual([{ bounds, cells, recursionIndex: 0 }]);
  expect(first.Prices).toMatchObject([{ cells: [], isRangeMissing: true }]);
  // I9 lies outside A1:C3, and the missing name has already been confirmed.
  expect(change(put(8, 8, 1))).toBeUndefined();
  // A1 is inside the range, but at index 99 nothing is passed on.
  expect(change(put(0, 0, 5), 99)).toBeUndefined();

  const restored = change((context) => addDefinedName(context, { name: "Prices", ref: "Data!$A$1:$B$1" }));
  expect(restored!.Prices![0]!.cells).toMatchObject([{ value: "5" }, { value: "2" }]);
  // The name moves from row 1 to row 2; its cells keep offset 0 and are sent again.
  const shifted = change((context) => insertRows(context, 0, 0));
  expect(shifted!.Prices).toMatchObject([{ bounds: { startRow: 2, endRow: 2 }, cells: [{ row: 0 }, { row: 0 }] }]);

  isTaken = false;
  const removed = change((context) => removeDefinedName(context, { name: "Prices" }));
  expect(removed!.Prices).toMatchObject([
    { bounds: { startRow: 2 }, cells: [{ value: null }, { value: null }] },
    { isRangeMissing: true },
  ]);
  isTaken = true;
  // The unconfirmed notice comes again, although I9 belongs to neither range.
  expect(change(put(8, 8, 2))).toMatchObject({ Prices: [{ isRangeMissing: true }] });
  expect(change(put(8, 8, 3))).toBeUndefined();

  // F1:G1 is empty, yet a bundle without cells is needed to tell importers that the range exists
  // again.
  const emptied = change((context) => addDefinedName(context, { name: "Prices", ref: "Data!$F$1:$G$1" }));
  expect(emptied).toEqual({
    Prices: [{ bounds: expect.objectContaining({ startCol: 6 }), cells: [], recursionIndex: 0 }],
  });
  expect(change(put(8, 8, 4))).toBeUndefined();
});
