// @vitest-environment happy-dom
import { setLocale } from "@zorvy/i18n";
import { SheetOp } from "@zorvy/instructions";
import { fromA1Text, ShiftAxis } from "@zorvy/ranges";
import { hiddenSpans } from "@zorvy/sheet-operations";
import { service } from "@zorvy/signals";
import { ok } from "@zorvy/utils";
import { openWorkbook } from "@zorvy/workbook/testing";
import { afterEach, beforeEach, expect, it } from "vitest";
import { commandManager } from "../editing/CommandManager.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sortingFeature } from "../sorting/sortingFeature.ts";
import { openInPage } from "../testing/openInPage.ts";
import { receiveRemoteEdit } from "../testing/receiveRemoteEdit.ts";
import { type ConditionDraft, conditionToDraft, draftToCondition } from "./conditionDraft.ts";
import { formatDateInput } from "./dateText.ts";
import { filterStore } from "./FilterStore.ts";
import { filterColumn } from "./filterActions.ts";
import { filtersFeature } from "./filtersFeature.ts";

/**
 * Writes the numbers from A2 down, below the header. `column([3, 1, 2])` fills A2:A4.
 */
const column = (values: number[]) =>
  values.map((value, row) => `<row><c r="A${row + 2}"><v>${value}</v></c></row>`).join("");
const header = `<row r="1"><c t="inlineStr"><is><t>Head</t></is></c></row>`;

// Each test starts from "Head" in A1 with 3, 1 and 2 below it. The services are destroyed
// afterwards, so an open pop-up or a selection doesn't reach the next test.
beforeEach(() => openInPage({ sheets: { A: `<sheetData>${header}${column([3, 1, 2])}</sheetData>` } }));
afterEach(() => service.destroy());

/**
 * Actions of both features are looked up by name, as the tests sort filtered rows.
 */
const actions = [...sortingFeature.actions!, ...filtersFeature.actions!];
const find = (name: string) => actions.find((action) => action.name === name)!;
/**
 * The active cell is A1 whatever range is selected. Tests that need another one call the store
 * themselves.
 */
const select = (range: string) => selectionStore.updateSelection(fromA1Text(range)!, { activeCell: [0, 0] });
/**
 * Joins A2:A4 into a string, which is "312" at the start.
 */
const values = () => [1, 2, 3].map((row) => commandManager.model.worksheet[0]!.sheetData.numberAt(row, 0)).join("");
/**
 * Hidden rows as text with zero-based numbers: "2,2" is the row of A3 alone, and an empty string
 * means that none is hidden.
 */
const hidden = () => `${hiddenSpans(commandManager.model.worksheet[0]!, "rows")}`;

it("filters and sorts in separate undo steps", () => {
  select("A1");
  find("FilterCreate").run(undefined, "Menu");
  const [filter] = filterStore.filters;
  // The filter covers the header and the three numbers. It can't be created again while it exists,
  // and there is no condition to clear yet.
  expect([filter?.range, find("FilterCreate").isEnabled!(), find("FilterClear").isEnabled!()]).toEqual([
    [0, 0, 3, 0],
    false,
    false,
  ]);
  filterColumn(filter!, { column: 0, matchFilter: { textValues: new Set(["3", "2"]) } });
  // Keeps the model after the first condition. The same texts in another order must leave it
  // equal, which the next check compares.
  const { model } = commandManager;
  filterColumn(filter!, { column: 0, matchFilter: { textValues: new Set(["2", "3"]) } });
  expect([hidden(), commandManager.model]).toEqual(["2,2", model]);
  select("A1:A4");
  find("SortAsc").run(undefined, "Menu");
  // Only the visible rows are sorted: 3 and 2 change places, while the hidden 1 stays in A3.
  expect(values()).toBe("213");
  // Two steps take back the sorting and the condition. If the repeated condition had added a step
  // of its own, the rows would still be filtered after them.
  commandManager.undo();
  commandManager.undo();
  expect([values(), hidden()]).toEqual(["312", ""]);
  find("FilterRemove").run(undefined, "Menu");
  expect(filterStore.filters).toEqual([]);
});

it("sorts by the selected column below a merged title", async () => {
  const cell = (text: string | number) =>
    typeof text === "number" ? `<c><v>${text}</v></c>` : `<c t="inlineStr"><is><t>${text}</t></is></c>`;
  // The merged title is in row 1, the real header in row 2 and the data in rows 3 to 5.
  const rows = [["Title"], ["Name", "Sum"], ["a", 3], ["b", 1], ["c", 2]].map(
    (row) => `<row>${row.map(cell).join("")}</row>`,
  );
  const merged = `<mergeCells><mergeCell ref="A1:B1"/></mergeCells>`;
  commandManager.load(await openWorkbook({ sheets: { A: `<sheetData>${rows.join("")}</sheetData>${merged}` } }));
  // Selects all of column B, including the title and the header, which must stay where they are.
  // The data is then read from the zero-based rows 2 to 4.
  selectionStore.updateSelection(fromA1Text("B:B")!, { activeCell: [0, 1] });
  find("SortAsc").run(undefined, "Menu");
  expect([2, 3, 4].map((row) => commandManager.model.worksheet[0]!.sheetData.numberAt(row, 1))).toEqual([1, 2, 3]);
});

