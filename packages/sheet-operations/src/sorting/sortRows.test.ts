/*
 * Tests sorting from the choice of the area to the sheet that results. Most cases build a sheet
 * with `put` and other operations, run `edit`, and compare cell contents, with formulas shown as
 * text. Some pass an area straight to `sortRows`; others take it from `findSortArea` and hand its
 * result on, so that filters and tables are part of the sort. Rows and columns in paths are
 * zero-based, while A1 texts and formulas count from 1.
 */
import { KeptCommand } from "@zorvy/instructions";
import { rangeOf, toA1Text } from "@zorvy/ranges";
import { unwrap } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { saveAndReopen } from "@zorvy/workbook/testing";
import { expect, test } from "vitest";
import { pasteCells } from "../clipboard/pasteCells.ts";
import { setNote } from "../comments/setNote.ts";
import { addConditionalFormatting } from "../conditionalFormats/conditionalFormats.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { applyFilterColumn, createAutoFilter } from "../filters/autoFilter.ts";
import { readFilterColumn } from "../filters/readFilterColumn.ts";
import { setFill } from "../formats/setFill.ts";
import { setFont } from "../formats/setFont.ts";
import { setNumberFormat } from "../formats/setNumberFormat.ts";
import { setHyperlink } from "../links/hyperlinks.ts";
import { mergeSelections } from "../merges/mergeSelections.ts";
import { insertRows } from "../shifts/shiftCells.ts";
import { cellFormatAt } from "../styles/cellFormat.ts";
import { runOperation, testHost } from "../testing/runOperation.ts";
import { at, cellAt, contentsOf, edit, mapCells, openSheet, resultOf } from "../testing/sheetFixtures.ts";
import { writeCellText } from "../typing/writeCellText.ts";
import { createDataValidation } from "../validations/dataValidations.ts";
import { type CellValue, setArrayFormula, setCellValues } from "../values/setCellValues.ts";
import { findSortArea } from "./findSortArea.ts";
import type { SortOrder } from "./orderRows.ts";
import { mergesSplitBySorting, sortRows } from "./sortRows.ts";

/**
 * Writes values downwards from a cell. An undefined value leaves its cell unwritten but still
 * takes up a row, so `put("A1", 2, undefined, 1)` fills A1 and A3.
 */
const put =
  (cell: string, ...column: (CellValue | undefined)[]) =>
  (context: InstructionContext) => {
    const [sheet, top, col] = cellAt(cell);
    return setCellValues(
      context,
      column.flatMap((value, row) => (value === undefined ? [] : [{ path: [sheet, top + row, col], value }])),
    );
  };
/**
 * Sorts exactly the given area, without `findSortArea`, so a header in it would be sorted too.
 * `column` is the sheet's column index, and 0 stands for A.
 */
const sort =
  (area: string, order: SortOrder, column = 0) =>
  (context: InstructionContext) =>
    sortRows(context, { area: at(area), column, order });

test("numbers come before text, booleans and errors, and empty cells come last in both directions", async () => {
  // Column B records the original index of each value, which makes the order of equal keys
  // visible: the empty text (1) and the unwritten cell (8) are both blank and must stay in that
  // order. "Ёлка" after "арбуз" needs the locale's comparison, because by character code "Ё" comes
  // before all lower-case Russian letters.
  const values = ["яблоко", "", true, 10, { error: "#N/A" }, "Ёлка", 9, "арбуз", undefined, "ель", false];
  const model = edit(await openSheet(), put("A1", ...values), put("B1", ...values.map((_, at) => at)));
  const ascending = ["9 6", "10 3", "арбуз 7", "Ёлка 5", "ель 9", "яблоко 0", "FALSE 10", "TRUE 2", "#N/A 4"];
  expect(contentsOf(edit(model, sort("A1:B11", { descending: false })), "A1:B11")).toEqual([
    ...ascending,
    ". 1",
    ". 8",
  ]);
  // Whole columns are given here, yet the saved sort state must name just the rows with data,
  // A1:B11. Descending order reverses everything except the blanks, which keep both their place at
  // the end and their own order.
  const descending = edit(model, sort("A:B", { descending: true }));
  expect(contentsOf(descending, "A1:B11")).toEqual([...ascending.toReversed(), ". 1", ". 8"]);
  expect((await saveAndReopen(descending)).worksheet[0]!.sortState).toEqual({
    ref: "A1:B11",
    sortCondition: [{ ref: "A1:A11", descending: true }],
  });
});

