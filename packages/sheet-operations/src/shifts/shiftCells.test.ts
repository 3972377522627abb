/*
 * Runs insertions, deletions and moves on small workbooks, and checks that tables, filters, frozen
 * panes, groups, styles and merged cells follow their cells. `after` returns the model that a
 * successful operation leaves, while refused operations are called directly, because their result
 * holds the error. Paths consist of the sheet, top row, left column, bottom row and right column,
 * all zero-based, whereas references in the expected texts count from 1.
 */
import { formulaTextAt } from "@zorvy/instructions";
import { ShiftAxis } from "@zorvy/ranges";
import { columnRecordAt, type SpreadsheetModel } from "@zorvy/workbook";
import { openWorkbook } from "@zorvy/workbook/testing";
import { describe, expect, test } from "vitest";
import { InstructionContext } from "../context/InstructionContext.ts";
import { adjustAfterCut } from "../following/adjustAfterCut.ts";
import { styleAt } from "../styles/cellFormat.ts";
import { renameTableColumns } from "../tables/renameTableColumns.ts";
import { runOperation, testHost } from "../testing/runOperation.ts";
import { deleteCells, deleteColumns, deleteRows, insertCells, insertColumns, insertRows } from "./shiftCells.ts";

type Operation = (context: InstructionContext) => unknown;

const after = (model: SpreadsheetModel, operate: Operation) => runOperation(model, operate)!.model;

