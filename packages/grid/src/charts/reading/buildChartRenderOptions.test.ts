/*
 * Builds small workbooks from chart markup and checks the plain data that
 * `buildChartRenderOptions` reads from them. `openChart` takes the chart element with its axes,
 * then markup for the chart around them, then rows of further sheets, and the tests read the chart
 * back at sheet 0 and anchor 0. They share a `Data` sheet whose third row is hidden, so a range
 * over rows 2 to 4 gives two points unless hidden cells are plotted. The last test also changes
 * the chart type with operations and reopens a saved state before it compares colours.
 */
import { setLocale } from "@zorvy/i18n";
import { type ChartType, setChartType } from "@zorvy/sheet-operations";
import { runOperation } from "@zorvy/sheet-operations/testing";
import { saveAndReopen } from "@zorvy/workbook/testing";
import { beforeAll, expect, test } from "vitest";
import { openChart } from "../testing/openChart.ts";
import { buildChartRenderOptions } from "./buildChartRenderOptions.ts";

/**
 * The cache announces three points but holds only those at 0 and 2, so it reads as [7, null, 9].
 * The cells behind the tested ranges have other values, so a 7 or 9 in a result shows that the
 * cache was used.
 */
const cache = `<c:numCache><c:ptCount val="3"/><c:pt idx="0"><c:v>7</c:v></c:pt><c:pt idx="2"><c:v>9</c:v></c:pt></c:numCache>`;
/**
 * Each series has the cache beside its reference, so a reader that prefers the cache to existing
 * cells fails the tests. Several tests edit this markup with `replace`, which changes nothing if
 * the text isn't found, so the spelling of the `c:idx`, `c:cat` and `c:val` elements must stay in
 * step with them.
 */
const series = (values: string, categories = "") => `<c:ser><c:idx val="0"/>
  ${categories && `<c:cat><c:strRef><c:f>${categories}</c:f></c:strRef></c:cat>`}
  <c:val><c:numRef><c:f>${values}</c:f>${cache}</c:numRef></c:val></c:ser>`;

// The placeholder titles are translated messages, and the expectations below have their English
// texts.
beforeAll(() => setLocale("en"));

// With the hidden row plotted, C2:C5 reads as [-3, 4, null, 0]. The 4 is in the hidden row, so
// other cases lack it. The last cell is the empty one: it counts as 0 by default and turns into
// null with `gap`, while C4 is null either way. A range without a sheet name is looked up on the
// chart's own sheet.
test.each([
  [
    "hidden rows are left out, and texts count as 0",
    series("Data!$B$2:$B$5", "Data!$A$2:$A$5"),
    "",
    [1, 0, 1],
    ["2024", "2026", "a b"],
  ],
  ["hidden rows are shown if the file says so", series("$C$2:$C$5"), `<c:plotVisOnly val="0"/>`, [-3, 4, null, 0], []],
  [
    "an empty cell is a gap if the file says so",
    series("Data!$C$2:$C$5"),
    `<c:dispBlanksAs val="gap"/>`,
    [-3, null, null],
    [],
  ],
  ["whole columns end with the used range", series("Data!$B:$B"), "", [0, 1, 0, 1], []],
  ["several ranges follow each other", series("(Data!$B$2,Data!$B$5)"), "", [1, 1], []],
  ["a defined name refers to its cells", series("[0]!Sales"), "", [1, 0, 1], []],
  ["a defined name can refer to the data of a table column", series("[0]!Costs"), "", [-3, null, 0], []],
  ["the header row of a table isn't read as data", series("[0]!Titles"), "", [7, null, 9], []],
  ["cells of another file have their cached values", series("[1]Data!$B$2:$B$4"), "", [7, null, 9], []],
  ["cells of an unknown sheet have their cached values", series("Gone!$B$2:$B$4"), "", [7, null, 9], []],
])("%s", async (_, ser, around, values, labels) => {
  const model = await openChart(`<c:barChart><c:barDir val="col"/>${ser}</c:barChart>`, around);
  const { layers, labels: read } = buildChartRenderOptions(model, 0, 0)!.options;
  expect([layers[0]!.series[0]!.values, read]).toEqual([values, labels]);
});