test("the undo command of a sort contains no cells, and only unusual formulas", async () => {
  const start = edit(
    await openSheet(),
    put("A1", 3, 1, 2),
    put("B1", { formula: "=A1*2" }, { formula: "=A2*2" }, "x"),
    put("C1", { formula: "=A1" }, { formula: "=C1+A2" }, { formula: "=C2+A3" }),
  );
  const sorted = runOperation(start, sort("A1:C3", { descending: false }))!;
  const kept = KeptCommand.of(sorted.rollback, sorted.model);
  expect(kept.size).toBe(0);
  // A formula such as =A1*2 refers to its own row, so it can be derived again when the rows move
  // back and needn't be stored. Column C is different: C2 and C3 also refer to the row above.
  expect(JSON.stringify(kept)).not.toContain("A1*2");
  const undone = unwrap(kept.apply(sorted.model), (error) => error);
  expect(contentsOf(undone.model, "A1:C3")).toEqual(["3 =A1*2 =A1", "1 =A2*2 =C1+A2", "2 x =C2+A3"]);
  const redone = unwrap(KeptCommand.of(undone.rollback, undone.model).apply(undone.model), (error) => error);
  // Undoing yields a rollback of its own, which serves as the redo. The cells are compared with
  // the first sorted model, so a formula or value lost on the way there or back would show up.
  expect(redone.model.worksheet[0]!.sheetData.equals(sorted.model.worksheet[0]!.sheetData)).toBe(true);
});

test("sorted formulas keep their results until the next calculation", async () => {
  // The stored results are 6, 2 and 4. After sorting by column A they must read 2, 4 and 6, while
  // the formula texts again run A1*2, A2*2, A3*2: the result travels with the row and the
  // reference is adapted to the new row.
  const rows = [3, 1, 2].map(
    (value, at) => `<row><c><v>${value}</v></c><c><f>A${at + 1}*2</f><v>${value * 2}</v></c></row>`,
  );
  const { sheetData } = edit(await openSheet(rows.join("")), sort("A1:B3", { descending: false })).worksheet[0]!;
  expect([0, 1, 2].map((row) => [sheetData.formulaAt(row, 1)?.v_, sheetData.numberAt(row, 1)])).toEqual([
    ["A1*2", 2],
    ["A2*2", 4],
    ["A3*2", 6],
  ]);
});

// The formula starts in row 2 beside the value 3 and ends in row 4, so references into the sorted
// columns move down by two. D1 lies above the sorted rows but in their columns, and becomes D3. G1
// is in the same row but outside columns A to D, and stays as it is.
test.each([
  ["on another sheet", "Staff!B2", "Staff!B2"],
  ["in its own row", "Data!$B2*B2", "Data!$B4*B4"],
  ["next to the table", "B2*G1+SUM(G8:H9)", "B4*G1+SUM(G8:H9)"],
  ["in the row above, like running totals", "D1+B2", "D3+B4"],
])("a formula still refers to cells %s after its row is sorted", async (_, formula, sorted) => {
  const start = edit(
    await openSheet("", { sheets: { Staff: "<sheetData/>" } }),
    put("B2", 3, 1, 2),
    put("C2", { formula: `=${formula}` }),
  );
  expect(contentsOf(edit(start, sort("A2:D4", { descending: false }, 1)), "B2:C4")).toEqual([
    "1 .",
    "2 .",
    `3 =${sorted}`,
  ]);
});

test("sorted formulas refer to their own row, and everything that belongs to a row moves with it", async () => {
  // The keys 3, 1, 2 send row 1 to row 3, row 2 to row 1 and row 3 to row 2. Every expectation
  // below follows from this mapping.
  const model = edit(
    await openSheet(),
    put("A1", 3, 1, 2),
    put("B1", { formula: "=A1*2+$A$1" }, { formula: "=A2*2" }, { formula: "=A3*2+D9" }),
    (context) => setFill(context, [at("A1")], { rgb: "FFFF0000" }),
    (context) => setNote(context, cellAt("A1"), "three"),
    (context) => setNote(context, cellAt("A3"), "two"),
    (context) => setHyperlink(context, at("A1:A2"), { target: "https://example.com/" }),
    (context) => createDataValidation(context, { type: "list", sheetIndex: 0, seqRef: ["A2:A9"], value: '"1,2"' }),
    (context) => addConditionalFormatting(context, 0, { ranges: [[1, 0, 1, 0]], rule: { type: "containsBlanks" } }),
    (context) => mergeSelections(context, 0, [at("C2:D2").slice(1) as never]),
    sort("A1:D3", { descending: false }),
  );
  const { comments, conditionalFormatting, hyperlinks, dataValidations, mergeCells, legacyDrawing } =
    model.worksheet[0]!;
  // References to the own row are adapted, while $A$1 and D9 keep pointing to the same cells. D9
  // is relative, but its row lies below the sorted area.
  expect(contentsOf(model, "A1:B3")).toEqual(["1 =A1*2", "2 =A2*2+D9", "3 =A3*2+$A$1"]);
  expect(mapCells("A1:A3", (cell) => cellFormatAt(model, cell).fill.patternFill?.fgColor?.rgb)).toEqual([
    ".",
    ".",
    "FFFF0000",
  ]);
  // The comments keep their order in the list and get new addresses: A1 becomes A3, and A3 becomes
  // A2. The drawing shapes hold the row a second time, zero-based, so both places have to agree.
  expect(comments.commentList.comment.map(({ ref }) => ref)).toEqual(["A3", "A2"]);
  expect(legacyDrawing.vml.shapes.map(({ clientData }) => clientData?.row?.v_)).toEqual([2, 1]);
  // The link on A1:A2 covered two rows that end up apart, so it becomes two links. The drop-down
  // list on A2:A9 loses A3 and gains A1 within the sorted rows, and its part below them, A4:A9, is
  // untouched.
  expect(hyperlinks.hyperlink.map(({ ref }) => ref)).toEqual(["A1", "A3"]);
  expect(dataValidations.dataValidation[0]!.sqref).toEqual(["A1:A2", "A4:A9"]);
  // The rule's generated formula names the cell it is tested on, so it has to change from A2 to A1
  // together with the range.
  expect(conditionalFormatting).toMatchObject([
    { sqref: ["A1"], ruleList: [{ formulaList: [{ v_: "LEN(TRIM(A1))=0" }] }] },
  ]);
  expect(mergeCells.mergeCell.map(({ ref }) => ref)).toEqual(["C1:D1"]);
});

