// @vitest-environment happy-dom
import { type EditInstruction, SheetOp } from "@zorvy/instructions";
import { type RangePath, ShiftAxis } from "@zorvy/ranges";
import {
  deleteRows,
  type InstructionContext,
  insertRows,
  setAlignment,
  setCellValueWithType,
  setRowHeight,
  setRowsColumnsVisibility,
} from "@zorvy/sheet-operations";
import { service } from "@zorvy/signals";
import { openWorkbook } from "@zorvy/workbook/testing";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { commandManager } from "../editing/CommandManager.ts";
import { openInPage } from "../testing/openInPage.ts";
import { gridDataStore } from "./GridDataStore.ts";

/**
 * The second format, at index 1, wraps its text. `WRAPPED` selects it with `s="1"`.
 */
const STYLES = `<fonts><font><sz val="11"/><name val="Calibri"/></font></fonts>
  <cellXfs><xf/><xf><alignment wrapText="1"/></xf></cellXfs>`;
const WRAPPED = `<c r="A2" s="1" t="str"><v>one two three four</v></c>`;
/**
 * The sheet, top row, left column, bottom row and right column, all counted from 0.
 */
const A2: RangePath = [0, 1, 0, 1, 0];

beforeEach(async () => {
  // Neither row record has a height, so the text decides. Rows without a record get the default of
  // 15 points, which is 20 pixels. Row 4 holds the same text but is hidden, so its height is 0
  // until it's shown.
  const rows = `<row r="2">${WRAPPED}</row><row r="4" hidden="1">${WRAPPED.replace("A2", "A4")}</row>`;
  const sheet = `<sheetFormatPr defaultRowHeight="15"/><sheetData>${rows}</sheetData>`;
  await openInPage({ styles: STYLES, sheets: { A: sheet } });
});
afterEach(() => {
  service.destroy();
  // Gives back the real `performance.now`, which the last test replaces.
  vi.restoreAllMocks();
});

/** Returns the heights of the first rows, in pixels. */
const heights = () => [0, 1, 2, 3, 4].map((row) => gridDataStore.rs.at(row + 1) - gridDataStore.rs.at(row));

// Each case has a name, an edit and the heights after it. Row indexes count from 0, so A2 is in
// row 1. A height set by the user wins over the text: 30 points become 40 pixels, although the
// text needs 56.
it.each<[string, (context: InstructionContext) => unknown, number[]]>([
  ["a row is inserted above", (context) => insertRows(context, 0, 0), [20, 20, 56, 20, 0]],
  ["the row is deleted", (context) => deleteRows(context, 0, 1), [20, 20, 0, 20, 20]],
  ["its text wraps no more", (context) => setAlignment(context, [A2], { wrapText: false }), [20, 20, 20, 0, 20]],
  ["its text is shorter", (context) => setCellValueWithType(context, [0, 1, 0], "one"), [20, 20, 20, 0, 20]],
  [
    "its text is longer",
    (context) => setCellValueWithType(context, [0, 1, 0], "one\n".repeat(5)),
    [20, 110, 20, 0, 20],
  ],
  ["the user gives it a height", (context) => setRowHeight(context, 0, [1, 1], 30), [20, 40, 20, 0, 20]],
  [
    "another row is shown",
    (context) => setRowsColumnsVisibility(context, 0, "rows", [3, 3], false),
    [20, 56, 20, 56, 20],
  ],
])("fits a row to its text when %s, and when that is undone", async (_, edit, after) => {
  const before = [20, 56, 20, 0, 20];
  expect(heights()).toEqual(before);
  commandManager.change({}, edit);
  // Polls, because a changed style sheet or a newly shown row starts a measurement of the whole
  // sheet, which may pause between slices.
  await vi.waitFor(() => expect(heights()).toEqual(after));
  commandManager.undo();
  await vi.waitFor(() => expect(heights()).toEqual(before));
});

it("measures the rows that a command changes, without changing the file", () => {
  // The columns of -1 stand for entire rows, so this inserts one row at the top.
  const insertion: EditInstruction = { t: SheetOp.InsertCells, path: [0, 0, -1, 0, -1], md: ShiftAxis.Y };
  const cells = [{ r: 1, c: [{ r: "A1", s: 1, t: "str", v: { v_: "one two three four" } }] }];
  commandManager.applyInstructions([insertion, { t: SheetOp.UpdateCells, path: [0, 0, 0, 0, 0], rows: cells }]);
  // Read without waiting, because few changed rows are measured together with the edit. The new
  // row 0 gets 56, the known 56 moves from row 1 to row 2, and the hidden row moves from 3 to 4.
  expect(heights()).toEqual([56, 20, 56, 20, 0]);
  expect(commandManager.model.worksheet[0]!.sheetData.rowProperties(0)).toBeUndefined();
});

it("has also measured the frozen rows when a sheet is first shown", async () => {
  // Rows 0 and 1 are frozen, and the scrolling pane starts at row 3. The wrapped rows are thus in
  // two separate ranges, and both must be measured first.
  const view = `<sheetView workbookViewId="0"><pane ySplit="2" topLeftCell="A4" state="frozen"/></sheetView>`;
  const rows = `<row r="2">${WRAPPED}</row><row r="4">${WRAPPED.replace("A2", "A4")}</row>`;
  const sheet = `<sheetViews>${view}</sheetViews><sheetFormatPr defaultRowHeight="15"/><sheetData>${rows}</sheetData>`;
  // Makes time pass quickly, so that all deferrable work is deferred.
  let now = 0;
  vi.spyOn(performance, "now").mockImplementation(() => (now += 1000));
  commandManager.load(await openWorkbook({ styles: STYLES, sheets: { A: sheet } }));
  // Polling here would hide a row that is only measured later.
  expect(heights()).toEqual([20, 56, 20, 56, 20]);
});
