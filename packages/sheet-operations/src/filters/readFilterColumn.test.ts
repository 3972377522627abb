/*
 * Tests filters from finding their area to hiding rows. Several tests build a sheet, pass
 * operations to `edit` and check the model it returns. They compare the choices that
 * `readFilterColumn` offers with the rows that stay visible, since both must agree about case,
 * pictures and number formats. Tables of cases check date periods, typed wildcards and the
 * detected area by themselves. The language is shared state, which the test that changes it sets
 * again at its end.
 */
import { setLocale } from "@zorvy/i18n";
import { type CellPath, toA1Text } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { expect, test } from "vitest";
import { setFill } from "../formats/setFill.ts";
import { setNumberFormat } from "../formats/setNumberFormat.ts";
import { mergeSelections } from "../merges/mergeSelections.ts";
import { runOperation, testHost } from "../testing/runOperation.ts";
import { at, cellAt, edit, openSheet } from "../testing/sheetFixtures.ts";
import { displayedTextAt } from "../values/displayedTextAt.ts";
import { type CellValue, setCellValues } from "../values/setCellValues.ts";
import { applyFilterColumn, clearFilterConditions, createAutoFilter, reapplyFilter } from "./autoFilter.ts";
import { NumberFilterOperator, TextFilterOperator as Text, toTextCondition } from "./conditions.ts";
import { dynamicPeriod } from "./dynamicPeriod.ts";
import { findFilterArea } from "./findFilterArea.ts";
import { readFilterColumn } from "./readFilterColumn.ts";

const SHEET = { sheet: 0 };
/**
 * The names include a pair that differs in case and spaces, an empty cell and numbers. 46,090 is
 * the serial number of 9 March 2026.
 */
const ROWS = [
  ["Name", "Sum"],
  ["b", 1],
  [" a ", 1],
  ["A", 2],
  ["", 2],
  [10, 2],
  [9, 46_090],
];

const openList = async (...titles: string[]) =>
  edit(await openSheet(), (context) =>
    setCellValues(
      context,
      [...titles.map((title) => [title]), ...ROWS].flatMap((cells, row) =>
        cells.map((value, col) => ({ path: [0, row, col] as const, value })),
      ),
    ),
  );

test("the choices of a column are its values with their counts, colours and types", async () => {
  // The merge joins the empty A5 with the 10 in A6, and the condition on the second column hides
  // row 7, whose sum is 46,090.
  const model = edit(
    await openList(),
    (context) => setFill(context, [at("A3")], { rgb: "FFFF0000" }),
    (context) => setNumberFormat(context, [at("B7")], "dd.mm.yyyy"),
    (context) => mergeSelections(context, 0, [[4, 0, 5, 0]]),
    (context) => createAutoFilter(context, at("A1:B7")),
    (context) =>
      applyFilterColumn(context, SHEET, {
        column: 1,
        numberFilter: { operator: NumberFilterOperator.LessThan, value1: 3 },
      }),
  );
  const names = readFilterColumn(model, testHost, SHEET, 0);
  // Row 7 is hidden by the other column, so 9 is still offered, but with a count of 0. The merged
  // 10 counts for both its rows, and " a " and "A" are one value, labelled with the trimmed text
  // of the first.
  expect(names.values.map(({ label, count }) => `${label} ${count}`)).toEqual(["9 0", "10 2", "a 2", "b 1"]);
  expect(names.fillColors).toEqual([{ count: 4 }, { color: "#FF0000", count: 1 }]);
  // The merged cell counts once towards the type, which gives three texts against two numbers.
  // Counted per row it would be a tie, and "number" would win as the earlier key.
  expect([names.fontColors, names.dominantType, names.hasNumber, names.hasDate]).toEqual([[], "text", true, false]);
  const sums = readFilterColumn(model, testHost, SHEET, 1);
  expect(sums.values.map(({ isChosen }) => isChosen)).toEqual([true, true, false]);
  expect([sums.dominantType, sums.hasDate, sums.condition.numberFilter?.value1]).toEqual(["number", true, 3]);
  const shown = edit(model, (context) => clearFilterConditions(context, SHEET));
  expect([shown.worksheet[0]!.sheetData.rowProperties(6)?.hidden, shown.worksheet[0]!.autoFilter.filterColumn]).toEqual(
    [undefined, []],
  );
});