test("sorting leaves filtered-out rows and the header row of a filter in place", async () => {
  const model = edit(
    await openSheet(),
    put("A1", "Head", 3, 9, 1, 2),
    (context) => createAutoFilter(context, at("A1:A5")),
    (context) =>
      applyFilterColumn(context, { sheet: 0 }, { column: 0, matchFilter: { textValues: new Set(["1", "2", "3"]) } }),
  );
  const { area, place } = findSortArea(model, at("A2"), cellAt("A2"))!;
  const sorted = edit(model, (context) => sortRows(context, { area, place, column: 0, order: { descending: false } }));
  // The filter hides the 9 in row 3. The visible values 3, 1 and 2 are sorted over rows 2, 4 and
  // 5, so the 9 still sits between 1 and 2.
  expect(contentsOf(sorted, "A1:A5")).toEqual(["Head", "1", "9", "2", "3"]);
  expect(sorted.worksheet[0]!.autoFilter.sortState.ref).toBe("A2:A5");
});

// A row counts as hidden by its attribute, with or without an outline level, and also by a height
// of zero.
test.each([`hidden="1"`, `hidden="1" outlineLevel="1"`, `ht="0" customHeight="1"`])(
  "rows that the user has hidden stay in place, and the others are sorted around them: %s",
  async (hidden) => {
    const rows = [5, 9, 8, 1, 3].map((value, at) => {
      // The values 9 and 8 in rows 2 and 3 are hidden, which leaves 5, 1 and 3 to be sorted over
      // rows 1, 4 and 5.
      const isHidden = at === 1 || at === 2;
      return `<row r="${at + 1}" ${isHidden ? hidden : ""}><c><v>${value}</v></c><c><f>A${at + 1}*2</f></c></row>`;
    });
    const model = edit(
      await openSheet(rows.join("")),
      (context) => mergeSelections(context, 0, [rangeOf(at("C2:C3"))]),
      (context) => setNote(context, cellAt("A2"), "nine"),
    );
    const area = rangeOf(findSortArea(model, at("A1"), cellAt("A1"))!.area);
    // C2:C3 spans two rows, which would normally be split. Both are hidden and stay put, so the
    // merge must neither be reported nor removed.
    expect(mergesSplitBySorting(model.worksheet[0]!, area)).toEqual([]);
    const sorted = edit(model, sort(toA1Text(area), { descending: false }));
    expect(contentsOf(sorted, "A1:B5")).toEqual(["1 =A1*2", "9 =A2*2", "8 =A3*2", "3 =A4*2", "5 =A5*2"]);
    const { comments, mergeCells } = sorted.worksheet[0]!;
    expect([comments.commentList.comment[0]!.ref, mergeCells.mergeCell[0]!.ref]).toEqual(["A2", "C2:C3"]);
    // Both rows of this area are hidden, so nothing can move. The check is for the same model
    // object, not just an equal one: a sort without effect must not create a change.
    expect(edit(model, sort("A2:B3", { descending: false }))).toBe(model);
  },
);

test("rows that are added below a filter are filtered and sorted with the others, but their total isn't", async () => {
  // The filter is created on A1:A3. A typed 2 and a pasted 3 continue the list down to A5, and the
  // pasted sum in A6 ends it.
  const model = edit(
    await openSheet(),
    put("A1", "Head", 3, 1),
    (context) => createAutoFilter(context, at("A1:A3")),
    (context) => writeCellText(context, cellAt("A4"), "2"),
    (context) => pasteCells(context, at("A5"), { rows: [[{ value: 3 }], [{ value: { formula: "=SUM(A2:A5)" } }]] }),
  );
  const { area, place } = findSortArea(model, at("A5"), cellAt("A5"))!;
  const sorted = edit(model, (context) => sortRows(context, { area, place, column: 0, order: { descending: false } }));
  expect(contentsOf(sorted, "A1:A6")).toEqual(["Head", "1", "2", "3", "3", "=SUM(A2:A5)"]);
  const filtered = edit(model, (context) =>
    applyFilterColumn(context, { sheet: 0 }, { column: 0, matchFilter: { textValues: new Set(["3"]) } }),
  );
  const { autoFilter, sheetData } = filtered.worksheet[0]!;
  // The range of a filter is held twice, in the sheet and in a defined name of the workbook. Both
  // must grow to row 5, or the two would disagree.
  expect([autoFilter.ref, filtered.workbook.definedNames.definedName[0]!.v_]).toEqual(["A1:A5", "Data!$A$1:$A$5"]);
  // Rows 2 and 5 hold the wanted 3, and rows 3 and 4 are hidden. Row 6 holds the total and stays
  // visible because it is outside the filter.
  expect([1, 2, 3, 4, 5].map((row) => sheetData.rowProperties(row)?.hidden ?? false)).toEqual([
    false,
    true,
    true,
    false,
    false,
  ]);
});