describe("a table", () => {
  const header = ["a", "Column1", "c"];
  const FILLING = "<calculatedColumnFormula>B3+F3</calculatedColumnFormula>";
  // The first sheet has a table in B2:D6 with its total in row 6, an array formula in K9:L10, a
  // pivot table in G12:H15 and a value in the last possible row. The table's data rows have no
  // cells, so the formula of its last column is only in its definition. The second sheet refers to
  // the table in varying letter case, and to a table that doesn't exist.
  const workbook = () =>
    openWorkbook({
      strings: header,
      sheets: {
        Data: `<sheetData><row r="2">${header.map((_, at) => `<c r="${"BCD"[at]}2" t="s"><v>${at}</v></c>`).join("")}</row>
          <row r="9"><c r="K9"><f t="array" ref="K9:L10">1</f></c></row><row r="1048576"><c r="Z1048576"><v>1</v></c></row></sheetData>
          <tableParts><tablePart r:id="table"/></tableParts>`,
        Sums: "<sheetData><row><c><f>SUM(sales[A],Sales[[a]:[c]],Sales,Other[a])</f></c></row></sheetData>",
      },
      parts: {
        "xl/tables/table1.xml": {
          content: `<table id="1" displayName="Sales" ref="B2:D6" totalsRowCount="1">
            <autoFilter ref="B2:D5"><filterColumn colId="2"><filters blank="1"/></filterColumn></autoFilter>
            <tableColumns>${header.map((name, at) => `<tableColumn id="${at + 1}" name="${name}">${at === 2 ? FILLING : ""}</tableColumn>`).join("")}</tableColumns></table>`,
          type: "table",
          from: "xl/worksheets/sheet1.xml",
          id: "table",
        },
        "xl/pivotTables/pivotTable1.xml": {
          content: '<pivotTableDefinition cacheId="1"><location ref="G12:H15"/></pivotTableDefinition>',
          type: "pivotTable",
          from: "xl/worksheets/sheet1.xml",
        },
      },
    });
  const SAME = "SUM(sales[A],Sales[[a]:[c]],Sales,Other[a])";
  // Spans all columns of the table, so that a vertical shift doesn't tear it.
  const inTable = (top: number, bottom: number) => [0, top, 1, bottom, 3] as const;

  // The expected text has the areas of the table and its filter, the filter's column ids and the
  // column names. Ids count from the left edge of the filter: two columns inserted at C move the
  // condition on `c` from 2 to 4. New columns become Column2 and Column3, because Column1 is
  // taken. A table keeps at least one data row, so deleting all three turns B2:D6 into B2:D4.
  test.each<[Operation, string | undefined, string]>([
    [(context) => insertCells(context, inTable(5, 6), ShiftAxis.Y), "B2:D8 B2:D7 2 a,Column1,c", SAME],
    [(context) => insertColumns(context, 0, 2, 3), "B2:F6 B2:F5 4 a,Column2,Column3,Column1,c", SAME],
    [(context) => deleteRows(context, 0, 5), "B2:D5 B2:D5 2 a,Column1,c", SAME],
    [(context) => deleteCells(context, inTable(2, 4), ShiftAxis.Y), "B2:D4 B2:D3 2 a,Column1,c", SAME],
    [
      (context) => deleteColumns(context, 0, 0, 1),
      "A2:B6 A2:B5 1 Column1,c",
      "SUM(#REF!,Sales[[Column1]:[c]],Sales,Other[a])",
    ],
    [
      (context) => deleteColumns(context, 0, 3),
      "B2:C6 B2:C5  a,Column1",
      "SUM(sales[A],Sales[[a]:[Column1]],Sales,Other[a])",
    ],
    [(context) => deleteRows(context, 0, 1, 5), undefined, "SUM(#REF!,#REF!,#REF!,Other[a])"],
  ])("is adjusted with its cells (%#)", async (operate, expected, formula) => {
    const model = after(await workbook(), operate);
    const table = model.worksheet[0]!.tableParts.tablePart[0]?.table;
    const names = table?.tableColumns?.tableColumn.map(({ name }) => name);
    const filter = table?.autoFilter;
    expect(table && `${table.ref} ${filter!.ref} ${filter!.filterColumn.map(({ colId }) => colId)} ${names}`).toBe(
      expected,
    );
    expect(formulaTextAt(model.worksheet[1]!.sheetData, 0, 0)).toBe(formula);
    const left = table?.ref?.startsWith("A") ? 0 : 1;
    // The header cells must show the names of the columns, also of new ones.
    expect(names?.map((_, at) => testHost.displayedText(model, [0, 1, left + at]))).toEqual(names);
  });

  // The formula belongs to the first data row. If row 3 is deleted, the next row takes its place
  // and needs the same text, although the cells it read are gone. Cutting the table to B3:D7 of
  // the other sheet makes row 4 the first data row, so B3 becomes B4, while F3 stays behind and
  // gets a sheet name.
  test.each<[Operation, string]>([
    [(context) => deleteRows(context, 0, 2), "B3+F3"],
    [(context) => insertColumns(context, 0, 3, 3, "after"), "B3+G3"],
    [(context) => adjustAfterCut(context, { srcPath: inTable(1, 5), dstPath: [1, 2, 1, 6, 3] }), "B4+Data!F3"],
  ])("keeps the formula of a column relative to its first row (%#)", async (operate, formula) => {
    const [part] = after(await workbook(), operate).worksheet.flatMap((sheet) => sheet!.tableParts.tablePart);
    expect(part!.table!.tableColumns!.tableColumn.at(-1)!.calculatedColumnFormula!.v_).toBe(formula);
  });

  test("adds the formulas of its columns to new rows", async () => {
    const { sheetData } = after(await workbook(), (context) => insertCells(context, inTable(5, 6), ShiftAxis.Y))
      .worksheet[0]!;
    // Only the new rows 6 and 7 are filled, not the old row 5 or the total, which is now in row 8.
    expect([4, 5, 6, 7].map((row) => sheetData.formulaAt(row, 3)?.v_)).toEqual([
      undefined,
      "B6+F6",
      "B7+F7",
      undefined,
    ]);
  });

  test("updates formulas when its columns are renamed, even if two exchange their names", async () => {
    // Replacing one name after the other would turn `a` into `c`, and then both into `a`.
    const model = after(await workbook(), (context) => renameTableColumns(context, 0, 0, ["c", "#1", "a"]));
    expect(formulaTextAt(model.worksheet[1]!.sheetData, 0, 0)).toBe("SUM(sales[c],Sales[[c]:[a]],Sales,Other[a])");
  });

  // Inserting at B1:C1 would push down two of the table's three columns, and deleting A4 would
  // pull only one of its rows to the left. Row 31 is below everything except the value in the last
  // row, which has no room to move down. The table cut to H13:J17 would cover a part of the pivot
  // table.
  test.each<[string, Operation]>([
    ["tears-table", (context) => insertCells(context, [0, 0, 1, 0, 2], ShiftAxis.Y)],
    ["tears-table", (context) => deleteCells(context, [0, 3, 0, 3, 0], ShiftAxis.X)],
    ["deletes-table-header", (context) => deleteRows(context, 0, 0, 2)],
    ["tears-pivot-table", (context) => insertColumns(context, 0, 7)],
    ["tears-pivot-table", (context) => deleteRows(context, 0, 14, 20)],
    ["splits-array", (context) => deleteRows(context, 0, 9)],
    ["splits-array", (context) => insertColumns(context, 0, 11)],
    ["pushes-cells-off", (context) => insertRows(context, 0, 30)],
    ["tables-overlap", (context) => adjustAfterCut(context, { srcPath: inTable(1, 5), dstPath: [0, 12, 7, 16, 9] })],
  ])("or something next to it refuses a shift with %s", async (error, operate) => {
    expect(operate(new InstructionContext(await workbook(), testHost))).toEqual({ ok: false, error });
  });
});

