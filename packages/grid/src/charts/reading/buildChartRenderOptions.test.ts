import { setLocale } from "@zorvy/i18n";
import { beforeAll, expect, test } from "vitest";
import { openChart } from "../testing/openChart.ts";
import { buildChartRenderOptions } from "./buildChartRenderOptions.ts";

const cache = `<c:numCache><c:ptCount val="3"/><c:pt idx="0"><c:v>7</c:v></c:pt><c:pt idx="2"><c:v>9</c:v></c:pt></c:numCache>`;
const series = (values: string, categories = "") => `<c:ser><c:idx val="0"/>
  ${categories && `<c:cat><c:strRef><c:f>${categories}</c:f></c:strRef></c:cat>`}
  <c:val><c:numRef><c:f>${values}</c:f>${cache}</c:numRef></c:val></c:ser>`;

beforeAll(() => setLocale("en"));

test.each([
  [
    "hidden rows are left out, and texts count as 0",
    series("Data!$B$2:$B$5", "Data!$A$2:$A$5"),
    "",
    [1, 0, 1],
    ["2024", "2026", "a b"],
  ],
  [
    "hidden rows are shown where the file says so",
    series("$C$2:$C$5"),
    `<c:plotVisOnly val="0"/>`,
    [-3, 4, null, 0],
    [],
  ],
  [
    "an empty cell is a gap where the file says so",
    series("Data!$C$2:$C$5"),
    `<c:dispBlanksAs val="gap"/>`,
    [-3, null, null],
    [],
  ],
  ["whole columns end with the sheet", series("Data!$B:$B"), "", [0, 1, 0, 1], []],
  ["several ranges follow each other", series("(Data!$B$2,Data!$B$5)"), "", [1, 1], []],
  ["a name stands for its cells", series("[0]!Sales"), "", [1, 0, 1], []],
  ["a name stands for the data of a table's column", series("[0]!Costs"), "", [-3, null, 0], []],
  ["the headers of a table are no data", series("[0]!Titles"), "", [7, null, 9], []],
  ["another file's cells have their last values", series("[1]Data!$B$2:$B$4"), "", [7, null, 9], []],
  ["a sheet that is unknown has them too", series("Gone!$B$2:$B$4"), "", [7, null, 9], []],
])("%s", async (_, ser, around, values, labels) => {
  const model = await openChart(`<c:barChart><c:barDir val="col"/>${ser}</c:barChart>`, around);
  const { layers, labels: read } = buildChartRenderOptions(model, 0, 0)!.options;
  expect([layers[0]!.series[0]!.values, read]).toEqual([values, labels]);
});

test("a range as large as the sheet is read in no time", async () => {
  const model = await openChart(
    `<c:lineChart>${series("Data!$A$1:$XFD$1048576", "Data!$A$1:$XFD$1048576")}</c:lineChart>`,
  );
  expect(buildChartRenderOptions(model, 0, 0)!.options.layers[0]!.series[0]!.values.length).toBe(4);
});

test("a long list is thinned out to its end, with its peaks and their own labels", async () => {
  const rows = Array.from({ length: 100_000 }, (_, at) => ({
    value: at === 70_001 ? 500 : at === 99_998 ? -9 : 1,
    at,
  }));
  const other = rows.map(({ value, at }) => `<row><c><v>${at + 1}</v></c><c><v>${value}</v></c></row>`).join("");
  // Without categories the points have their numbers.
  for (const categories of ["Other!$A:$A", ""]) {
    const model = await openChart(`<c:lineChart>${series("Other!$B:$B", categories)}</c:lineChart>`, "", { other });
    const { layers, labels } = buildChartRenderOptions(model, 0, 0)!.options;
    const { values } = layers[0]!.series[0]!;
    expect(values.length).toBeLessThan(32_001);
    expect(values.flatMap((value, at) => (value === 1 ? [] : [`${labels[at]}: ${value}`]))).toEqual([
      "70002: 500",
      "99999: -9",
    ]);
  }
});

test("a title that shows a cell names that among the cells to follow", async () => {
  const title = `<c:title><c:tx><c:strRef><c:f>Data!$B$1</c:f></c:strRef></c:tx></c:title>`;
  const axis = `<c:valAx><c:axId val="1"/>${title.replace("$B$1", "$C$1")}</c:valAx>`;
  const model = await openChart(
    `<c:lineChart>${series("Data!$B$2:$B$5")}<c:axId val="1"/></c:lineChart>${axis}`,
    title,
  );
  const { options, paths } = buildChartRenderOptions(model, 0, 0)!;
  expect([options.title?.text, options.layers[0]!.categoryAxis?.title?.text]).toEqual(["Sales", "Costs"]);
  expect(paths).toEqual(
    expect.arrayContaining([
      [0, 0, 1, 0, 1],
      [0, 0, 2, 0, 2],
    ]),
  );
});

test.each([
  ["the name of the only series", "<c:title/>", 1, "Sales"],
  ["that name without a title, too", "", 1, "Sales"],
  ["what it is, over several series", "<c:title/>", 2, "Chart Title"],
  ["nothing over several series without a title", "", 2, undefined],
  ["nothing where the text is empty", "<c:title><c:tx><c:rich><a:p/></c:rich></c:tx></c:title>", 1, undefined],
  ["nothing where it was deleted", `<c:autoTitleDeleted val="1"/>`, 1, undefined],
])("a title without a text is %s", async (_, title, count, expected) => {
  const named = series("Data!$B$2:$B$5").replace(
    "<c:val>",
    "<c:tx><c:strRef><c:f>Data!$B$1</c:f></c:strRef></c:tx><c:val>",
  );
  const axis = `<c:valAx><c:axId val="1"/><c:title/></c:valAx>`;
  const model = await openChart(`<c:lineChart>${named.repeat(count)}<c:axId val="1"/></c:lineChart>${axis}`, title);
  const { options } = buildChartRenderOptions(model, 0, 0)!;
  expect([options.title?.text, options.layers[0]!.categoryAxis?.title?.text]).toEqual([expected, "Axis Title"]);
});