// Each case gives the filter's stored range, the values that follow Head, 4 and 3 from A4 on, the
// range expected after sorting or filtering, and the sorted column. In the last case the sum in A4
// is already inside the stored range, so the filter doesn't take in the 1 below it, and the sum
// stays under the sorted 3 and 4.
test.each<[string, string, (CellValue | undefined)[], string, string]>([
  ["to the end of the list", "A1:A3", [2, 1], "A1:A5", "Head 1 2 3 4"],
  ["up to a total", "A1:A3", [2, "Итого", 9], "A1:A4", "Head 2 3 4 Итого 9"],
  ["up to a sum without a name", "A1:A3", [2, { formula: "=SUM(A2:A4)" }], "A1:A4", "Head 2 3 4 =SUM(A2:A4)"],
  ["up to an empty row", "A1:A3", [2, undefined, 1], "A1:A4", "Head 2 3 4 . 1"],
  ["unless it has its total", "A1:A4", [{ formula: "=SUM(A2:A3)" }, 1], "A1:A4", "Head 3 4 =SUM(A2:A3) 1"],
])("sorting and filtering extend the filter of a file %s", async (_, stored, below, ref, expected) => {
  const file = await openSheet("", { after: `<autoFilter ref="${stored}"/>` });
  const model = edit(file, put("A1", "Head", 4, 3, ...below));
  const found = findSortArea(model, at("A2"), cellAt("A2"))!;
  const sorted = edit(model, (context) => sortRows(context, { ...found, column: 0, order: { descending: false } }));
  expect(contentsOf(sorted, `A1:A${below.length + 3}`).join(" ")).toBe(expected);
  const filtered = edit(model, (context) =>
    applyFilterColumn(context, { sheet: 0 }, { column: 0, matchFilter: { textValues: new Set(["4"]) } }),
  );
  // Sorting and filtering each start from the unextended model, so either one must extend the
  // stored range by itself.
  expect([sorted, filtered].map(({ worksheet }) => worksheet[0]!.autoFilter.ref)).toEqual([ref, ref]);
  // Reading the filter's values must see the same extended range. The values within a case are all
  // different, so their count plus the header gives the last row: four values lead to A1:A5.
  expect(`A1:A${readFilterColumn(model, testHost, { sheet: 0 }, 0).values.length + 1}`).toBe(ref);
});

test.each(["A1", "A3", "C3"])(
  "sorting a filtered table from %s includes adjacent columns, but no other table",
  async (cell) => {
    // The filter covers A1:B4. Column C is filled afterwards and has no heading, and column D is a
    // table of its own directly beside it.
    const model = edit(
      await openSheet("", {
        after: `<tableParts><tablePart r:id="rId1"/></tableParts>`,
        parts: {
          "xl/tables/table1.xml": {
            content: `<table id="1" name="T" displayName="T" ref="D1:D4"><tableColumns><tableColumn id="1" name="T"/></tableColumns></table>`,
            type: "table",
            from: "xl/worksheets/sheet1.xml",
            id: "rId1",
          },
        },
      }),
      put("A1", "ФИО", "в", "а", "б"),
      put("B1", "Часы", 3, 1, 2),
      (context) => createAutoFilter(context, at("A1:B4")),
      put("C2", "В", "А", "Б"),
      put("D1", "T", 30, 10, 20),
    );
    const found = findSortArea(model, at(cell), cellAt(cell))!;
    const sorted = edit(model, (context) => sortRows(context, { ...found, column: 0, order: { descending: false } }));
    // Column C follows its rows, so "А" ends up beside "а". Column D keeps 30, 10, 20, which shows
    // that the neighbouring table was left out.
    expect(contentsOf(sorted, "A1:D4")).toEqual(["ФИО Часы . T", "а 1 А 30", "б 2 Б 10", "в 3 В 20"]);
  },
);

const tablePart = (id: number, ref: string) => {
  // The names end in the table's number, so those of table 1 match the headings Город1 and Год1
  // that the test writes into its cells.
  const columns = ["Город", "Год"].map((name, at) => `<tableColumn id="${at + 1}" name="${name}${id}"/>`).join("");
  return {
    [`xl/tables/table${id}.xml`]: {
      content: `<table id="${id}" name="T${id}" displayName="T${id}" ref="${ref}"><tableColumns count="2">${columns}</tableColumns></table>`,
      type: "table" as const,
      from: "xl/worksheets/sheet1.xml",
      id: `rId${id}`,
    },
  };
};