// The range has 1,048,576 rows and 16,384 columns, about 17 billion cells, so walking through all
// of them would never finish in a test. The four points are as many as the whole column B gives
// above.
test("a range as large as the sheet only has the points of the used range", async () => {
  const model = await openChart(
    `<c:lineChart>${series("Data!$A$1:$XFD$1048576", "Data!$A$1:$XFD$1048576")}</c:lineChart>`,
  );
  expect(buildChartRenderOptions(model, 0, 0)!.options.layers[0]!.series[0]!.values.length).toBe(4);
});

// The peaks are at the zero-based positions 70,001 and 99,998, so their labels are 70002 and
// 99999. Values and labels have to be thinned out together, or the index of a kept value would
// find the label of another point.
test("thinning out a long series keeps its last point and its peaks, with their labels", async () => {
  const rows = Array.from({ length: 100_000 }, (_, at) => ({
    value: at === 70_001 ? 500 : at === 99_998 ? -9 : 1,
    at,
  }));
  // Rows and cells have no references, so their order places them: the number of the row in column
  // A and the value in column B. Column A therefore holds the same texts as the automatic labels,
  // and one expectation serves both rounds.
  const other = rows.map(({ value, at }) => `<row><c><v>${at + 1}</v></c><c><v>${value}</v></c></row>`).join("");
  // Without categories, points are labelled with their numbers.
  for (const categories of ["Other!$A:$A", ""]) {
    const model = await openChart(`<c:lineChart>${series("Other!$B:$B", categories)}</c:lineChart>`, "", { other });
    const { layers, labels } = buildChartRenderOptions(model, 0, 0)!.options;
    const { values } = layers[0]!.series[0]!;
    expect(values.length).toBeLessThan(32_001);
    // Dropping the ones leaves just the two peaks, whichever ordinary points were kept between
    // them.
    expect(values.flatMap((value, at) => (value === 1 ? [] : [`${labels[at]}: ${value}`]))).toEqual([
      "70002: 500",
      "99999: -9",
    ]);
  }
});

test("a title that refers to a cell adds the cell to the ranges that the chart reads", async () => {
  const title = `<c:title><c:tx><c:strRef><c:f>Data!$B$1</c:f></c:strRef></c:tx></c:title>`;
  // The id 1 ties the axis to the `c:axId` of the line chart. A value axis serves as the category
  // axis here, because axes are found by id and not by their kind.
  const axis = `<c:valAx><c:axId val="1"/>${title.replace("$B$1", "$C$1")}</c:valAx>`;
  const model = await openChart(
    `<c:lineChart>${series("Data!$B$2:$B$5")}<c:axId val="1"/></c:lineChart>${axis}`,
    title,
  );
  const { options, paths } = buildChartRenderOptions(model, 0, 0)!;
  expect([options.title?.text, options.layers[0]!.categoryAxis?.title?.text]).toEqual(["Sales", "Costs"]);
  // Paths are zero-based sheet, row, column, end row and end column, so these are B1 and C1. The
  // range of the series is in the list too, hence `arrayContaining`.
  expect(paths).toEqual(
    expect.arrayContaining([
      [0, 0, 1, 0, 1],
      [0, 0, 2, 0, 2],
    ]),
  );
});

// The automatic title applies only where the title has no text body of its own: an empty body
// stays empty and isn't replaced by the series name. `c:autoTitleDeleted` wins over a usable
// series name.
test.each([
  ["the name of the only series", "<c:title/>", 1, "Sales"],
  ["the name of the only series even without a title element", "", 1, "Sales"],
  ["a placeholder if there are several series", "<c:title/>", 2, "Chart Title"],
  ["missing if there are several series and no title element", "", 2, undefined],
  ["missing if its text is empty", "<c:title><c:tx><c:rich><a:p/></c:rich></c:tx></c:title>", 1, undefined],
  ["missing if it was deleted", `<c:autoTitleDeleted val="1"/>`, 1, undefined],
])("a title without text is %s", async (_, title, count, expected) => {
  // The name has to be added here because `series` writes none, and without a `c:tx` a single
  // series gives no automatic title.
  const named = series("Data!$B$2:$B$5").replace(
    "<c:val>",
    "<c:tx><c:strRef><c:f>Data!$B$1</c:f></c:strRef></c:tx><c:val>",
  );
  const axis = `<c:valAx><c:axId val="1"/><c:title/></c:valAx>`;
  const model = await openChart(`<c:lineChart>${named.repeat(count)}<c:axId val="1"/></c:lineChart>${axis}`, title);
  const { options } = buildChartRenderOptions(model, 0, 0)!;
  // The axis has an empty title element in each case, so its placeholder appears even where the
  // chart's own title is missing.
  expect([options.title?.text, options.layers[0]!.categoryAxis?.title?.text]).toEqual([expected, "Axis Title"]);
});

