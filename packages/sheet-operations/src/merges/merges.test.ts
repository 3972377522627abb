/*
 * Checks what merging does to a small worksheet: which value survives, how formulas follow it,
 * which ranges are stored, which requests are refused, and what becomes of styles and borders. The
 * tests of operations open a sheet from XML, then take the changed model from `edit` or the answer
 * from `resultOf`. The last two call range helpers directly with an index of merged ranges.
 */
import { fromA1Text, fromSqref, toA1Text } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { expect, test } from "vitest";
import { expandRangeOverMergedCells, normalizeMergedCellPath } from "../areas/expandRangeOverMergedCells.ts";
import { mergeIndexOf } from "../areas/mergeIndexOf.ts";
import { applyBorders } from "../borders/applyBorders.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { setFont } from "../formats/setFont.ts";
import { cellFormatAt } from "../styles/cellFormat.ts";
import { describeBorders } from "../testing/describeBorders.ts";
import { at, cellAt, contentsOf, edit, mapCells, openSheet, openTable, resultOf } from "../testing/sheetFixtures.ts";
import { type MergeOptions, mergeSelections } from "./mergeSelections.ts";
import { unmergeCells } from "./unmergeCells.ts";

const merge = (ranges: string, options?: MergeOptions) => (context: InstructionContext) =>
  mergeSelections(context, 0, fromSqref(ranges), options);
const refsOf = ({ worksheet }: SpreadsheetModel) => worksheet[0]!.mergeCells.mergeCell.map(({ ref }) => ref);

/**
 * Only E1 holds the text of the shared formula. E2 and E3 read it relative to their own row, as
 * $C2+Data!C2 and $C3+Data!C3.
 */
const ROWS = `<row r="1"><c r="C1"><v>1</v></c><c r="E1"><f t="shared" si="0" ref="E1:E3">$C1+Data!C1</f></c></row>
  <row r="2"><c r="A2"><v>2</v></c><c r="B2"><v>3</v></c><c r="E2"><f t="shared" si="0"/></c></row>
  <row r="3"><c r="E3"><f t="shared" si="0"/></c></row>`;

test("the first value moves to the first cell, references to it follow, and the result lists ranges that lose values", async () => {
  const before = await openSheet(ROWS);
  // A1:C1 has its only value in C1, so nothing is lost there. A2:B3 has 2 and 3, so it is listed
  // by its first cell.
  expect(resultOf(before, merge("A1:C1 A2:B3"))).toEqual({ ok: true, payload: [cellAt("A2")] });
  // Row by row, C1 holds the first value, so 1 moves to A1 while 2 and 3 are dropped. Only E1
  // refers to C1, so the formulas that were shared now differ.
  expect(contentsOf(edit(before, merge("A1:C2")), "A1:E3")).toEqual([
    "1 . . . =$A1+Data!A1",
    ". . . . =$C2+Data!C2",
    ". . . . =$C3+Data!C3",
  ]);
  expect(contentsOf(edit(before, merge("D2:E2")), "D2:E3")).toEqual(["=$C2+Data!C2 .", ". =$C3+Data!C3"]);
});

test.each([
  ["A1:B1", "A1+B1", "A1+B1"],
  ["B3:C4", "C4+B4", "B3+B4"],
  ["B3:C4", "SUM(C2:C4)", "SUM(B2:C4)"],
  ["B3:C4", "SUM(C4:C5)", "SUM(B3:C5)"],
  ["B3:C4", "SUM(C4:C6)", "SUM(C4:C6)"],
])(
  "merging %s changes %s to %s, which gives the same result unless that would add other values",
  async (range, old, now) => {
    // In the cases with B3:C4, the 1 moves from C4 to B3. SUM(C4:C5) can grow to B3:C5 because the
    // added cells are empty, but B3:C6 would also add the 5 in B6, so SUM(C4:C6) stays.
    const before = await openSheet(`<row><c><v>100</v></c><c r="E1"><f>${old}</f></c></row>
    <row r="4"><c r="C4"><v>1</v></c></row><row r="6"><c r="B6"><v>5</v></c></row>`);
    expect(contentsOf(edit(before, merge(range)), "E1")).toEqual([`=${now}`]);
  },
);

test("a formula that moves over cells that it reads no longer refers to them, because they are empty", async () => {
  const before = await openSheet(`<row><c><v>3</v></c><c r="D1"><f>SUM(A1:C1)-B1</f></c></row>`);
  // The formula moves from D1 to B1, where a reference to B1 would be circular. It becomes D1,
  // which is now empty, and A1:C1 shrinks to A1:A1.
  expect(contentsOf(edit(before, merge("B1:D1")), "A1:D1")).toEqual(["3 =SUM(A1:A1)-D1 . ."]);
});

