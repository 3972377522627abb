import type { RangePath } from "@zorvy/ranges";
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
const bounds = { startRow: 1, startCol: 1, endRow: 3, endCol: 3 };

it("sends those who import a range what an edit has changed in it", async () => {
  const ranges = new SourceRanges();
  ranges.register(["Data!A1:C3", "Prices"]);
  let model = await openWorkbook({ sheets: { Data: `<sheetData>${rows}</sheetData>` } });
  const change = (operate: (context: InstructionContext) => unknown, recursionIndex?: number) => {
    const before = model;
    model = runOperation(model, operate)!.model;
    return ranges.getRangeBundles("id", { before, model, recursionIndex });
  };
  const put = (row: number, column: number, value: string | number) => (context: InstructionContext) =>
    setCellValueWithType(context, [0, row, column], value);

  const first = change(put(1, 1, "x"))!;
  const cells = [{ row: 1, col: 1, value: "x", cellType: "str" }];
  expect(first["Data!A1:C3"]).toEqual([{ bounds, cells, recursionIndex: 0 }]);
  expect(first.Prices).toMatchObject([{ cells: [], isRangeMissing: true }]);
  expect(change(put(8, 8, 1))).toBeUndefined();
  expect(change(put(0, 0, 5), 99)).toBeUndefined();

  const restored = change((context) => addDefinedName(context, { name: "Prices", ref: "Data!$A$1:$B$1" }));
  expect(restored!.Prices![0]!.cells).toMatchObject([{ value: "5" }, { value: "2" }]);
  const shifted = change((context) => insertRows(context, 0, 0));
  expect(shifted!.Prices).toMatchObject([{ bounds: { startRow: 2, endRow: 2 }, cells: [{ row: 0 }, { row: 0 }] }]);

  const prices: RangePath = [0, 1, 0, 1, 1];
  ranges.markPhantomClear("Prices", prices);
  expect(change(put(8, 8, 2))!.Prices).toMatchObject([{ cells: [{ value: null }, { value: null }] }]);
  ranges.removePendingPhantomClears("id");
  expect(change(put(8, 8, 3))).toBeUndefined();
  const removed = change((context) => removeDefinedName(context, { name: "Prices" }));
  expect(removed!.Prices).toMatchObject([{ isRangeMissing: true }]);
});