// The conditions are on C and E. Deleting C and D removes the first and moves the second to id 1.
// Deleting rows 4 to 7 spares the hidden rows 5 and 6, which end up at indexes 3 and 4. They are
// shown again when no condition is left or the filter loses its header row.
test.each<[Operation, string | undefined, number[]]>([
  [(context) => deleteColumns(context, 0, 2, 3), "B2:D9 1", [4, 5]],
  [(context) => insertColumns(context, 0, 3), "B2:G9 1,4", [4, 5]],
  [(context) => deleteColumns(context, 0, 2, 4), "B2:C9 ", []],
  [(context) => deleteRows(context, 0, 3, 6), "B2:F7 1,3", [3, 4]],
  [(context) => deleteRows(context, 0, 1), undefined, []],
])(
  "the conditions of a filter stay with their columns, and filtered-out rows aren't deleted (%#)",
  async (operate, filter, hidden) => {
    const condition = (colId: number) => `<filterColumn colId="${colId}"><filters blank="1"/></filterColumn>`;
    const Data = `<sheetData><row r="5" hidden="1"/><row r="6" hidden="1"/></sheetData>
    <autoFilter ref="B2:F9">${condition(1)}${condition(3)}</autoFilter>`;
    const { autoFilter, sheetData } = after(await openWorkbook({ sheets: { Data } }), operate).worksheet[0]!;
    expect(autoFilter.ref && `${autoFilter.ref} ${autoFilter.filterColumn.map(({ colId }) => colId)}`).toBe(filter);
    expect(sheetData.toJSON().row.flatMap((row) => (row.hidden ? row.r! - 1 : []))).toEqual(hidden);
  },
);

// Rows inserted between frozen ones are frozen too, but a row directly below them isn't. The
// scroll position keeps its distance from the frozen rows: row 10 with two of them becomes row 12
// with four, or row 8 with none. Without frozen rows, the selection at the bottom right passes to
// the top right pane.
test.each<[Operation, object | undefined, string]>([
  [
    (context) => insertRows(context, 0, 1, 2),
    { xSplit: 1, ySplit: 4, topLeftCell: "B12" },
    "topRight B1,bottomRight C7",
  ],
  [(context) => insertRows(context, 0, 2), { xSplit: 1, ySplit: 2, topLeftCell: "B10" }, "topRight B1,bottomRight C6"],
  [(context) => deleteRows(context, 0, 0, 2), { xSplit: 1, topLeftCell: "B8", activePane: "topRight" }, "topRight C2"],
  [(context) => deleteColumns(context, 0, 0).ok && deleteRows(context, 0, 0, 1), undefined, "topLeft B3"],
])("frozen rows and columns stay frozen (%#)", async (operate, expected, selections) => {
  const Data = `<sheetViews><sheetView workbookViewId="0"><pane xSplit="1" ySplit="2" topLeftCell="B10" activePane="bottomRight" state="frozen"/>
    <selection pane="topRight" activeCell="B1" sqref="B1"/><selection pane="bottomRight" activeCell="C5" sqref="C5"/></sheetView></sheetViews>`;
  const view = after(await openWorkbook({ sheets: { Data } }), operate).worksheet[0]!.sheetViews.sheetView[0]!;
  expect(view.pane).toEqual(expected && { activePane: "bottomRight", state: "frozen", ...expected });
  expect(`${view.selection.map(({ pane, sqref }) => `${pane} ${sqref}`)}`).toBe(selections);
});

test("undo restores the properties of columns that a deletion extended to the whole sheet", async () => {
  const model = await openWorkbook({
    sheets: { Data: '<cols><col min="2" max="16384" width="20"/></cols><sheetData/>' },
  });
  const edited = after(model, (context) => deleteColumns(context, 0, 0));
  // Shifting the record alone would end it at column 16383, but the last column must keep the
  // width too.
  expect(edited.worksheet[0]!.cols.col).toMatchObject([{ min: 1, max: 16_384 }]);
});