// Each case gives the selection, the ranges filled beside the table A1:B4, the area found, and the
// range recorded in the table's own sort state. That range is A2:B4 even if more columns are
// sorted. It is undefined for C:C, where the sort column lies outside the table.
test.each([
  ["values that are typed next to it", "A2", "C1:C4", "A2:C4", "A2:B4"],
  ["values that are typed next to it, if these are selected", "C:C", "C1:C4", "A2:C4", undefined],
  ["a note before the next data region", "B2", "C3:C3 D1:E4", "A2:C4", "A2:B4"],
  ["notes in two columns", "B2", "C3:C3 D1:D1 D4:D4", "A2:D4", "A2:B4"],
  ["notes in three columns", "B2", "C3:C3 D1:E1 D4:D4 E3:E3", "A2:E4", "A2:B4"],
  ["a note before a single column", "B2", "C3:C3 D1:D4", "A2:D4", "A2:B4"],
  ["a new column with another next to it", "A:A", "C2:C4 D1:D4", "A2:D4", "A2:B4"],
  ["no other table", "A2", "", "A2:B4", "A2:B4"],
])("a table is sorted with %s", async (_, selected, filled, area, recorded) => {
  // An empty `filled` stands for a second table on C1:D4, which needs its own part and relation.
  // Its cells are then filled like the other ranges.
  const isAlone = filled !== "";
  const model = edit(
    await openSheet("", {
      after: `<tableParts><tablePart r:id="rId1"/>${isAlone ? "" : '<tablePart r:id="rId2"/>'}</tableParts>`,
      parts: { ...tablePart(1, "A1:B4"), ...(isAlone ? {} : tablePart(2, "C1:D4")) },
    }),
    put("A1", "Город1", "в", "а", "б"),
    put("B1", "Год1", 3, 1, 2),
    ...(isAlone ? filled.split(" ") : ["C1:C4", "D1:D4"]).map((range) => (context: InstructionContext) => {
      const [sheet, top, left, bottom, right] = at(range);
      const cells = Array.from({ length: (bottom - top + 1) * (right - left + 1) }, (_, index) => {
        const row = top + (index % (bottom - top + 1));
        // Cells are counted down each column in turn: in D1:E4, index 5 is row 2 of the second
        // column, E2, with the value 10. In the first row `row * 10` is 0, so the cell gets a text
        // that can serve as a heading.
        return { path: [sheet, row, left + Math.floor(index / (bottom - top + 1))] as const, value: row * 10 || "Имя" };
      });
      return setCellValues(context, cells);
    }),
  );
  // Turns a whole column into its first cell, such as C:C into C1. The pattern has a single group,
  // so "$11" means that group followed by the digit 1. Other selections pass through unchanged.
  const cell = cellAt(selected.replace(/^(.):.$/, "$11"));
  const found = findSortArea(model, at(selected), cell)!;
  expect(toA1Text(rangeOf(found.area))).toBe(area);
  const sorted = edit(model, (context) =>
    sortRows(context, { ...found, column: cell[2], order: { descending: false } }),
  );
  expect(sorted.worksheet[0]!.tableParts.tablePart[0]!.table!.sortState?.ref).toBe(recorded);
});

test("rows are grouped by colour, or one colour comes first", async () => {
  const fill = (cells: string, rgb: string) => (context: InstructionContext) => setFill(context, [at(cells)], { rgb });
  const model = edit(
    await openSheet(),
    put("A1", 1, 2, 3, 4, 5),
    fill("A2", "FF00FF00"),
    fill("A3", "FFFF0000"),
    fill("A5", "FF00FF00"),
  );
  const order = (first?: string) =>
    contentsOf(edit(model, sort("A1:A5", { color: "cellColor", first })), "A1:A5").join("");
  // Without a first colour, groups follow their first appearance: green (2, 5), then red (3), and
  // the cells without a fill last (1, 4). With red first, the other rows keep their order 1, 2, 4,
  // 5 whatever their colour. The lower-case "#ff0000" must also match the stored FFFF0000.
  expect([order(), order("#ff0000")]).toEqual(["25314", "31245"]);
});

test("rows are grouped by text colour, including the colours of single words, and the default is black", async () => {
  const red = `<rPr><color rgb="FFFF0000"/></rPr>`;
  // Row 2 ("b") is red through its cell style. Row 3 ("c!") has a red run beside a run in the
  // default colour, and row 4 ("d") has the default colour alone.
  const cells = [0, 1, 2, 3].map((at) => `<row><c t="s" s="${at === 1 ? 1 : 0}"><v>${at}</v></c></row>`);
  const model = await openSheet(cells.join(""), {
    strings: ["head", "b", `<si><r><t>c</t></r><r>${red}<t>!</t></r></si>`, "d"],
    styles: `<fonts><font/><font><color rgb="FFFF0000"/></font></fonts><cellXfs><xf/><xf fontId="1"/></cellXfs>`,
  });
  const filtered = edit(model, (context) => createAutoFilter(context, at("A1:A4")));
  const { fontColors } = readFilterColumn(filtered, testHost, { sheet: 0 }, 0);
  // The text "c!" counts for both of its colours, so three rows give counts of 2 and 2.
  expect(fontColors).toEqual([
    { color: "#FF0000", count: 2 },
    { color: "#000000", count: 2 },
  ]);
  const order = (first?: string) =>
    contentsOf(edit(model, sort("A2:A4", { color: "fontColor", first })), "A2:A4").join(" ");
  // "c!" matches whether black or red is put first, and then keeps its place relative to the other
  // match. Without a first colour its two colours form a group of their own, between red "b" and
  // "d", whose default colour comes last.
  expect([order("#000000"), order("#FF0000"), order()]).toEqual(["c! d b", "b c! d", "b c! d"]);
  const shown = edit(filtered, (context) =>
    applyFilterColumn(context, { sheet: 0 }, { column: 0, colorFilter: { isCell: false, value: "#FF0000" } }),
  );
  expect([1, 2, 3].map((row) => !!shown.worksheet[0]!.sheetData.rowProperties(row)?.hidden)).toEqual([
    false,
    false,
    true,
  ]);
});

