/*
 * Builds small workbooks, runs filter operations on them and compares the rows that stay visible.
 * `openList` makes the list in A1:B8 that most tests share, `edit` passes a model through one or
 * more operations, and `shownRows` turns the hidden spans of the first sheet into a string such as
 * "345". Many tests put `saveAndReopen` between the steps, so what a filter remembers has to
 * survive in the file too. The order of operations is part of what is tested: a row can be hidden
 * by the user before or after a condition is applied, and the filter must not show it again.
 */
import { WHOLE_SHEET } from "@zorvy/ranges";
import { CellKind, type SpreadsheetModel } from "@zorvy/workbook";
import { saveAndReopen } from "@zorvy/workbook/testing";
import { expect, test } from "vitest";
import { clearContents } from "../clearing/clearCells.ts";
import { buildClipboardRange } from "../clipboard/buildClipboardRange.ts";
import { moveLines } from "../clipboard/moveLines.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { setFill } from "../formats/setFill.ts";
import { setFont } from "../formats/setFont.ts";
import { hiddenSpans, setRowsColumnsVisibility } from "../sizes/setRowsColumnsVisibility.ts";
import { cellFormatAt } from "../styles/cellFormat.ts";
import { at, cellAt, edit, openSheet, openTable } from "../testing/sheetFixtures.ts";
import { writeCellText } from "../typing/writeCellText.ts";
import { setCellValues } from "../values/setCellValues.ts";
import { applyFilterColumn, clearAutoFilter, createAutoFilter } from "./autoFilter.ts";
import { DateFilterOperator, NumberFilterOperator, TextFilterOperator } from "./conditions.ts";
import { type FilterColumnModel, toFilterColumnModel } from "./FilterColumnModel.ts";

const SHEET = { sheet: 0 };
/** Rows 2 to 8. The value in row 7 is 9 March 2026, and row 8 is merged with it. */
const VALUES = [5, 9, " Apple", "", "grape", 46_090];

const ICONS = `<conditionalFormatting sqref="A2:A4"><cfRule type="iconSet" priority="1"><iconSet iconSet="3Arrows">
  <cfvo type="percent" val="0"/><cfvo type="num" val="6"/><cfvo type="num" val="10"/></iconSet></cfRule></conditionalFormatting>`;

/**
 * Column A gets the header and `VALUES`; column B gets 1 in rows 2 to 4 and 2 in rows 5 to 8, so a
 * condition on B splits the list in two. The fill of A3 gives the colour filters one row to find.
 * `after` is markup that the sheet already has when the values are written, for example a filter
 * from a file.
 */
async function openList(after = ""): Promise<SpreadsheetModel> {
  return edit(
    await openSheet("", { after: `${after}<mergeCells><mergeCell ref="A7:A8"/></mergeCells>` }),
    (context) =>
      setCellValues(
        context,
        ["Head", ...VALUES].map((value, row) => ({ path: [0, row, 0], value })),
      ),
    (context) =>
      setCellValues(
        context,
        [1, 1, 1, 2, 2, 2, 2].map((value, row) => ({ path: [0, row + 1, 1], value })),
      ),
    (context) => setFill(context, [at("A3")], { indexed: 10 }),
  );
}

/**
 * Spans count rows from 0 and include both ends, while the result uses the row numbers of the
 * sheet: [1, 1] hides row 2, because 2 > 1 and 2 <= 1 + 1. Rows 1 and 9 onwards aren't reported.
 */
function shownRows({ worksheet }: SpreadsheetModel): string {
  const hidden = hiddenSpans(worksheet[0]!, "rows");
  return [2, 3, 4, 5, 6, 7, 8]
    .filter((row) => !hidden.some(([first, last]) => row > first && row <= last + 1))
    .join("");
}

const create = (context: InstructionContext) => createAutoFilter(context, at("A:B"));
const apply = (column: FilterColumnModel) => (context: InstructionContext) => applyFilterColumn(context, SHEET, column);
/**
 * Without arguments the set is empty, which is a condition that no row meets, not the absence of a
 * condition.
 */