test("Turkish words in different cases are one value, and conditions match them in any case", async () => {
  setLocale("tr");
  const model = edit(
    await openSheet(),
    (context) =>
      setCellValues(
        context,
        ["Ad", "ısı", "ISI", "isi"].map((value, row) => ({ path: [0, row, 0], value })),
      ),
    (context) => createAutoFilter(context, at("A1:A4")),
  );
  const { values } = readFilterColumn(model, testHost, SHEET, 0);
  // The capital of the dotless "ı" is "I" in Turkish, so "ısı" and "ISI" are one value and "isi"
  // is another.
  expect(values.map(({ label, count }) => `${label} ${count}`).sort()).toEqual(["isi 1", "ısı 2"]);
  const conditions = [
    { matchFilter: { textValues: new Set(["ısı"]) } },
    { textFilter: { operator: Text.Contains, value: "ıs" } },
  ];
  for (const condition of conditions) {
    const { worksheet } = edit(model, (context) => applyFilterColumn(context, SHEET, { column: 0, ...condition }));
    expect([1, 2, 3].filter((row) => !worksheet[0]!.sheetData.rowProperties(row)?.hidden)).toEqual([1, 2]);
  }
  // Case folding depends on this shared setting, so the tests below must not inherit the Turkish
  // one.
  setLocale("ru");
});

test("all pictures in cells are a single value after the others, which isn't an error", async () => {
  const picture = { content: { t_: "asset", index: 0 } as const, contentType: "image/png", contentExtension: "png" };
  // The pictures differ in name and enclose a real error, which has to remain a value of its own.
  const cells: CellValue[] = ["Head", { picture, name: "one" }, { error: "#VALUE!" }, { picture, name: "two" }, "z", 1];
  const model = edit(
    await openSheet(),
    (context) =>
      setCellValues(
        context,
        cells.map((value, row) => ({ path: [0, row, 0], value })),
      ),
    (context) => createAutoFilter(context, at("A1:A6")),
  );
  const { values } = readFilterColumn(model, testHost, SHEET, 0);
  expect(values.map(({ label, count, isPicture }) => [label, count, isPicture])).toEqual([
    ["1", 1, false],
    ["#VALUE!", 1, false],
    ["z", 1, false],
    ["", 2, true],
  ]);
  const textValues = new Set([values.at(-1)!.text]);
  const shown = edit(model, (context) => applyFilterColumn(context, SHEET, { column: 0, matchFilter: { textValues } }));
  expect([1, 2, 3, 4, 5].filter((row) => !shown.worksheet[0]!.sheetData.rowProperties(row)?.hidden)).toEqual([1, 3]);
  expect(readFilterColumn(shown, testHost, SHEET, 0).values.map(({ isChosen }) => isChosen)).toEqual([
    false,
    false,
    false,
    true,
  ]);
});

test("reapplying a filter uses the current values and the current date", async () => {
  const day = dynamicPeriod(await openList(), "today", testHost.now()).val;
  // The stored bounds 1 and 2 would keep the two rows with a sum of 1. Only bounds recalculated
  // for today show row 4 alone.
  const model = edit(
    await openList(),
    (context) => createAutoFilter(context, at("A1:B7")),
    (context) =>
      applyFilterColumn(context, SHEET, { column: 1, dynamicDateFilter: { type: "today", val: 1, maxVal: 2 } }),
    (context) => setCellValues(context, [{ path: cellAt("B4"), value: day }]),
    (context) => reapplyFilter(context, SHEET),
  );
  const { sheetData, autoFilter } = model.worksheet[0]!;
  expect([1, 2, 3, 4, 5, 6].filter((row) => !sheetData.rowProperties(row)?.hidden)).toEqual([3]);
  expect(autoFilter.filterColumn[0]!.dynamicFilter).toMatchObject({ type: "today", val: day, maxVal: day + 1 });
});