it("filters by the value of a cell that the file has below its filter, which keeps its other columns", async () => {
  // The range ends at row 3, although the numbers go on to A4. Column B has its button hidden,
  // which must survive the change.
  const filter = `<autoFilter ref="A1:B3"><filterColumn colId="1" hiddenButton="1"/></autoFilter>`;
  commandManager.load(
    await openWorkbook({ sheets: { A: `<sheetData>${header}${column([3, 1, 2])}</sheetData>${filter}` } }),
  );
  selectionStore.updateSelection(fromA1Text("A4")!, { activeCell: [3, 0] });
  find("FilterByValue").run(undefined, "Menu");
  // The value 2 of A4 hides the rows of 3 and 1. The range has grown from row index 2 to 3, and
  // `withoutButton` still holds column 1.
  expect([hidden(), filterStore.filters]).toMatchObject([
    "1,2",
    [{ range: [0, 0, 3, 1], withoutButton: new Set([1]) }],
  ]);
});

it("keeps the pop-up of a column open when other users move the column", async () => {
  select("A1");
  find("FilterCreate").run(undefined, "Menu");
  await filterStore.open(0, 0);
  // Another user inserts two rows at the top, so the header goes from row 0 to row 2 and the open
  // pop-up must follow it.
  receiveRemoteEdit({ t: SheetOp.InsertCells, path: [0, 0, -1, 1, -1], md: ShiftAxis.Y });
  expect([filterStore.isOpen(0, 0), filterStore.isOpen(2, 0)]).toEqual([false, true]);
});

// The second item is the name of the condition's property, or the error for an invalid draft. The
// texts are in Russian notation, with a decimal comma and the day first. 2028 is a leap year and
// 2026 isn't, so 29 February is valid only in the first.
it.each<[ConditionDraft, string | { field: number; fault: string }]>([
  [{ key: "number.between", first: "1,5", second: "-3" }, "numberFilter"],
  [
    { key: "number.between", first: "1", second: "x" },
    { field: 1, fault: "number_error" },
  ],
  [{ key: "date.equal", first: "29.02.2028", second: "" }, "dateFilter"],
  [
    { key: "date.equal", first: "29.02.2026", second: "" },
    { field: 0, fault: "date_error" },
  ],
  [
    { key: "date.lessThan", first: "31.12.1899", second: "" },
    { field: 0, fault: "date_before_min_error" },
  ],
  [
    { key: "bottom.percent", first: "0", second: "" },
    { field: 0, fault: "top_bottom_filter_error" },
  ],
  [{ key: "top.items", first: "3", second: "" }, "topBottomFilter"],
  [{ key: "text.startsWith", first: "ab", second: "" }, "textFilter"],
  [{ key: "lastMonth", first: "", second: "" }, "dynamicDateFilter"],
  [{ key: "belowAverage", first: "", second: "" }, "dynamicNumberFilter"],
])("converts %j to a condition and back, or reports its invalid field", (draft, answer) => {
  const { model } = commandManager;
  const read = draftToCondition(draft, model, new Date());
  if (!read.ok) return expect(read.error).toEqual(answer);
  expect(Object.keys(read.payload)).toEqual([answer]);
  // Gives no dominant type although there are both numbers and dates, so each date filter is
  // recognised just by the absence of a number filter.
  const none = { values: [], fillColors: [], fontColors: [], hasNumber: true, hasDate: true };
  // The way back must give the very texts of the draft, so the samples are written as the
  // formatters write them.
  expect(conditionToDraft({ ...none, condition: { column: 0, ...read.payload } }, model)).toEqual(draft);
});

it.each([
  ["ru", "1 234,5", 1234.5],
  ["ru", "1.5", 1.5],
  ["ru", "15%", 0.15],
  ["en", "1,234", 1234],
  ["tr", "1.234", 1234],
  ["tr", "1.234,50 ₺", 1234.5],
  ["tr", "%15", 0.15],
] as const)("parses in %s the number %s like a cell", (locale, first, value1) => {
  setLocale(locale);
  const read = draftToCondition({ key: "number.greaterThan", first, second: "" }, commandManager.model, new Date());
  // Resets the locale before the check, so that a failure doesn't leave the wrong language to the
  // tests after it.
  setLocale("ru");
  expect(read).toEqual(ok({ numberFilter: { operator: "greaterThan", value1, value2: undefined } }));
});

it("parses dates like a cell, and formats them in the user's language", () => {
  // A fixed day in June 2024, as months count from zero. Texts without a year, such as "Mar 2",
  // take theirs from it.
  const now = new Date(2024, 5, 1);
  const dayOf = (first: string) =>
    draftToCondition({ key: "date.equal", first, second: "" }, commandManager.model, now);
  // The day number of 2 March 2024, which all the texts below stand for.
  const value1 = 45353;
  const second = ok({ dateFilter: { operator: "equal", value1, value2: undefined } });
  for (const text of ["02.03.24", "2.3.2024", "2 марта", "2024-03-02"]) expect(dayOf(text)).toEqual(second);
  setLocale("en");
  for (const text of [formatDateInput(value1), "3/2/2024", "Mar 2", "March 2, 2024"])
    expect(dayOf(text)).toEqual(second);
  // In English the month comes first, and there is no month 31.
  expect(dayOf("31/3/2024")).toMatchObject({ ok: false });
  expect(formatDateInput(value1)).toBe("3/2/2024");
  setLocale("ru");
});