test("a chart whose cells are gone has no series, and one of an unknown kind isn't drawn", async () => {
  const lost = await openChart(`<c:lineChart>${series("Data!#REF!")}</c:lineChart>`);
  expect(buildChartRenderOptions(lost, 0, 0)!.options.layers).toEqual([]);
  const solid = await openChart(`<c:bar3DChart>${series("Data!$B$2:$B$5")}</c:bar3DChart>`);
  expect([buildChartRenderOptions(solid, 0, 0), buildChartRenderOptions(solid, 1, 3)]).toEqual([undefined, undefined]);
});

test.each([
  [`<c:xVal><c:numRef><c:f>Data!$A$2:$A$4</c:f></c:numRef></c:xVal>`, [2024, 2026]],
  [`<c:xVal><c:strRef><c:f>Data!$A$3:$A$5</c:f></c:strRef></c:xVal>`, [1, 3]],
  ["", [1, 3]],
])("the points of a scatter chart stand at their numbers, or else in a row", async (xVal, expected) => {
  const ser = `<c:ser>${xVal}<c:yVal><c:numRef><c:f>Data!$C$2:$C$4</c:f></c:numRef></c:yVal></c:ser>`;
  const model = await openChart(`<c:scatterChart>${ser}</c:scatterChart>`);
  const [{ series: read }] = buildChartRenderOptions(model, 0, 0)!.options.layers as any;
  expect([read[0].xValues, read[0].values]).toEqual([expected, [-3, null]]);
});

test.each([
  ["ends at a missing value", "gap", [2]],
  ["goes on over a missing value where the file says so", "span", undefined],
])("on an axis for dates a line goes on over days without a point, and %s", async (_, blanks, breaks) => {
  const model = await openChart(
    `<c:lineChart>${series("Data!$C$2:$C$4", "Data!$A$2:$A$4")}<c:axId val="1"/></c:lineChart>
      <c:dateAx><c:axId val="1"/></c:dateAx>`,
    `<c:dispBlanksAs val="${blanks}"/>`,
  );
  const { layers, spansGaps } = buildChartRenderOptions(model, 0, 0)!.options;
  const [line] = layers[0]!.series;
  expect([line!.values, line!.breaks, spansGaps]).toEqual([[-3, null, null], breaks, true]);
});

test("on an axis for dates the points of a line stand at their dates, with their own labels", async () => {
  const label = `<c:dLbls><c:dLbl><c:idx val="1"/><c:showVal val="1"/></c:dLbl></c:dLbls>`;
  const line = series("Data!$B$2:$B$4", "Data!$A$2:$A$4").replace("<c:cat>", `${label}<c:cat>`);
  const model = await openChart(`<c:lineChart>${line}<c:axId val="1"/></c:lineChart>
    <c:dateAx><c:axId val="1"/><c:numFmt formatCode="yyyy\\-mm\\-dd" sourceLinked="0"/></c:dateAx>`);
  const { layers, labels, spansGaps } = buildChartRenderOptions(model, 0, 0)!.options;
  const [{ values, valueLabels }] = layers[0]!.series as any;
  expect([values, labels, spansGaps]).toEqual([[1, null, 0], ["1905-07-16", "1905-07-17", "1905-07-18"], true]);
  expect([valueLabels.usual, Object.keys(valueLabels.points)]).toEqual([undefined, ["2"]]);
});

test.each([
  ["", 0.5],
  ["<c:holeSize/>", 0.5],
  [`<c:holeSize val="75"/>`, 0.75],
])("a doughnut with %j has a hole of %s", async (size, hole) => {
  const model = await openChart(`<c:doughnutChart>${series("Data!$B$2:$B$5")}${size}</c:doughnutChart>`);
  expect(buildChartRenderOptions(model, 0, 0)!.options.hole).toBe(hole);
});

test("a scatter chart that names no style has points without lines", async () => {
  const ser = series("Data!$B$2:$B$5").replaceAll("c:val", "c:yVal");
  const model = await openChart(`<c:scatterChart>${ser}</c:scatterChart>`);
  expect(buildChartRenderOptions(model, 0, 0)!.options.layers[0]!.series[0]!.strokeWidth).toBe(0);
});

test.each([
  ["no markers", `<c:marker><c:symbol val="none"/></c:marker>`],
  ["a line of its own", `<c:spPr><a:ln><a:prstDash val="solid"/></a:ln></c:spPr>`],
])("a series with %s is drawn as a line in a scatter chart that names no style", async (_, look) => {
  const ser = series("Data!$B$2:$B$5").replaceAll("c:val", "c:yVal").replace("<c:yVal>", `${look}<c:yVal>`);
  const model = await openChart(`<c:scatterChart>${ser}</c:scatterChart>`);
  expect(buildChartRenderOptions(model, 0, 0)!.options.layers[0]!.series[0]!.strokeWidth).toBeGreaterThan(0);
});