test("the colours of values from a drop-down list count as cell colours", async () => {
  const colors = new Map([["b", "#ff0000"]]);
  const list = { type: "list", sheetIndex: 0, seqRef: ["A1:A4"], value: '"a,b"', colors } as const;
  const model = edit(await openSheet(), put("A1", "h", "a", "b", "a"), (context) =>
    createDataValidation(context, list),
  );
  // No cell has a fill of its own here. The red of "b" comes from the list's colours, and it must
  // work for sorting as well as for the colours that the filter offers.
  const sorted = edit(model, sort("A2:A4", { color: "cellColor", first: "#FF0000" }));
  expect(contentsOf(sorted, "A2:A4").join("")).toBe("baa");
  const filtered = edit(model, (context) => createAutoFilter(context, at("A1:A4")));
  const { fillColors } = readFilterColumn(filtered, testHost, { sheet: 0 }, 0);
  expect(fillColors).toEqual([
    { color: undefined, count: 2 },
    { color: "#FF0000", count: 1 },
  ]);
});

test("an array formula that only fills its own cell is sorted with its row", async () => {
  const model = edit(
    await openSheet(),
    put("A1", 2, 3, 1),
    ...[1, 2, 3].map(
      (row) => (context: InstructionContext) => setArrayFormula(context, at(`B${row}`), `=INDEX(D$1:D$3,A${row})`),
    ),
  );
  const formulas = (of: typeof model) =>
    [0, 1, 2].map((row) => {
      const { f } = of.worksheet[0]!.sheetData.cell(row, 1)!;
      return [f?.t, f?.ref, f?.v_];
    });
  const sorted = edit(model, sort("A1:B3", { descending: false }));
  expect(contentsOf(sorted, "A1:A3").join("")).toBe("123");
  // Each formula refers to its own row, so after the rows move, both the text and the array's
  // `ref` must be adapted. The column then reads the same as before, although the keys changed
  // from 2, 3, 1 to 1, 2, 3.
  expect(formulas(sorted)).toEqual(formulas(model));
  expect(formulas(sorted)[0]).toEqual(["array", "B1", "INDEX(D$1:D$3,A1)"]);
});

test("larger arrays can't be sorted, and merged rows are unmerged", async () => {
  // The merge B1:B2 spans two rows that can move apart, so sorting dissolves it. A merge within
  // one row, like C2:D2 in an earlier test, moves along instead.
  const model = edit(await openSheet(), put("A1", 2, 5, 1), put("B1", "x"), (context) =>
    mergeSelections(context, 0, [at("B1:B2").slice(1) as never]),
  );
  expect(edit(model, sort("A1:B3", { descending: false })).worksheet[0]!.mergeCells.mergeCell).toEqual([]);
  // The array C3:C4 reaches just one row into the sorted area A1:C3. That is enough for a refusal,
  // since its cells can't be separated.
  const withArray = edit(model, (context) => setArrayFormula(context, at("C3:C4"), "=A1:A2"));
  expect(resultOf(withArray, sort("A1:C3", { descending: false }))).toMatchObject({
    ok: false,
    error: "array-in-sort",
  });
});