const texts = (...values: string[]) => ({ matchFilter: { textValues: new Set(values) } });

// Row 8 appears with row 7 throughout because of the merge. Text matches ignore case and outer
// spaces, so "apple" finds " Apple". Negated text and number conditions keep blank cells, but the
// intervals of `NotBetween` keep numbers only: 6 to 10 leaves 5 and 46,090, not "grape". For
// `belowAverage`, 46,090 pulls the mean into the thousands, so both 5 and 9 pass. The lowest 10
// percent of so few numbers is less than one value, and still row 2 stays.
test.each<[Partial<FilterColumnModel>, string]>([
  [texts("apple", "9", ""), "345"],
  [{ numberFilter: { operator: NumberFilterOperator.Between, value1: 5, value2: 9 } }, "23"],
  [{ numberFilter: { operator: NumberFilterOperator.NotBetween, value1: 6, value2: 10 } }, "278"],
  [{ numberFilter: { operator: NumberFilterOperator.NotEqual, value1: 9 } }, "245678"],
  [{ dateFilter: { operator: DateFilterOperator.NotBetween, value1: 5, value2: 100 } }, "78"],
  [{ textFilter: { operator: TextFilterOperator.StartsWith, value: "ap" } }, "4"],
  [{ textFilter: { operator: TextFilterOperator.Contains, value: "AP" } }, "46"],
  [{ textFilter: { operator: TextFilterOperator.NotEndsWith, value: "e" } }, "23578"],
  [{ textFilter: { operator: TextFilterOperator.Equal, value: "9" } }, "3"],
  [{ dynamicNumberFilter: { type: "belowAverage" } }, "23"],
  [{ dynamicDateFilter: { type: "today", val: 46_090, maxVal: 46_091 } }, "78"],
  [{ topBottomFilter: { top: true, percent: false, val: 2 } }, "378"],
  [{ topBottomFilter: { top: false, percent: true, val: 10 } }, "2"],
  [{ colorFilter: { isCell: true, value: "#FF0000" } }, "3"],
  [{ colorFilter: { isCell: true } }, "245678"],
])("the condition %j shows the rows %s, and is the same after saving", async (condition, rows) => {
  const column = { column: 0, ...condition };
  const model = await saveAndReopen(edit(await openList(), create, apply(column)));
  expect(shownRows(model)).toBe(rows);
  // `path` tells where the column is stored and isn't part of the condition, so it is left out
  // before the comparison with what was applied.
  const { path, ...read } = toFilterColumnModel(model, model.worksheet[0]!.autoFilter.filterColumn[0]!, WHOLE_SHEET);
  expect(read).toEqual(column);
});

// Without `and`, two comparisons are alternatives: "g*" finds row 6 and "less than 6" finds row 2.
// Comparisons with "b" concern text only, so numbers and the blank row fail both. The icon with
// index 1 covers 6 up to 10, which only the 9 in row 3 reaches. "Q1" ignores the year: 5 and 9 are
// days in January 1900, and 46,090 is in March 2026.
test.each([
  [`<filters><dateGroupItem year="2026" month="3" dateTimeGrouping="month"/><filter val="5"/></filters>`, "278"],
  [`<customFilters><customFilter val="g*"/><customFilter operator="lessThan" val="6"/></customFilters>`, "26"],
  [`<customFilters><customFilter operator="notEqual" val=" "/></customFilters>`, "234678"],
  [`<customFilters><customFilter val="?R*p?"/></customFilters>`, "6"],
  [`<customFilters><customFilter operator="greaterThan" val="b"/></customFilters>`, "6"],
  [`<customFilters><customFilter operator="lessThan" val="b"/></customFilters>`, "4"],
  [`<iconFilter iconSet="3Arrows" iconId="1"/>`, "3"],
  [`<dynamicFilter type="Q1"/>`, "2378"],
])("the condition %s of another program still shows the rows %s", async (condition, rows) => {
  const model = await openList(
    `<autoFilter ref="A1:B8"><filterColumn colId="0">${condition}</filterColumn></autoFilter>${ICONS}`,
  );
  // Column B holds just 1 and 2, so this second condition passes each row. It is applied to make
  // the condition from the file be evaluated against the values.
  expect(shownRows(edit(model, apply({ column: 1, ...texts("1", "2") })))).toBe(rows);
});

