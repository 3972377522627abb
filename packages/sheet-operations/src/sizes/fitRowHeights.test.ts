/*
 * Checks which row heights change after an edit, and which are left alone. A fake host replaces
 * text measurement and formula evaluation with simple rules, so that expected heights can be
 * worked out by hand. Each edit runs in one operation together with fitRowHeights, which comes
 * last, and the heights of the first six rows are then compared as a string. The measuring
 * function is a mock shared by all tests, so that its calls can be counted.
 */
import { MAX_ROWS, ShiftAxis } from "@zorvy/ranges";
import { CellStore, columnRecordAt, type SpreadsheetModel } from "@zorvy/workbook";
import { expect, test, vi } from "vitest";
import { mergeIndexOf } from "../areas/mergeIndexOf.ts";
import { clearContents } from "../clearing/clearCells.ts";
import { buildClipboardRange } from "../clipboard/buildClipboardRange.ts";
import { moveLines } from "../clipboard/moveLines.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import type { RowMeasure } from "../context/SheetContext.ts";
import { writeCells } from "../context/writeCells.ts";
import { fillRange } from "../filling/fillRange.ts";
import { setAlignment } from "../formats/setAlignment.ts";
import { setFill } from "../formats/setFill.ts";
import { setFont } from "../formats/setFont.ts";
import { unmergeCells } from "../merges/unmergeCells.ts";
import { deleteColumns, deleteRows, insertCells, insertRows } from "../shifts/shiftCells.ts";
import { cellFormatOf, styleAt } from "../styles/cellFormat.ts";
import { runOperation, testHost } from "../testing/runOperation.ts";
import { at, cellAt, openSheet } from "../testing/sheetFixtures.ts";
import { writeCellText } from "../typing/writeCellText.ts";
import { storedTextAt } from "../values/storedTextAt.ts";
import { fitRowHeights } from "./fitRowHeights.ts";
import { resetRowHeight, setColumnWidth, setRowHeight } from "./setSizes.ts";

/**
 * A simplified measurement: a word takes ten digits of a column's width, and a line is 15 points high, or 30 in a large
 * font.
 */
const neededHeight = vi.fn((model: SpreadsheetModel, sheet: number, row: number) => {
  const worksheet = model.worksheet[sheet]!;
  let height = 0;
  worksheet.sheetData.walk([row, -1, row, -1], (_, col) => {
    const words = storedTextAt(model, [sheet, row, col]).split(" ");
    const { alignment, font } = cellFormatOf(model.styleSheet, styleAt(worksheet, row, col));
    const wraps = alignment?.wrapText && !mergeIndexOf(worksheet).at(row, col);
    // Three words in a column of width 10 give 30 / 10 = 3 lines, so 45 points. At width 15 they
    // give 2 lines, so 30. A merged cell counts as one line even if its text wraps.
    const lines = wraps ? (words.length * 10) / (columnRecordAt(worksheet, col)?.width ?? 10) : 1;
    // An empty text splits into a single empty word, so the cell adds no height.
    if (words[0]) height = Math.max(height, Math.ceil(lines) * (font.sz! > 20 ? 30 : 15));
  });
  return height;
});
const host = {
  ...testHost,
  measureRows: (model: SpreadsheetModel, sheet: number): RowMeasure => ({
    usualHeight: 15,
    // A cell with style 0 can't make its row higher here. Wrapping or a large font gives it
    // another style.
    mayGrow: (row, col) => !!model.worksheet[sheet]!.sheetData.styleAt(row, col),
    neededHeight: (row) => neededHeight(model, sheet, row),
  }),
  // A formula with C1 has no known result, one with A1 gives two words, which need 30 points if
  // wrapped, and others give the number 2.
  evaluate: (_model: SpreadsheetModel, formula: string) =>
    formula.includes("C1") ? undefined : { values: [formula.includes("A1") ? "one two" : 2] },
};

const STYLES = `<fonts><font><sz val="11"/></font></fonts><cellXfs><xf/><xf><alignment wrapText="1"/></xf></cellXfs>`;
const text = (words: string, style = 0) => `<c s="${style}" t="str"><v>${words}</v></c>`;
const WRAPPED = text("one two three", 1);
/**
 * Each row covers a case: a fitted height of 45, a custom height, a hidden row, a row without a
 * height, and one whose 40 points exceed the 15 that its text needs. The last one shows whether an
 * edit leaves a height alone that it has no reason to change.
 */
const ROWS = `<row ht="45">${text("c")}${WRAPPED}</row><row ht="60" customHeight="1">${text("b")}${WRAPPED}</row>
  <row ht="45" hidden="1">${text("a")}${WRAPPED}</row><row>${text("one two")}</row><row ht="40">${text("d")}</row>`;

/**
 * This is for B4. Its three wrapped words would measure 45 points, but row 4 is expected to stay
 * without a height when they are written as a calculated result.
 */
const longResult = new CellStore();
longResult.setCell(3, 1, { s: 1, t: "str", v: { v_: "one two three" } });

const open = (rows = ROWS, after = "") =>
  openSheet(rows, { styles: STYLES, before: `<sheetFormatPr defaultRowHeight="15"/>`, after });

