/*
 * Runs series edits on a chart of a small table and checks which cells the chart reads afterwards.
 * `openChart` fills the sheet and creates the chart, `edit` applies operations to that model, and
 * `seriesOf` turns the result into one line of text per series. Most expectations compare these
 * lines, which cover ids, types and references but no formats. The last two tests inspect the
 * series nodes and the joined ranges directly.
 */
import { toA1Text } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { expect, test } from "vitest";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { setRowsColumnsVisibility } from "../sizes/setRowsColumnsVisibility.ts";
import { at, edit, openSheet } from "../testing/sheetFixtures.ts";
import { setCellValues } from "../values/setCellValues.ts";
import { type ChartType, createChart } from "./createChart.ts";
import {
  addSeriesFromRange,
  deleteSeries,
  findSeries,
  moveSeries,
  type SeriesChange,
  setCategories,
  updateSeries,
} from "./editSeries.ts";
import { type ChartLayer, getChartInfo } from "./getChartInfo.ts";
import { getSelectedChartRanges } from "./getSelectedChartRanges.ts";
import { replaceChartRanges } from "./replaceChartRanges.ts";

const rect = { colIndex: 6, colOffset: 0, rowIndex: 0, rowOffset: 0, width: 400, height: 300 };
/**
 * Indexes in this table become zero-based cell positions, so "Plan" is in B1 and its values are in
 * B2:B4. Row 1 supplies the names and column A the categories.
 */
const ROWS = [
  ["", "Plan", "Fact", "Last"],
  ["Jan", 1, 2, 3],
  ["Feb", 4, 5, 6],
  ["Mar", 7, 8, 9],
];

async function openChart(type: ChartType = "col"): Promise<SpreadsheetModel> {
  const entries = ROWS.flatMap((values, row) => values.map((value, col) => ({ path: [0, row, col] as const, value })));
  return edit(
    await openSheet(),
    (context) => setCellValues(context, entries),
    (context) => createChart(context, { paths: [at("A1:D4")], activeSheetIndex: 0, rect, type }),
  );
}

/** Returns the series in order, each with its id, type, name, categories and values. */
function seriesOf(model: SpreadsheetModel): string[] {
  // The first item of a path is the sheet, which the text leaves out. A missing name or category
  // range becomes "-".
  const text = (path: readonly number[] | undefined) => (path ? toA1Text(path.slice(1) as never) : "-");
  // The entries arrive sorted by `order`, not by their position in the layer. A literal name takes
  // precedence over the cell of a name.
  return getSelectedChartRanges(model, 0, 0)!.allSeries.map(
    ({ idx, layer, namePath, nameValue, catPath, dataPath }) =>
      `${idx} ${layer.kind} ${nameValue ?? text(namePath)} ${text(catPath)} ${text(dataPath)}`,
  );
}

/**
 * A series keeps its `idx` when it moves or others are deleted, so expectations can reorder these
 * texts unchanged. An added series gets the highest `idx` plus one, here 3.
 */
const PLAN = "0 col B1 A2:A4 B2:B4";
const FACT = "1 col C1 A2:A4 C2:C4";
const LAST = "2 col D1 A2:A4 D2:D4";
const change = (own: SeriesChange) => (context: InstructionContext) => void updateSeries(context, 0, 0, own);

test.each<[string, (context: InstructionContext) => unknown, string[]]>([
  ["moves a series forward", (c) => moveSeries(c, 0, 0, { prevId: 0, newId: 2 }), [FACT, LAST, PLAN]],
  ["moves a series backward", (c) => moveSeries(c, 0, 0, { prevId: 2, newId: 0 }), [LAST, PLAN, FACT]],
  ["deletes a series", (c) => deleteSeries(c, 0, 0, 1), [PLAN, LAST]],
  ["changes the values of a series", change({ index: 1, path: at("C2:C3") }), [PLAN, "1 col C1 A2:A4 C2:C3", LAST]],
  ["names a series", change({ index: 0, name: "Goal" }), ["0 col Goal A2:A4 B2:B4", FACT, LAST]],
  ["names a series after a cell", change({ index: 0, name: "=Data!$A$2" }), ["0 col A2 A2:A4 B2:B4", FACT, LAST]],
  ["removes the name of a series", change({ index: 0, name: "" }), ["0 col - A2:A4 B2:B4", FACT, LAST]],
  ["adds a series", change({ path: at("D2:D4"), name: "More" }), [PLAN, FACT, LAST, "3 col More A2:A4 D2:D4"]],
  [
    "adds the series of a column with a header",
    (c) => addSeriesFromRange(c, 0, 0, at("D1:D4")),
    [PLAN, FACT, LAST, "3 col D1 A2:A4 D2:D4"],
  ],
  [
    "removes the categories",
    (c) => setCategories(c, 0, 0, undefined),
    [PLAN, FACT, LAST].map((own) => own.replace("A2:A4", "-")),
  ],
  ["reads other cells", (c) => replaceChartRanges(c, 0, 0, [at("A1:B3")]), ["0 col B1 A2:A3 B2:B3"]],
])("an edit of a chart %s", async (_, operate, expected) => {
  expect(seriesOf(edit(await openChart(), operate))).toEqual(expected);
});