test("a filter on some rows of a table doesn't affect those below, even after more are typed there", async () => {
  // The list goes on to row 8, so a range that ends at row 4 is marked as partial. Without that
  // mark, applying a condition would extend the range to the end of the list.
  const partial = edit(await openList(), (context) => createAutoFilter(context, at("A1:B4")));
  const model = edit(
    await saveAndReopen(partial),
    (context) => writeCellText(context, cellAt("A9"), "new"),
    apply({ column: 0, ...texts("9") }),
  );
  // Of rows 2 to 4 only row 3 holds 9. Rows 5 to 8 stay visible although none of them does.
  expect([shownRows(model), model.worksheet[0]!.autoFilter.ref]).toEqual(["35678", "A1:B4"]);
});

test("the conditions of several columns are combined, and removing the filter reverts all its effects", async () => {
  const list = await openList();
  const { font } = cellFormatAt(list, cellAt("A1"));
  // B5 holds 2, so the new filter starts with a condition on column B that keeps rows 5 to 8.
  let model = edit(list, (context) => createAutoFilter(context, at("A1:B8"), cellAt("B5")));
  // Reads `model` at the time of the call, so it has to be called after each reassignment that it
  // should describe.
  const state = () => [
    shownRows(model),
    cellFormatAt(model, cellAt("A1")).font,
    model.workbook.definedNames.definedName[0]?.v_,
  ];
  expect(state()).toEqual(["5678", { ...font, b: true }, "Data!$A$1:$B$8"]);
  // The list allows rows 2, 4 and 6, and "contains p" leaves 4 and 6 of these. The condition on
  // column B, still in force, then hides row 4.
  model = edit(
    model,
    apply({
      column: 0,
      ...texts("Apple", "grape", "5"),
      textFilter: { operator: TextFilterOperator.Contains, value: "p" },
    }),
  );
  expect(shownRows(model)).toBe("6");
  // A model with no condition removes the one that column B had, so row 4 comes back.
  model = edit(model, apply({ column: 1 }));
  expect(shownRows(model)).toBe("46");
  // The list and the text condition have become one list of the values that meet both. "5" is
  // gone, as it has no "p", and " Apple" is listed without its space.
  expect(model.worksheet[0]!.autoFilter.filterColumn).toEqual([
    { colId: 0, filters: { filter: [{ val: "Apple" }, { val: "grape" }], dateGroupItem: [] } },
  ]);
  model = edit(model, (context) => clearAutoFilter(context, SHEET));
  expect([...state(), model.worksheet[0]!.autoFilter.ref]).toEqual(["2345678", font, undefined, undefined]);
});

test("a header that the user has made bold stays bold after its filter is removed", async () => {
  const isBold = (model: SpreadsheetModel) => ["A1", "B1"].map((cell) => !!cellFormatAt(model, cellAt(cell)).font.b);
  const own = edit(await openList(), (context) => {
    // B1 needs contents, because header cells that have only a format aren't made bold.
    setCellValues(context, [{ path: cellAt("B1"), value: "Sum" }]);
    setFont(context, [at("A1")], { b: true });
  });
  const filtered = await saveAndReopen(edit(own, (context) => createAutoFilter(context, at("A1:B8"))));
  // Starts from the reopened model, so the mark on B1, which tells that the filter made it bold,
  // must have been saved. Without it, B1 would stay bold.
  const cleared = edit(filtered, (context) => clearAutoFilter(context, SHEET));
  expect([own, filtered, cleared].map(isBold)).toEqual([
    [true, false],
    [true, true],
    [true, false],
  ]);
});

