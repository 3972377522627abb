/*
 * Builds small sheets from XML, hides, shows or resizes their rows and columns, and reads the
 * resulting properties back. Most tests pass their operations to `edit`, which applies them in
 * order and returns the new model. Tests that need an operation's own result create an
 * `InstructionContext` and call the operation on it directly. Row and column numbers in the XML
 * start at 1, but spans and indexes in the calls and expectations start at 0, so `r="3"` is row 2.
 */
import { MAX_COLUMNS, MAX_ROWS, type Span } from "@zorvy/ranges";
import { columnRecordAt } from "@zorvy/workbook";
import { expect, test } from "vitest";
import { InstructionContext } from "../context/InstructionContext.ts";
import { testHost } from "../testing/runOperation.ts";
import { edit, FILTER_XML, openSheet } from "../testing/sheetFixtures.ts";
import { hiddenSpans, setRowsColumnsVisibility } from "./setRowsColumnsVisibility.ts";
import { setColumnWidth, setRowHeight } from "./setSizes.ts";

test("showing hidden columns restores their widths, or the default", async () => {
  const hidden = edit(
    await openSheet(),
    (context) => setColumnWidth(context, 0, [3, 4], 20),
    (context) => setRowsColumnsVisibility(context, 0, "columns", [0, 4], true),
  );
  const widths = ({ worksheet }: typeof hidden) => [0, 2, 3, 4].map((col) => columnRecordAt(worksheet[0]!, col)?.width);
  // Hiding stores the width 0 for columns without their own width, here 0 and 2, while 3 and 4
  // keep their 20. That 0 later tells showing to use the default width.
  expect([widths(hidden), hiddenSpans(hidden.worksheet[0]!, "columns")]).toEqual([[0, 0, 20, 20], [[0, 4]]]);
  const shown = edit(hidden, (context) => setRowsColumnsVisibility(context, 0, "columns", [0, MAX_COLUMNS - 1], false));
  expect([widths(shown), hiddenSpans(shown.worksheet[0]!, "columns")]).toEqual([[9.140625, 9.140625, 20, 20], []]);
});

test("setting a size shows hidden columns and rows", async () => {
  const model = await openSheet(`<row r="3" hidden="1"/>`, {
    before: `<cols><col min="2" max="3" hidden="1"/></cols>`,
  });
  const resized = edit(
    model,
    (context) => setColumnWidth(context, 0, [2, 2], 20),
    (context) => setRowHeight(context, 0, [0, 5], 30),
  );
  const { worksheet } = resized;
  // The XML hides columns 1 and 2, but the new width covers just column 2, so column 1 stays
  // hidden.
  expect([hiddenSpans(worksheet[0]!, "columns"), hiddenSpans(worksheet[0]!, "rows")]).toEqual([[[1, 1]], []]);
});

// Rows 0, 1, 3 and 6 start out hidden. Showing row 2, which is visible itself, reaches the hidden
// neighbours 0 to 1 and 3. Showing 2 to 5 already finds row 3 inside, so the adjacent rows 1 and 6
// stay hidden. Hiding 4 and 5 returns 3 to 6, because the result includes hidden neighbours.
test.each<[Span, boolean, Span, Span[]]>([
  [[2, 2], false, [0, 3], [[6, 6]]],
  [
    [2, 5],
    false,
    [2, 5],
    [
      [0, 1],
      [6, 6],
    ],
  ],
  [
    [6, 9],
    false,
    [6, 9],
    [
      [0, 1],
      [3, 3],
    ],
  ],
  [
    [4, 5],
    true,
    [3, 6],
    [
      [0, 1],
      [3, 6],
    ],
  ],
])("rows %j (hidden: %s) result in the span %j, and %j stay hidden", async (rows, hide, reached, left) => {
  // Rows without `r` follow each other from the top. The last row is hidden by its height 0 alone,
  // so showing it has to remove `ht`.
  const model = await openSheet(`<row hidden="1"/><row hidden="1"/><row r="4" hidden="1"/><row r="7" ht="0"/>`);
  const context = new InstructionContext(model, testHost);
  expect(setRowsColumnsVisibility(context, 0, "rows", rows, hide)).toEqual({ ok: true, payload: reached });
  expect(hiddenSpans(context.worksheet(0), "rows")).toEqual(left);
});