test("the values of a scatter chart's series can be changed, and a line stays a line when the ranges of its chart are replaced", async () => {
  // The second change has no `index`, so it adds a series, which takes its X values A2:A4 from its
  // sibling and has no name.
  const points = edit(
    await openChart("scatter"),
    change({ index: 0, path: at("D2:D3") }),
    change({ path: at("B2:B4") }),
  );
  // Cuts off the id and type: "0 scatter " has 10 characters.
  expect(seriesOf(points).map((text) => text.slice(10))).toEqual([
    "B1 A2:A4 D2:D3",
    "C1 A2:A4 C2:C4",
    "D1 A2:A4 D2:D4",
    "- A2:A4 B2:B4",
  ]);
  const mixed = edit(await openChart("col-line"), (context) => replaceChartRanges(context, 0, 0, [at("A1:C4")]));
  expect(seriesOf(mixed)).toEqual([PLAN, "1 line C1 A2:A4 C2:C4"]);
});

test.each([
  ["when the categories change", (c: InstructionContext) => setCategories(c, 0, 0, at("A2:A3")), "4"],
  [
    "when the chart reads other rows",
    (c: InstructionContext) => void replaceChartRanges(c, 0, 0, [at("A1:D3")], true),
    "3",
  ],
])("series of a scatter chart with their own X values keep them %s", async (_, operate, last) => {
  // These X values differ from A2:A4, which the first series uses, so the series counts as having
  // its own.
  const own = { numRef: { f: { v_: "Data!$B$2:$B$4" } } };
  // The X values must be replaced before `operate` runs, because it compares them with those of
  // the first series.
  const model = edit(
    await openChart("scatter"),
    (context) => context.update(findSeries(context, 0, 0, 1)!.path, "xVal", own),
    operate,
  );
  // "#" and the end of each text take the last row. New categories leave the values at row 4,
  // while the range A1:D3 also shortens the series' own X values, to B2:B3.
  const columns = ["B1 A2:A3 B2:B", "C1 B2:B# C2:C", "D1 A2:A3 D2:D"];
  expect(seriesOf(model).map((text) => text.slice(10))).toEqual(columns.map((text) => text.replace("#", last) + last));
});

test("the elements of moved series are written in their new order, because some programs ignore `order`", async () => {
  const model = edit(await openChart(), (context) => moveSeries(context, 0, 0, { prevId: 0, newId: 2 }));
  // Reads the nodes themselves, since `seriesOf` sorts by `order` and would hide a wrong sequence
  // of elements.
  const [{ series }] = getChartInfo(model, 0, 0)!.layers as [ChartLayer];
  expect(series.map(({ idx, order }) => [idx?.val, order?.val])).toEqual([
    [1, 0],
    [2, 1],
    [0, 2],
  ]);
});

test("`getSelectedChartRanges` joins the ranges of a chart into a table, and leaves hidden series out of `visibleSeries`", async () => {
  // Hides column C, the zero-based column 2, which holds all values of the series with `idx` 1.
  const model = edit(await openChart(), (context) => setRowsColumnsVisibility(context, 0, "columns", [2, 2], true));
  const { fullRange, visibleSeries, isVertical, catRange } = getSelectedChartRanges(model, 0, 0)!;
  // The ranges cover 15 of the 16 cells in A1:D4. Only the corner A1 is missing, so they still
  // join into one range.
  expect([fullRange, visibleSeries.map(({ idx }) => idx), isVertical, catRange]).toEqual([
    [at("A1:D4")],
    [0, 2],
    true,
    at("A2:A4"),
  ]);
  const moved = edit(model, (context) => moveSeries(context, 0, 0, { prevId: 0, newId: 2 }));
  expect(getSelectedChartRanges(moved, 0, 0)!.fullRange).toEqual([at("A1:D4")]);
  // Without column C, 5 of 16 cells are missing, more than the corner, and A1:D4 would yield
  // another series. The ranges therefore stay apart.
  const apart = edit(model, (context) => deleteSeries(context, 0, 0, 1));
  expect(getSelectedChartRanges(apart, 0, 0)!.fullRange).toEqual(["B1", "D1:D4", "A2:B4"].map(at));
});