test("the columns of a filter are saved in order, and a filter that matches nothing has a list", async () => {
  // Column 1 is applied first on purpose: the saved order must follow the position of the columns,
  // not the order of the calls.
  const [second, first] = [apply({ column: 1, ...texts("1") }), apply({ column: 0, ...texts() })];
  const model = await saveAndReopen(edit(await openList(), create, second, first));
  const { filterColumn } = model.worksheet[0]!.autoFilter;
  expect(shownRows(model)).toBe("");
  // The empty set is written as a list with one entry, since an empty list couldn't be told from
  // no condition. Reading it back gives an empty set again, as checked below.
  expect(filterColumn.map(({ colId, filters }) => [colId, filters!.filter.length])).toEqual([
    [0, 1],
    [1, 1],
  ]);
  expect(toFilterColumnModel(model, filterColumn[0]!, WHOLE_SHEET).matchFilter!.textValues.size).toBe(0);
});

test("the filter for black text is saved as one for text without a colour, if there is any", async () => {
  // `openList` sets no text colour, so the cells use the automatic one. The request for black is
  // therefore stored without a value and matches each row.
  const model = edit(await openList(), create, apply({ column: 0, colorFilter: { isCell: false, value: "#000000" } }));
  const { filterColumn } = model.worksheet[0]!.autoFilter;
  expect(shownRows(model)).toBe("2345678");
  expect(toFilterColumnModel(model, filterColumn[0]!, WHOLE_SHEET).colorFilter).toEqual({ isCell: false });
});

test("the first condition of a filter keeps rows hidden that the user has hidden", async () => {
  const hide = (context: InstructionContext) => setRowsColumnsVisibility(context, 0, "rows", [1, 1], true);
  // Row 2 has 1 in column B and passes the condition, as rows 3 and 4 do. It must stay hidden all
  // the same.
  expect(shownRows(edit(await openList(), hide, create, apply({ column: 1, ...texts("1") })))).toBe("34");
});

test("creating a filter in a table shows the filter of the table", async () => {
  const table = edit(await openTable(), (context) => setCellValues(context, [{ path: cellAt("B3"), value: 1 }]));
  // B3 lies in the table, so the table's own filter is used and the sheet gets none. Row 2 differs
  // from the 1 in B3 and is hidden; rows from 4 on are below the table and unaffected.
  const model = await saveAndReopen(edit(table, (context) => createAutoFilter(context, at("B3"), cellAt("B3"))));
  const { autoFilter, tableParts } = model.worksheet[0]!;
  expect([shownRows(model), autoFilter.ref, tableParts.tablePart[0]!.table!.autoFilter!.ref]).toEqual([
    "345678",
    undefined,
    "A1:C3",
  ]);
  expect(shownRows(edit(model, (context) => clearAutoFilter(context, { sheet: 0, tableIndex: 0 })))).toBe("2345678");
});

// The targets are sheet, top, left, bottom and right, counted from 0. Cutting only some rows
// leaves the range as it was, while cutting all of it takes the filter along: [1, 1, 1, 8, 2] is
// B2:C9 on the second sheet.
test.each([
  ["A5:B8", [0, 12, 0, 15, 1], ["Data!$A$1:$B$8"]],
  ["A8:B8", [0, 8, 0, 8, 1], ["Data!$A$1:$B$8"]],
  ["A1:B8", [1, 1, 1, 8, 2], ["Other!$B$2:$C$9"]],
] as const)(
  "cutting %s to %j updates the defined name of the filter, which other programs read",
  async (cut, target, names) => {
    const before = edit(await openSheet("", { sheets: { Other: "<sheetData/>" } }), (context) =>
      createAutoFilter(context, at("A1:B8")),
    );
    const model = edit(before, (context) => buildClipboardRange(context, at(cut), target, { cut: true }));
    expect(model.workbook.definedNames.definedName.map(({ v_ }) => v_)).toEqual(names);
    // Collects the ranges from both sheets, so this also proves that the filter isn't left behind
    // on the first one.
    expect(model.worksheet.flatMap((sheet) => sheet!.autoFilter.ref ?? [])).toEqual([
      names[0].replace(/.*!/, "").replaceAll("$", ""),
    ]);
  },
);