// 12 March 2026, serial 46,093, is a Thursday. Its week begins on the 9th, so "lastWeek" runs from
// the 2nd, 46,083, up to but not including 46,090.
test.each([
  ["today", 46_093, 46_094],
  ["lastWeek", 46_083, 46_090],
  ["nextMonth", 46_113, 46_143],
  ["thisYear", 46_023, 46_388],
] as const)("the dates of %s are calculated", async (type, val, maxVal) => {
  const model = await openSheet();
  expect(dynamicPeriod(model, type, new Date(2026, 2, 12, 23, 59))).toEqual({ val, maxVal });
  const from1904 = await openSheet("", { workbook: `<workbookPr date1904="1"/>` });
  // Serial numbers that count from 1904 are 1,462 lower for the same day.
  expect(dynamicPeriod(from1904, type, new Date(2026, 2, 12)).val).toBe(val - 1462);
});

// Asterisks at the ends combine with the operator: ending in "ab*" allows anything after "ab",
// which is the same as containing it. A lone "*" leaves no text to compare and stays as typed.
test.each([
  [Text.Equal, "ab*", Text.StartsWith, "ab"],
  [Text.Equal, " *ab* ", Text.Contains, "ab"],
  [Text.NotEqual, "*ab", Text.NotEndsWith, "ab"],
  [Text.NotStartsWith, "*ab", Text.NotContains, "ab"],
  [Text.EndsWith, "ab*", Text.Contains, "ab"],
  [Text.Equal, "*", Text.Equal, "*"],
])('"%s" with the typed text "%s" becomes another condition', (operator, typed, next, value) => {
  expect(toTextCondition(operator, typed)).toEqual({ operator: next, value });
});

// A single cell grows to the region around it, a selected header row grows down, and several
// selected rows stay as they are. The two titles above the table are left out.
test.each([
  ["B3", "A1:B7"],
  ["A1:B1", "A1:B7"],
  ["A2:A4", "A2:A4"],
  ["B5", "A3:B9", "Goods", "March"],
])("creating a filter on %s filters %s", async (selected, area, ...titles) => {
  const [, ...range] = at(selected);
  expect(toA1Text(findFilterArea(await openList(...titles), 0, range))).toBe(area);
});

test("a filter includes the subtotals of groups, but not the grand total", async () => {
  // B4 is 12 and B7 is 10, so the 22 in the last row adds up subtotals only.
  const formulas = ["=SUM(B2:B3)", "=SUM(B5:B6)", "=B4+B7"].map((formula) => ({ formula }));
  const hours = ["Часы", 7, 5, formulas[0]!, 1, 9, formulas[1]!, formulas[2]!];
  const model = edit(await openSheet(), (context) =>
    setCellValues(
      context,
      hours.flatMap((value, row) => [
        { path: [0, row, 0], value: row === 7 ? "Всего" : "Склад" },
        { path: [0, row, 1], value },
      ]),
    ),
  );
  expect(toA1Text(findFilterArea(model, 0, [2, 0, 2, 0]))).toBe("A1:B7");
});

// The first three amounts aren't written as in the user's language, so they are found by trying
// the other ones. The last matches directly.
test.each([
  ["ru", "$1,234.50"],
  ["ru", "$1.234,50"],
  ["en", "$1\u00a0234,50"],
  ["en", "$1,234.50"],
])("in %s, a filter finds the amount that the file lists as %s", async (locale, listed) => {
  const host = {
    ...testHost,
    locale,
    displayedText: (model: SpreadsheetModel, cell: CellPath) => displayedTextAt(model, cell, locale),
  };
  // 1.2345 has the same digits as 1234.5, so mistaking one separator for the other would choose
  // the wrong row.
  const cells = ["Sum", 1234.5, 1.2345, 77].map((value, row) => ({ path: [0, row, 0] as const, value }));
  const model = edit(
    await openSheet("", {
      after: `<autoFilter ref="A1:A4"><filterColumn colId="0"><filters><filter val="${listed}"/></filters></filterColumn></autoFilter>`,
    }),
    (context) => setCellValues(context, cells),
    (context) => setNumberFormat(context, [at("A2:A4")], '"$"#,##0.00'),
  );
  const chosen = readFilterColumn(model, host, SHEET, 0).values.filter(({ isChosen }) => isChosen);
  expect(chosen.map(({ text }) => text)).toEqual([host.displayedText(model, cellAt("A2"))]);
  const { worksheet } = runOperation(model, (context) => reapplyFilter(context, SHEET), host)!.model;
  expect([1, 2, 3].map((row) => !worksheet[0]!.sheetData.rowProperties(row)?.hidden)).toEqual([true, false, false]);
});