// The expected areas leave out headings, titles and totals: D:D finds D7:D8 below Title and Head,
// and F2 stops before the two total rows. The note in R3 touches the data on both sides, so column
// R belongs to the area from either side. D9:F9 touches no data and finds nothing.
test.each([
  ["A2", "A2:B4"],
  ["B3:B4", "A3:B4"],
  ["B:B", "A2:B4"],
  ["D:D", "D7:D8"],
  ["F2", "F2:G3"],
  ["G2:G4", "F2:G3"],
  ["D9:F9", undefined],
  ["J4", "I4:K5"],
  ["I:I", "I4:K5"],
  ["N3", "M1:N4"],
  ["P2:Q4", "P2:R4"],
  ["P1:Q4", "P2:R4"],
  ["P:Q", "P2:R4"],
  ["S2:T4", "R2:T4"],
])("the rows to sort are found for the selection %s", async (selected, area) => {
  const model = edit(
    await openSheet(),
    put("A1", "Name", "b", "a", "c"),
    put("B1", "Sum", 2, 1, 3),
    put("D4", "Title", "", "Head", 2, 1),
    put("F1", "Name", "b", "a", "Всего", "НДС"),
    put("G1", "Sum", 2, 1, { formula: "=SUM(G2:G3)" }, { formula: "=G4*0.2" }),
    put("I1", "Goods", "March", "Name", "b", "a"),
    put("J3", "Kind", "d", "c"),
    put("K3", "Sum", 2, 1),
    // A note between two data regions.
    put("P1", "Name", "b", "a", "c"),
    put("Q1", "Sum", 2, 1, 3),
    put("R3", "paid"),
    put("S1", "Name", "e", "d", "f"),
    put("T1", "Sum", 5, 4, 6),
    // Only some rows have a note here.
    put("M1", "c", "b", "a", "d"),
    put("N2", "x", "y"),
  );
  const found = findSortArea(model, at(selected), cellAt(selected.replace(/^(.):.$/, "$11")));
  // The sheet index is cut off so that the text has no sheet name. If nothing is found, `found &&`
  // passes undefined on to the comparison.
  expect(found && toA1Text(found.area.slice(1) as never)).toBe(area);
});

test.each([false, true])(
  "a selected column is sorted without the titles above its data (with a filter: %s)",
  async (isFiltered) => {
    const model = edit(
      await openSheet(),
      put("A1", "Payroll", "Days", "Employee", "Name", "b", "a"),
      put("B2", 15, undefined, "Unit", "x", "y"),
      put("C3", "Paid", "Sum", { formula: "=D5*$B$2" }, { formula: "=D6*$B$2" }, { formula: "=SUM(C5:C6)" }),
      put("D4", "Rate", 3, 2),
      (context) => mergeSelections(context, 0, [rangeOf(at("A1:D1")), rangeOf(at("A3:B3")), rangeOf(at("C3:D3"))]),
      (context) => (isFiltered ? createAutoFilter(context, at("A4:C6")) : []),
    );
    // Rows 1 to 4 hold titles, a parameter in B2, merged group headings and the column headings,
    // and C7 holds a sum. Just rows 5 and 6 are data. The filter covers columns A to C, but the
    // area must include the selected column D as well.
    expect(findSortArea(model, at("D:D"), cellAt("D1"))?.area).toEqual(at("A5:D6"));
  },
);

// Every sheet here has two rows above its data, so the expected area is the same, A3:D4. In the
// last two cases the first data row has a single cell, "Walls" or "b", and must not be taken for
// another title.
test.each<[string, CellValue[][]]>([
  [
    "of two rows",
    [
      ["No", "Name", "Plan"],
      ["", "", "Q1", "Q2"],
      [2, "b", 5, 6],
      [1, "a", 3, 4],
    ],
  ],
  ["that leaves out a column", [["Staff"], ["No", "Name", "Sum"], [2, "b", 2, "x"], [1, "a", 1, "y"]]],
  [
    "with numbered columns",
    [
      ["No", "Name", "Sum", "Note"],
      [1, 2, 3, 4],
      [2, "b", 2, "x"],
      [1, "a", 1, "y"],
    ],
  ],
  ["above a section", [["Estimate"], ["No", "Name", "Sum", "Note"], ["Walls"], [1, "a", 2, "x"]]],
  ["above a row without amounts", [["Prices"], ["Name", "Kilos", "Sum", "Note"], ["b"], ["a", 1, 2, "x"]]],
])("a selected column is sorted below a header %s", async (_, rows) => {
  const cells = rows.flatMap((values, row) => values.map((value, col) => ({ path: [0, row, col] as const, value })));
  const model = edit(await openSheet(), (context) => setCellValues(context, cells));
  expect(findSortArea(model, at("A:A"), cellAt("A1"))?.area).toEqual(at("A3:D4"));
});