// The two failures differ: a chart without cells still returns options, with its empty layer
// filtered out, while an undrawable type or a place without a chart returns `undefined`.
test("a chart whose cells are deleted has no series, and an unknown chart type isn't drawn", async () => {
  const lost = await openChart(`<c:lineChart>${series("Data!#REF!")}</c:lineChart>`);
  expect(buildChartRenderOptions(lost, 0, 0)!.options.layers).toEqual([]);
  const solid = await openChart(`<c:bar3DChart>${series("Data!$B$2:$B$5")}</c:bar3DChart>`);
  expect([buildChartRenderOptions(solid, 0, 0), buildChartRenderOptions(solid, 1, 3)]).toEqual([undefined, undefined]);
});

// Positions start at 1 and count the hidden row: C2 is 1, C3 is skipped, and C4 is 3, not 2.
test.each([
  [`<c:xVal><c:numRef><c:f>Data!$A$2:$A$4</c:f></c:numRef></c:xVal>`, [2024, 2026]],
  [`<c:xVal><c:strRef><c:f>Data!$A$3:$A$5</c:f></c:strRef></c:xVal>`, [1, 3]],
  ["", [1, 3]],
])("the points of a scatter chart have their numeric x values, or else their positions", async (xVal, expected) => {
  const ser = `<c:ser>${xVal}<c:yVal><c:numRef><c:f>Data!$C$2:$C$4</c:f></c:numRef></c:yVal></c:ser>`;
  const model = await openChart(`<c:scatterChart>${ser}</c:scatterChart>`);
  const [{ series: read }] = buildChartRenderOptions(model, 0, 0)!.options.layers as any;
  expect([read[0].xValues, read[0].values]).toEqual([expected, [-3, null]]);
});

// The visible dates 2024 and 2026 give three daily slots. Slot 1 is null because no point has that
// day, and slot 2 because C4 has no value; only the latter is listed in `breaks`. `spansGaps` is
// true both times, so `breaks` alone makes the difference.
test.each([
  ["is interrupted at a missing value", "gap", [2]],
  ["continues over a missing value if the file says so", "span", undefined],
])("on a date axis, a line continues over days without a point, and %s", async (_, blanks, breaks) => {
  const model = await openChart(
    `<c:lineChart>${series("Data!$C$2:$C$4", "Data!$A$2:$A$4")}<c:axId val="1"/></c:lineChart>
      <c:dateAx><c:axId val="1"/></c:dateAx>`,
    `<c:dispBlanksAs val="${blanks}"/>`,
  );
  const { layers, spansGaps } = buildChartRenderOptions(model, 0, 0)!.options;
  const [line] = layers[0]!.series;
  expect([line!.values, line!.breaks, spansGaps]).toEqual([[-3, null, null], breaks, true]);
});

// The serial numbers 2024 to 2026 are the days from 1905-07-16 to 1905-07-18. The label with index
// 1 belongs to the second visible point, which moves to slot 2, so its key has to move as well.
test("on a date axis, the points of a line are at their dates and keep their labels", async () => {
  const label = `<c:dLbls><c:dLbl><c:idx val="1"/><c:showVal val="1"/></c:dLbl></c:dLbls>`;
  const line = series("Data!$B$2:$B$4", "Data!$A$2:$A$4").replace("<c:cat>", `${label}<c:cat>`);
  const model = await openChart(`<c:lineChart>${line}<c:axId val="1"/></c:lineChart>
    <c:dateAx><c:axId val="1"/><c:numFmt formatCode="yyyy\\-mm\\-dd" sourceLinked="0"/></c:dateAx>`);
  const { layers, labels, spansGaps } = buildChartRenderOptions(model, 0, 0)!.options;
  const [{ values, valueLabels }] = layers[0]!.series as any;
  expect([values, labels, spansGaps]).toEqual([[1, null, 0], ["1905-07-16", "1905-07-17", "1905-07-18"], true]);
  expect([valueLabels.usual, Object.keys(valueLabels.points)]).toEqual([undefined, ["2"]]);
});

