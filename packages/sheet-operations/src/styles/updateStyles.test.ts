/*
 * Changes and copies styles on a small sheet and compares style indexes, not the formats behind
 * them. Most tests start from the same mix of styled cells, rows and columns with filtered-out
 * rows, where a cell's style can come from its own entry, its row or its column. Besides the
 * visible result, they check that sizes and values survive and that few cells are created.
 */
import { containsCell, MAX_COLUMNS, MAX_ROWS, rangeOf, WHOLE_SHEET } from "@zorvy/ranges";
import { columnRecordAt, inheritedStyleAt } from "@zorvy/workbook";
import { expect, test } from "vitest";
import { at, edit, FILTER_XML, openSheet, stylesOf } from "../testing/sheetFixtures.ts";
import { styleAt } from "./cellFormat.ts";
import { copyStyles } from "./copyStyles.ts";
import { updateStyles } from "./updateStyles.ts";

/**
 * The sheet uses styles up to 7 and a test adds 10, so 20 formats keep each index valid. They can
 * be identical because only the indexes are compared.
 */
const styles = `<cellXfs>${"<xf/>".repeat(20)}</cellXfs>`;

/**
 * Opens a sheet of cells, rows and columns with and without styles. Some rows are filtered out, and row 8 is hidden by
 * the user.
 */
const openMixed = (after = FILTER_XML) =>
  openSheet(
    `<row r="1"><c r="A1" s="5"><v>1</v></c><c r="B1"><v>2</v></c></row><row r="2" s="2" customFormat="1" ht="30"><c r="C2" s="6"/></row>
    <row r="3" hidden="1"><c r="B3" s="7"/><c r="D3"><v>3</v></c></row><row r="4" hidden="1" s="3" customFormat="1"/><row r="8" hidden="1"/>`,
    { before: `<cols><col min="2" max="3" width="20" customWidth="1" style="1"/></cols>`, after, styles },
  );

test.each(["B2:D9", "C:E", "1:5", "1:1048576", "C2:D1048576", "C1:XFD5", "C2:XFD1048570"])(
  "changing the styles of %s only affects these cells outside the filter, and creates few cells",
  async (text) => {
    const before = await openMixed();
    const path = text === "1:1048576" ? ([0, ...WHOLE_SHEET] as const) : at(text);
    const sheet = edit(before, (context) => updateStyles(context, [path], (style) => style + 10)).worksheet[0]!;
    // Indexes are zero-based: 2 and 3 are the filtered-out rows, and 7 is the row hidden by the
    // user, which must change like a visible one.
    for (const row of [0, 1, 2, 3, 4, 7, 8, 9, 5000, MAX_ROWS - 1]) {
      const columns = [0, 1, 2, 3, 4, 5, MAX_COLUMNS - 1];
      const isReached = (col: number) => containsCell(rangeOf(path), row, col) && row !== 2 && row !== 3;
      // Adding 10 to the former style shows that each cell keeps its own base: a cell with style 6
      // must get 16, not the new style of its column.
      const wanted = columns.map((col) => styleAt(before.worksheet[0]!, row, col) + (isReached(col) ? 10 : 0));
      expect(
        columns.map((col) => styleAt(sheet, row, col)),
        `row ${row}`,
      ).toEqual(wanted);
    }
    // C2:D1048576 alone spans over two million cells, so nearly all of them must get their style
    // from a row or column.
    expect(sheet.sheetData.toJSON().row.flatMap(({ c }) => c).length).toBeLessThan(30);
    expect([sheet.sheetData.numberAt(0, 1), sheet.sheetData.rowProperties(1)?.ht]).toEqual([2, 30]);
    // D3 is in a filtered-out row and had the default style. A new style of column D must not show
    // through.
    expect(sheet.sheetData.styleAt(2, 3) ?? inheritedStyleAt(sheet, 2, 3)).toBe(0);
    expect(columnRecordAt(sheet, 2)?.width).toBe(20);
    expect(sheet.cols.col.every(({ width }) => width)).toBe(true);
  },
);

test("a style change that is reverted leaves no cells, rows or columns behind", async () => {
  const paths = [at("B2:C3"), at("E:F"), at("7:8")];
  const { cols, sheetData } = edit(
    await openSheet("", { styles }),
    (context) => updateStyles(context, paths, () => 1),
    (context) => updateStyles(context, [[0, ...WHOLE_SHEET]], () => 0),
  ).worksheet[0]!;
  // The first change covers cells, columns and rows, so each of the three places where a style can
  // be stored has to be cleared again.
  expect([cols.col, sheetData.toJSON().row]).toEqual([[], []]);
});

test("changing the first cell of a merged range changes the whole range", async () => {
  const before = await openSheet("", { styles, after: `<mergeCells><mergeCell ref="B1:C2"/></mergeCells>` });
  const model = edit(before, (context) => updateStyles(context, [at("B:B")], () => 1));
  // Column C is outside the changed range, but C1 and C2 belong to the merged range that starts in
  // B1. C3 stays as it was.
  expect(stylesOf(model, "A1:D3")).toEqual([". 1 1 .", ". 1 1 .", ". 1 . ."]);
});

test.each([
  ["A1:B2", "D1:F5", "D1:F5", ["5 . 5", "2 2 2", ". . .", "3 3 3", "5 . 5"]],
  ["1:2", "10:12", "A10:D12", ["5 . 1 .", "2 2 6 2", "5 . 1 ."]],
  ["B:C", "E:G", "E1:H5", [". 1 . .", "2 6 2 2", ". . . .", "3 3 3 3", "1 1 1 ."]],
])("the styles of %s are repeated over %s, except for filtered-out rows", async (source, target, shown, wanted) => {
  const model = edit(await openMixed(), (context) => copyStyles(context, at(source), at(target)));
  // Filtered-out rows keep their styles but still count in the repetition: row 5 is four rows
  // below the start, and 4 % 2 = 0 selects the first source row again.
  expect(stylesOf(model, shown)).toEqual(wanted);
});

test("the styles of whole rows and columns are copied with their sizes", async () => {
  const sheet = edit(
    await openMixed(""),
    (context) => copyStyles(context, at("2:2"), at("10:11")),
    (context) => copyStyles(context, at("C:C"), at("G:H")),
  ).worksheet[0]!;
  // Row index 10 and column index 7 are the second lines of their targets, so the sizes must be
  // repeated too.
  expect([sheet.sheetData.rowProperties(10)?.ht, columnRecordAt(sheet, 7)?.width]).toEqual([30, 20]);
});

test("formatting more cells than fit into memory is refused", async () => {
  const model = await openMixed();
  // This is about 70 million cells, yet under half of the grid in both directions.
  expect(() => edit(model, (context) => updateStyles(context, [at("A1:KKK9000")], () => 10))).toThrow("Too many cells");
});