// Each case gives the first row, the row below it, whether the first row is a header, and a date
// format if one is used. Similar figures occur on both sides: 2025 and 2026 above 2000 and 350 are
// headings, but 1950 and 1980 above 850 and 900 are prices.
test.each<[string, (CellValue | undefined)[], CellValue[], boolean, string?]>([
  ["years", ["Отдел", 2025, 2026], ["Склад", 2000, 350], true],
  ["years next to an empty corner", [undefined, 2025, 2026], ["Склад", 2000, 350], true],
  ["the last year first", ["Отдел", 2026, 2025], ["Склад", 2000, 350], true],
  ["a year", ["Отдел", 2026], ["Склад", 350], true],
  ["a price like a year", ["Стол", 2050], ["Стул", 850], false],
  ["prices like years", ["Стол", 1950, 1980], ["Стул", 850, 900], false],
  ["a price", ["Стол", 1990], ["Стул", 850], false],
  ["years of birth", ["Иванов", 2003], ["Петров", 1998], false],
  ["dates", ["ФИО", 46023, 46024], ["Иванов", 8, "в"], true, "dd.mm"],
  ["dates of events", ["Отчёт", 46023], ["Аванс", 46054], false, "dd.mm"],
  ["days", ["ФИО", 1, 2, 3], ["Иванов", 8, 8, 7], true],
  ["days of half a month", ["ФИО", 16, 17, 18, 19, 20, 21], ["Иванов", 8, 8, "в", 8, 8, 7], true],
  ["marks", ["Анна", 3, 4, 5], ["Борис", 5, 5, 4], false],
  ["amounts", ["Склад", 500, 300], ["Офис", 350, 400], false],
])(
  "a first row with %s is only excluded from sorting if it is a header",
  async (_, first, second, isHeader, format) => {
    // The second row is repeated three times, so each column has one value at the top and three
    // equal ones beneath.
    const columns = first.map((value, at) => put(`${"ABCDEFG"[at]}1`, value, second[at], second[at], second[at]));
    const dates = (context: InstructionContext) =>
      setNumberFormat(context, [at(isHeader ? "B1:C1" : "B1:B4")], format!);
    const plain = edit(await openSheet(), ...columns, ...(format ? [dates] : []));
    // Returns the zero-based top row of the area found, so 1 means that the first row was left out
    // and 0 that it is sorted.
    const rowOf = (model: SpreadsheetModel) => findSortArea(model, at("A2"), cellAt("A2"))!.area[1];
    const bold = edit(plain, (context) => setFont(context, [at("A1:G1")], { b: true }));
    // An inserted title moves everything down by one row. A header must then still be recognised
    // in row 2, which puts the first data row at index 2.
    const titled = edit(plain, (context) => insertRows(context, 0, 0), put("A1", "Итоги года"));
    // A single bold number can be the most important one, and not a header.
    const isBoldHeader = isHeader || first.length > 2;
    expect([rowOf(plain), rowOf(bold), rowOf(titled)]).toEqual([
      Number(isHeader),
      Number(isBoldHeader),
      isHeader ? 2 : 0,
    ]);
  },
);

/**
 * Names and hours of three groups in rows 2 to 3, 5, and 7 to 9. Each is followed by its subtotal,
 * and row 11 adds these up. The subtotals differ on purpose in form: a SUM, a plain reference for
 * the group of one row, and a SUBTOTAL.
 */
const GROUPS = [
  ["ФИО", "Агеев", "Быков", "Итого Продажи", "Ежов", "Итого Склад", "Ильин", "Котов", "Лосев", "Офис, итог", "Всего"],
  ["Часы", 7, 5, "=SUM(B2:B3)", 6, "=B5", 3, 1, 2, "=SUBTOTAL(9,B7:B9)", "=B4+B6+B10"],
] as const;

// A cell inside a group sorts that group, while the header or the whole range sorts all three.
// From a subtotal or the grand total nothing is sorted. B5 changes nothing either, as its group
// has one row.
test.each([
  ["B3", "5 7 | 6 | 3 1 2"],
  ["A8", "7 5 | 6 | 1 2 3"],
  ["B5", "7 5 | 6 | 3 1 2"],
  ["B1", "5 7 | 6 | 1 2 3"],
  ["A2:B11", "5 7 | 6 | 1 2 3"],
  ["B10", "7 5 | 6 | 3 1 2"],
  ["B11", "7 5 | 6 | 3 1 2"],
])("sorting from %s sorts the groups between subtotals to %s", async (selected, sorted) => {
  const [names, hours] = GROUPS;
  const values = hours.map((value) => (`${value}`.startsWith("=") ? { formula: `${value}` } : value));
  const model = edit(await openSheet(), put("A1", ...names), put("B1", ...values));
  const found = findSortArea(model, at(selected), cellAt(selected.split(":")[0]!));
  const after = found
    ? edit(model, (context) => sortRows(context, { ...found, column: 1, order: { descending: false } }))
    : model;
  const contents = contentsOf(after, "B1:B11");
  // The slices are the rows between the subtotals: indexes 1 to 2, 4, and 6 to 8.
  const groups = [contents.slice(1, 3), contents.slice(4, 5), contents.slice(6, 9)];
  expect(groups.map((group) => group.join(" ")).join(" | ")).toBe(sorted);
  // The subtotal rows must still hold their original formulas, because a row that crossed one
  // would be counted in the wrong group.
  expect([3, 5, 9, 10].map((row) => contents[row])).toEqual([3, 5, 9, 10].map((row) => hours[row]));
});

test("running numbers and running totals aren't subtotals", async () => {
  // The number in B2 is =MAX(B$1:B1)+1, and the range grows by one row with each line. Such
  // formulas aggregate the cells above them, as subtotals do, but here they stand in every data
  // row, so the list must stay one area, A2:B4.
  const rows = [3, 1, 2].map((value, at) => [value, { formula: `=MAX(B$1:B${at + 1})+1` }] as const);
  const model = edit(
    await openSheet(),
    put("A1", "Сумма", ...rows.map(([value]) => value)),
    put("B1", "№", ...rows.map(([, number]) => number)),
  );
  const { area } = findSortArea(model, at("A3"), cellAt("A3"))!;
  expect(toA1Text(rangeOf(area))).toBe("A2:B4");
});