test("cutting a filtered table leaves no hidden rows, and moving its rows keeps them hidden", async () => {
  const list = edit(await openSheet(""), (context) =>
    setCellValues(
      context,
      ["Head", "a", "b"].map((value, row) => ({ path: [0, row, 0], value })),
    ),
  );
  const filtered = edit(list, (context) => createAutoFilter(context, at("A1:A3")), apply({ column: 0, ...texts("b") }));
  // Each call starts from the same `filtered` model, in which row 2 is hidden, so the three
  // results are independent.
  const hiddenAfter = (operate: (context: InstructionContext) => unknown) =>
    hiddenSpans(edit(filtered, operate).worksheet[0]!, "rows");
  const cutTo = (target: string) => (context: InstructionContext) =>
    buildClipboardRange(context, at("A1:A3"), at(target), { cut: true });
  expect(hiddenAfter(cutTo("A5:A7"))).toEqual([]);
  // The target covers the same rows, so the moved filter still hides row 2, which is [1, 1] here.
  expect(hiddenAfter(cutTo("C1:C3"))).toEqual([[1, 1]]);
  // Three rows move to before index 5. Once they are taken out, they start at index 2, so the
  // hidden one goes from 1 to 3.
  expect(hiddenAfter((context) => moveLines(context, at("1:3"), 5))).toEqual([[3, 3]]);
});

test("a row that the user has hidden in a filtered table keeps its contents, gets formatting, and stays hidden", async () => {
  const hide = (row: number, hides: boolean) => (context: InstructionContext) =>
    setRowsColumnsVisibility(context, 0, "rows", [row - 1, row - 1], hides);
  // Row 2 is hidden by the user before the condition and row 3 after it; the condition itself
  // hides rows 5 to 8. Only row 4 is left.
  const filtered = edit(await openList(), create, hide(2, true), apply({ column: 1, ...texts("1") }), hide(3, true));
  expect(shownRows(filtered)).toBe("4");
  const changed = edit(
    await saveAndReopen(filtered),
    (context) => setFont(context, [at("A2:A8")], { i: true }),
    (context) => clearContents(context, [at("A2:A8")]),
  );
  // Rows 2 and 3 get the format though they are hidden, because the user hid them. Row 5, hidden
  // by the filter, is skipped.
  const italic = [2, 3, 4, 5].map((row) => !!cellFormatAt(changed, [0, row - 1, 0]).font.i);
  expect(italic).toEqual([true, true, true, false]);
  const hasContent = (row: number) => changed.worksheet[0]!.sheetData.kindAt(row - 1, 0) > CellKind.Blank;
  // Clearing affects only row 4, the visible one. Rows 2 and 3 keep their contents.
  expect([2, 3, 4].map(hasContent)).toEqual([true, true, false]);
  // Row 3 also fails the next condition, but the user has hidden it.
  const refiltered = edit(filtered, apply({ column: 1, ...texts("2") }), apply({ column: 1, ...texts("1", "2") }));
  expect(shownRows(refiltered)).toBe("45678");
  const unfiltered = edit(filtered, (context) => clearAutoFilter(context, SHEET));
  // Removing the filter brings back just the rows that it had hidden. Showing row 3 also brings
  // back row 2, which is hidden next to it, while rows 5 to 8 stay hidden by the condition.
  expect([shownRows(unfiltered), shownRows(edit(filtered, hide(3, false)))]).toEqual(["45678", "234"]);
});