/** Returns the heights of the first rows after a change, with "!" for custom heights and "-" for hidden rows. */
function heightsAfter(model: SpreadsheetModel, operate: (context: InstructionContext) => unknown): string {
  const change = (context: InstructionContext) => {
    // The order matters: fitRowHeights works on what the operation has already changed in the same
    // context.
    operate(context);
    fitRowHeights(context);
  };
  // runOperation may return nothing, and then the heights are read from the model that was passed
  // in.
  const { sheetData } = (runOperation(model, change, host)?.model ?? model).worksheet[0]!;
  // The fixture has five rows. The sixth shows what is pushed down or filled below them.
  return [0, 1, 2, 3, 4, 5]
    .map((row) => sheetData.rowProperties(row))
    .map((row) => `${row?.ht ?? "."}${row?.customHeight ? "!" : ""}${row?.hidden ? "-" : ""}`)
    .join(" ");
}

// Row 2 keeps its custom 60 points unless its heights are reset, which gives it the 45 that its
// text needs. Moving B1:B3 down by three cells lowers rows 1 and 3 to 15, and raises rows 4 to 6
// to 45. Four words in B1 need 4 lines, so 60 points. With large letters, row 5 needs 30 points
// and keeps its 40.
test.each<[string, (context: InstructionContext) => unknown, string]>([
  ["no change", () => {}, "45 60! 45- . 40 ."],
  ["emptying tall cells", (context) => clearContents(context, [at("B1:B5")]), "15 60! 15- . 40 ."],
  ["a shorter text", (context) => writeCellText(context, cellAt("B1"), "one two"), "30 60! 45- . 40 ."],
  ["a longer text", (context) => writeCellText(context, cellAt("B1"), "one two three four"), "60 60! 45- . 40 ."],
  ["a text that needs the same height", (context) => writeCellText(context, cellAt("A5"), "e"), "45 60! 45- . 40 ."],
  ["another colour", (context) => setFill(context, [at("A1:B5")], { rgb: "FFFF0000" }), "45 60! 45- . 40 ."],
  ["large letters", (context) => setFont(context, [at("A4:A5")], { sz: 22 }), "45 60! 45- 30 40 ."],
  ["wrapping", (context) => setAlignment(context, [at("A4")], { wrapText: true }), "45 60! 45- 30 40 ."],
  ["disabling wrapping", (context) => setAlignment(context, [at("B:B")], { wrapText: false }), "15 60! 15- . 40 ."],
  ["a wider column", (context) => setColumnWidth(context, 0, [1, 1], 15), "30 60! 30- . 40 ."],
  ["deleting the column with the tallest cells", (context) => deleteColumns(context, 0, 1), "15 60! 15- . 40 ."],
  ["deleting a row", (context) => deleteRows(context, 0, 3), "45 60! 45- 40 . ."],
  ["inserting rows", (context) => insertRows(context, 0, 0), ". 45 60! 45- . 40"],
  ["moving cells down", (context) => insertCells(context, at("B1:B3"), ShiftAxis.Y), "15 60! 15- 45 45 45"],
  ["moving a row", (context) => moveLines(context, at("5:5"), 0), "40 45 60! 45- . ."],
  ["cutting", (context) => buildClipboardRange(context, at("B1"), at("C4"), { cut: true }), "15 60! 45- 45 40 ."],
  ["pasting over", (context) => buildClipboardRange(context, at("A1"), at("B1:B3")), "15 60! 15- . 40 ."],
  ["filling", (context) => fillRange(context, at("B3"), at("B3:B6")), "45 60! 45- 45 45 45"],
  ["a formula for a number", (context) => writeCellText(context, cellAt("B1"), "=1+1"), "15 60! 45- . 40 ."],
  ["a formula for a shorter text", (context) => writeCellText(context, cellAt("B1"), "=A1"), "30 60! 45- . 40 ."],
  ["a formula whose result isn't known", (context) => writeCellText(context, cellAt("B1"), "=C1"), "45 60! 45- . 40 ."],
  ["writing a calculated result", (context) => writeCells(context, 0, longResult, true), "45 60! 45- . 40 ."],
  ["setting a custom height", (context) => setRowHeight(context, 0, [0, 0], 20), "20! 60! 45- . 40 ."],
  ["resetting the heights", (context) => resetRowHeight(context, 0, [0, MAX_ROWS - 1]), "45 45 45- . . ."],
])("rows have the height that they need after %s", async (_, operate, heights) => {
  expect(heightsAfter(await open(), operate)).toBe(heights);
});

test("merged cells need the height of one line, and more after they are unmerged", async () => {
  // The row has no height at first. As soon as A1 isn't merged, its three words wrap into 3 lines,
  // so 45 points.
  const merged = await open(`<row>${WRAPPED}</row>`, `<mergeCells><mergeCell ref="A1:B1"/></mergeCells>`);
  expect(heightsAfter(merged, (context) => unmergeCells(context, [at("A1")]))).toBe("45 . . . . .");
});

test("only a limited number of rows is measured, and none that only move", async () => {
  const rows = await open(`<row ht="45">${WRAPPED}</row>`.repeat(1000));
  // Earlier tests have called the same mock, so its count has to start again from zero.
  neededHeight.mockClear();
  expect(heightsAfter(rows, (context) => insertRows(context, 0, 0, 0, "after"))).toBe("45 45 45 45 45 45");
  // The insertion moves all 1,000 rows, so measuring the moved ones would go far beyond this
  // limit.
  expect(neededHeight.mock.calls.length).toBeLessThan(10);
  expect(heightsAfter(rows, (context) => clearContents(context, [at("A:A")]))).toBe("15 15 15 15 15 15");
  // The count still includes the calls for the insertion. Clearing column A affects all 1,000
  // rows, so staying below that number means that not every row was measured.
  expect(neededHeight.mock.calls.length).toBeLessThan(1000);
});