test("showing hidden rows leaves filtered-out rows hidden", async () => {
  const model = await openSheet(`<row r="3" hidden="1"/><row r="9" hidden="1"/>`, { after: FILTER_XML });
  const shown = edit(model, (context) => setRowsColumnsVisibility(context, 0, "rows", [0, 20], false));
  // Row 8 appears again, while row 2 counts as filtered out and is left out of the spans to show.
  expect(hiddenSpans(shown.worksheet[0]!, "rows")).toEqual([[2, 2]]);
});

const levels = (text: string) =>
  [...text].map((level, at) => `<row r="${at + 1}" outlineLevel="${level}" ${level === "0" ? "" : 'hidden="1"'}/>`);
const fold = (rows: string[], ...totals: number[]) =>
  rows.map((row, at) => (totals.includes(at) ? row.replace("<row", '<row collapsed="1"') : row)).join("");

// In "0122100", rows 2 and 3 form the inner group with its total in row 4, and rows 1 to 4 the
// outer one with its total in row 5. Showing 2 and 3 must expand both, but showing row 1 leaves
// the inner total collapsed.
test.each<[string, string, Span, number[]]>([
  ["the group above its total", fold(levels("0110110"), 3, 6), [1, 2], [6]],
  ["a part of it", fold(levels("0110110"), 3, 6), [5, 5], [3]],
  ["an inner group with the one around it", fold(levels("0122100"), 4, 5), [2, 3], []],
  ["an outer group without the one in it", fold(levels("0122100"), 4, 5), [1, 1], [4]],
])("showing rows expands %s, which other programs would hide again", async (_, rows, shown, folded) => {
  const model = edit(await openSheet(rows), (context) => setRowHeight(context, 0, shown, 20));
  const left: number[] = [];
  model.worksheet[0]!.sheetData.walkRows(0, MAX_ROWS - 1, (row, { collapsed }) => void (collapsed && left.push(row)));
  expect(left).toEqual(folded);
});

test("showing columns expands their group, also with the summary column on the left", async () => {
  const before = `<sheetPr><outlinePr summaryRight="0"/></sheetPr><cols><col min="2" max="2" width="9" collapsed="1"/>
    <col min="3" max="4" width="9" outlineLevel="1" hidden="1"/><col min="5" max="5" width="9" collapsed="1"/></cols>`;
  const model = edit(await openSheet("", { before }), (context) =>
    setRowsColumnsVisibility(context, 0, "columns", [1, 4], false),
  );
  // With the summary on the left, column 1 belongs to the hidden columns 2 and 3. Column 4 keeps
  // its mark, although it is in the span and directly follows the group.
  expect([1, 4].map((col) => !!columnRecordAt(model.worksheet[0]!, col)?.collapsed)).toEqual([false, true]);
});

test("the last visible column can't be hidden", async () => {
  const context = new InstructionContext(
    await openSheet("", { before: `<cols><col min="3" max="16384" hidden="1"/></cols>` }),
    testHost,
  );
  // Columns 2 to 5 are hidden already, so this adds just column 1 to the count and leaves column 0
  // visible. Hiding that one too would reach `MAX_COLUMNS`.
  expect(setRowsColumnsVisibility(context, 0, "columns", [1, 5], true).ok).toBe(true);
  expect(setRowsColumnsVisibility(context, 0, "columns", [0, 0], true)).toEqual({
    ok: false,
    error: "hides-everything",
  });
});

test("setting a height skips filtered-out rows, and the height of all rows becomes the default of the sheet", async () => {
  const before = await openSheet(`<row r="3" hidden="1" ht="12"/>`, { after: FILTER_XML });
  const { sheetData, sheetFormatPr } = edit(
    before,
    (context) => setRowHeight(context, 0, [1, 3], 500),
    (context) => setRowHeight(context, 0, [0, MAX_ROWS - 1], 30),
  ).worksheet[0]!;
  // The first call limits 500 to 409.5 and gives rows 1 and 3 their own heights, which the second
  // replaces with 30. Rows without a height or hidden mark get no entry, as the sheet's default
  // covers them.
  expect(sheetData.toJSON().row.map(({ r, ht, customHeight }) => [r, ht, customHeight])).toEqual([
    [2, 30, true],
    [3, 12, undefined],
    [4, 30, true],
  ]);
  expect(sheetFormatPr).toMatchObject({ defaultRowHeight: 30, customHeight: true });
});