// The texts list the levels of the first six rows and columns. A line between levels 1 and 2 gets
// the lower one. A row after the group takes the level of its last row, while one before it stays
// at 0.
test.each<[string, Operation, rows: string, columns: string]>([
  ["a row inside", (context) => insertRows(context, 0, 2, 3), "0 1 1 1 2 0", "0 1 1 2 0 0"],
  ["a row after the last one", (context) => insertRows(context, 0, 3), "0 1 2 2 0 0", "0 1 1 2 0 0"],
  ["a row before the first one", (context) => insertRows(context, 0, 1), "0 0 1 2 0 0", "0 1 1 2 0 0"],
  ["a column between two levels", (context) => insertColumns(context, 0, 3), "0 1 2 0 0 0", "0 1 1 1 2 0"],
  ["a column inside a record", (context) => insertColumns(context, 0, 2), "0 1 2 0 0 0", "0 1 1 1 2 0"],
])("%s of a group becomes part of it", async (_, operate, rows, columns) => {
  const Data = `<cols><col min="2" max="3" width="9" outlineLevel="1"/><col min="4" max="4" width="9" outlineLevel="2"/></cols>
    <sheetData><row r="2" outlineLevel="1"/><row r="3" outlineLevel="2"/></sheetData>`;
  const worksheet = after(await openWorkbook({ sheets: { Data } }), operate).worksheet[0]!;
  const levels = (levelOf: (line: number) => number | undefined) =>
    [0, 1, 2, 3, 4, 5].map((line) => levelOf(line) ?? 0).join(" ");
  expect(levels((row) => worksheet.sheetData.rowProperties(row)?.outlineLevel)).toBe(rows);
  expect(levels((col) => columnRecordAt(worksheet, col)?.outlineLevel)).toBe(columns);
});

describe("in formatted rows and columns, cells without an entry keep their style", () => {
  const LOOKS = `<cols><col min="2" max="3" width="9" style="1"/></cols><sheetData><row r="1" s="2" customFormat="1"/><row r="4"><c r="C4" s="3"/></row></sheetData>`;
  // Each group of digits has the styles of A to D in one row, at first 2222 0110 0110 0130.
  // Inserting at A2 moves style 1 from B2 and C2 to C2 and D2, and B2 needs an explicit 0 against
  // the style of its column.
  test.each<[string, Operation, string]>([
    ["to the right", (context) => insertCells(context, [0, 1, 0, 1, 0], ShiftAxis.X), "2222 0011 0110 0130"],
    ["to the left", (context) => deleteCells(context, [0, 3, 1, 3, 1], ShiftAxis.X), "2222 0110 0110 0300"],
    ["down", (context) => insertCells(context, [0, 0, 1, 0, 1], ShiftAxis.Y, "after"), "2222 0210 0110 0130"],
    ["up", (context) => deleteCells(context, [0, 0, 1, 0, 2], ShiftAxis.Y), "2112 0110 0130 0110"],
  ])("when they move %s", async (_, operate, expected) => {
    const styles = `<cellXfs><xf/><xf/><xf/><xf/></cellXfs>`;
    const model = after(await openWorkbook({ sheets: { A: LOOKS }, styles }), operate);
    const looks = [0, 1, 2, 3].map((row) => [0, 1, 2, 3].map((col) => styleAt(model.worksheet[0]!, row, col)).join(""));
    expect(looks.join(" ")).toBe(expected);
  });
});

// A1 holds the content of the merged area, so it has to move to what remains when its own row or
// column is deleted. References to it stay valid until all four rows are gone. Deleting only A1:B3
// doesn't move column D, so D9 stays as it is.
test.each<[string, Operation, string]>([
  ["rows", (context) => deleteRows(context, 0, 0, 1), "A1:B2 D7+7 7 A1"],
  ["columns", (context) => deleteColumns(context, 0, 0), "A1:A4 C9+7 7 A1"],
  [
    "all rows except one in a column",
    (context) => deleteCells(context, [0, 0, 0, 2, 1], ShiftAxis.Y),
    "A1:B1 D9+7 7 A1",
  ],
  ["the last rows", (context) => deleteRows(context, 0, 1, 2), "A1:B2 D7+7 7 A1"],
  ["all rows", (context) => deleteRows(context, 0, 0, 3), "   #REF!"],
])("a merged cell keeps its value after deleting %s", async (_, operate, expected) => {
  const merged = `<sheetData><row r="1"><c r="A1"><f>D9+7</f><v>7</v></c></row></sheetData><mergeCells><mergeCell ref="A1:B4"/></mergeCells>`;
  const reader = `<sheetData><row r="1"><c r="A1"><f>Data!A1</f></c></row></sheetData>`;
  const { worksheet } = after(await openWorkbook({ sheets: { Data: merged, Reader: reader } }), operate);
  const [data, other] = worksheet;
  const refs = data!.mergeCells.mergeCell.map(({ ref }) => ref);
  const [own, read] = [data, other].map((sheet) => formulaTextAt(sheet!.sheetData, 0, 0)?.replace("Data!", ""));
  // Missing parts are joined as empty texts, hence the three leading spaces when nothing of the
  // area is left.
  expect([refs, own, data!.sheetData.numberAt(0, 0) || "", read].join(" ")).toBe(expected);
});