// C3:D4 touches B2:C3, so both give way to B2:D4 at the end of the list. With `across`, whole
// columns are only merged in the three rows in use.
test.each<[string, MergeOptions, string[]]>([
  ["A1 H8", {}, ["B2:C3", "F6:G6"]],
  ["C3:D4", {}, ["F6:G6", "B2:D4"]],
  ["A2:C3", { across: true }, ["F6:G6", "A2:C2", "A3:C3"]],
  ["H:I", { across: true }, ["B2:C3", "F6:G6", "H1:I1", "H2:I2", "H3:I3"]],
  ["F:H", { alignCenter: true }, ["B2:C3", "F1:H1048576"]],
])("merging %s with %j results in the merged ranges %j", async (ranges, options, refs) => {
  const before = await openSheet(ROWS, {
    after: `<mergeCells><mergeCell ref="B2:C3"/><mergeCell ref="F6:G6"/></mergeCells>`,
  });
  const model = edit(before, merge(ranges, options));
  expect(refsOf(model)).toEqual(refs);
  expect(model.worksheet[0]!.sheetData.usedArea![2]).toBeLessThan(10);
});

test("overlapping selections, cells of a table and cells of an array can't be merged", async () => {
  const array = await openSheet(`<row><c><f t="array" ref="A1:A2">{1;2}</f></c></row>`);
  const answers = [
    resultOf(array, merge("C1:D2 D2:E3")),
    resultOf(await openTable(), merge("C3:D4")),
    resultOf(array, merge("A1:B2")),
  ];
  expect(answers).toMatchObject([
    { error: "selections-overlap" },
    { error: "merge-in-table" },
    { error: "part-of-array" },
  ]);
});

test("merged cells have the style of the kept value and only complete borders, and keep this style when they are unmerged", async () => {
  const thin = { style: "thin" };
  // C1 has the first value, so its bold font spreads to the others. The top border is missing at
  // C1 and is dropped entirely, as are the inner borders.
  const merged = edit(
    await openSheet(ROWS),
    (context) => setFont(context, [at("C1")], { b: true }),
    (context) =>
      applyBorders(context, [at("A1:C2")], { left: thin, bottom: thin, innerHorizontal: thin, innerVertical: thin }),
    (context) => applyBorders(context, [at("A1:B1")], { top: thin }),
    merge("A1:C2", { alignCenter: true }),
  );
  const formatsOf = (model: SpreadsheetModel) =>
    mapCells(
      "A1:C2",
      (cell) => `${cellFormatAt(model, cell).font.b}/${cellFormatAt(model, cell).alignment.horizontal}`,
    );
  expect(formatsOf(merged)[0]).toBe("true/center true/center true/center");
  expect(describeBorders(merged, "A1:C2")).toEqual(["l . .", "lb b b"]);

  // The rows become A5:B5 and A6:B6. B2:B5 touches A1:C2 and A5:B5, so only A6:B6 stays merged.
  const parted = edit(merged, merge("A5:B6", { across: true }), (context) => unmergeCells(context, [at("B2:B5")]));
  expect(refsOf(parted)).toEqual(["A6:B6"]);
  expect(cellFormatAt(parted, cellAt("A6")).alignment.horizontal).toBe("center");
  expect(formatsOf(parted)[1]).toBe("true/undefined true/undefined true/undefined");
  expect(describeBorders(parted, "A1:C2")).toEqual(["l . .", "lb b b"]);
});

test.each([
  ["C1:D4", [0, 1, 0, 0], {}, "B1:D4"],
  ["C1:D4", [0, 0, 0, 0], {}, "C1:D4"],
  ["C3:E3", [1, 1, 1, 1], {}, "B2:F5"],
  ["C3:E3", [0, 0, 1, 1], {}, "C3:F5"],
  ["C:C", [1, 1, 1, 1], {}, "B:C"],
  ["C1:D4", [1, 1, 1, 1], { hiddenColumns: new Set([1, 2]) }, "C1:D4"],
  ["C1:D4", [1, 1, 1, 1], { hiddenRows: new Set([1]) }, "B1:D4"],
] as const)("%s is extended at the edges %j, with %j, to %s", async (range, edges, hidden, result) => {
  // Edges are in the order top, left, bottom, right. C3:E3 grows in a chain: B2:C3 adds column B
  // and row 2, E3:F3 adds column F, and F2:F5 then adds row 5. Hidden indexes count from 0, so
  // columns 1 and 2 hide B2:C3 completely, while row 1 leaves its lower half visible.
  const merges = `<mergeCells><mergeCell ref="B2:C3"/><mergeCell ref="E3:F3"/><mergeCell ref="F2:F5"/></mergeCells>`;
  const index = mergeIndexOf((await openSheet(ROWS, { after: merges })).worksheet[0]!);
  expect(toA1Text(expandRangeOverMergedCells(fromA1Text(range)!, index, edges, hidden))).toBe(result);
});

test("the first cell of a merged range is expanded to the whole range", async () => {
  const merges = `<mergeCells><mergeCell ref="B2:C3"/></mergeCells>`;
  const index = mergeIndexOf((await openSheet(ROWS, { after: merges })).worksheet[0]!);
  const normalized = ["B2", "C3", "B2:B3", "A1"].map((cell) => normalizeMergedCellPath(fromA1Text(cell)!, index));
  expect(normalized.map(toA1Text)).toEqual(["B2:C3", "C3", "B2:B3", "A1"]);
});