// `hole` would be 0 if the group had no `holeSize` field, so the first case also covers a field
// that exists without its element.
test.each([
  ["", 0.5],
  ["<c:holeSize/>", 0.5],
  [`<c:holeSize val="75"/>`, 0.75],
])("a doughnut with the hole size %j has a hole of %s", async (size, hole) => {
  const model = await openChart(`<c:doughnutChart>${series("Data!$B$2:$B$5")}${size}</c:doughnutChart>`);
  expect(buildChartRenderOptions(model, 0, 0)!.options.hole).toBe(hole);
});

test("a scatter chart without a style has points but no lines", async () => {
  const ser = series("Data!$B$2:$B$5").replaceAll("c:val", "c:yVal");
  const model = await openChart(`<c:scatterChart>${ser}</c:scatterChart>`);
  expect(buildChartRenderOptions(model, 0, 0)!.options.layers[0]!.series[0]!.strokeWidth).toBe(0);
});

// Either setting is enough to bring back the line that the test above finds missing.
test.each([
  ["no markers", `<c:marker><c:symbol val="none"/></c:marker>`],
  ["a line of its own", `<c:spPr><a:ln><a:prstDash val="solid"/></a:ln></c:spPr>`],
])("a series with %s has a line in a scatter chart without a style", async (_, style) => {
  const ser = series("Data!$B$2:$B$5").replaceAll("c:val", "c:yVal").replace("<c:yVal>", `${style}<c:yVal>`);
  const model = await openChart(`<c:scatterChart>${ser}</c:scatterChart>`);
  expect(buildChartRenderOptions(model, 0, 0)!.options.layers[0]!.series[0]!.strokeWidth).toBeGreaterThan(0);
});

const WHITE = `<a:solidFill><a:srgbClr val="FFFFFF"/></a:solidFill>`;
const TYPES = ["col", "bar-stk", "line", "line-markers", "area", "pie", "doughnut", "scatter", "col-line"] as const;
// Nine types give 72 ordered pairs, since a type isn't paired with itself.
test.each(TYPES.flatMap((from) => TYPES.filter((to) => to !== from).map((to) => [from, to] as const)))(
  "the series of a chart keep their colours when its type changes to %s, then to %s and back",
  async (from, to) => {
    // These are an automatic colour, a darkened theme colour with a white border that must not be
    // taken for the fill, no fill, and a plain theme colour.
    const colors = [
      "",
      `<a:solidFill><a:schemeClr val="accent6"><a:lumMod val="50000"/></a:schemeClr></a:solidFill><a:ln>${WHITE}</a:ln>`,
      "<a:noFill/>",
      `<a:solidFill><a:schemeClr val="accent1"/></a:solidFill>`,
    ];
    // `c:idx` starts at 2 but `c:order` at 0, so an automatic colour that followed the order would
    // differ from the expected one.
    const all = colors.map((color, at) =>
      series("Data!$B$2:$B$5").replace(
        `<c:idx val="0"/>`,
        `<c:idx val="${at + 2}"/><c:order val="${at}"/><c:spPr>${color}</c:spPr>`,
      ),
    );
    const file = await openChart(`<c:barChart><c:barDir val="bar"/>${all.join("")}</c:barChart>`);
    const turn = (model: typeof file, type: ChartType) =>
      runOperation(model, (context) => setChartType(context, 0, 0, type))!.model;
    const first = turn(file, from);
    // Saving in between means that the colours have to survive in the file itself, not just in the
    // model.
    const other = await saveAndReopen(turn(first, to));
    const back = turn(other, from);
    const layersOf = (model: typeof file) => buildChartRenderOptions(model, 0, 0)!.options.layers;
    // Areas are translucent.
    const colorsOf = (model: typeof file) =>
      layersOf(model).flatMap((layer) => layer.series.map(({ color }) => color.replace(/b3$/, "")));
    // The first colour is the automatic one for index 2. Halving the luminance of accent6 gives
    // #385724, and no fill reads as fully transparent.
    expect(colorsOf(file)).toEqual(["#A5A5A5", "#385724", "#00000000", "#4472C4"]);
    for (const model of [first, other, back]) expect(colorsOf(model)).toEqual(colorsOf(file));
    // The comparison is with `first`, not `file`, because only `first` has the same chart type as
    // `back`.
    expect(layersOf(back)).toEqual(layersOf(first));
  },
);
