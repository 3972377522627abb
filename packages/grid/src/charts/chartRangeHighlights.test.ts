/*
 * Checks which ranges are highlighted while a chart is edited, and in which colours. Each case
 * pairs the XML of a plot area with an editing state, and the resulting highlights are flattened
 * into one string for comparison.
 */
import { fromA1Text, type RangePath, toA1Text } from "@zorvy/ranges";
import { expect, test } from "vitest";
import { type ChartEditing, chartRangeHighlights } from "./chartRangeHighlights.ts";
import { openChart } from "./testing/openChart.ts";

const at = (text: string, sheet = 0): RangePath => [sheet, ...fromA1Text(text)!];
/**
 * The name is in row 1 and the values are in rows 2 to 5 of the given column, while the categories
 * in column A are shared. Adjacent columns let the names appear as one range, B1:C1.
 */
const series = (idx: number, column: string, color: string) => `<c:ser><c:idx val="${idx}"/><c:order val="${idx}"/>
  <c:tx><c:strRef><c:f>Data!$${column}$1</c:f></c:strRef></c:tx>
  <c:spPr><a:solidFill><a:srgbClr val="${color}"/></a:solidFill></c:spPr>
  <c:cat><c:strRef><c:f>Data!$A$2:$A$5</c:f></c:strRef></c:cat>
  <c:val><c:numRef><c:f>Data!$${column}$2:$${column}$5</c:f></c:numRef></c:val></c:ser>`;
const TWO = series(0, "B", "FF0000") + series(1, "C", "00FF00");
const COLUMNS = `<c:barChart><c:barDir val="col"/>${TWO}</c:barChart>`;

// Points count only the rows that are shown: row 3 is left out, so point 1 is C4 and the pie has
// no slice for B3. The pie also drops the fill of its series, so that its slices get differing
// colours.
test.each<[string, string, Partial<ChartEditing>, string]>([
  [
    "everything that it reads",
    COLUMNS,
    {},
    "data B2:B5 #FF0000, data C2:C5 #00FF00, series-labels B1:C1, cat-labels A2:A5",
  ],
  [
    "a point under the pointer",
    COLUMNS,
    { hovered: { series: 1, point: 1 } },
    "data B2:B5 #FF0000, data C2:C5 #00FF00, hovered-data-point C4 #00FF00, series-labels B1:C1, cat-labels A2:A5",
  ],
  [
    "an edited series",
    COLUMNS,
    { seriesData: { idx: 1, path: at("C2:C3") } },
    "data B2:B5 #FF0000, edited-range C2:C3 #00FF00, series-labels B1:C1, cat-labels A2:A5",
  ],
  [
    "an edited name",
    COLUMNS,
    { seriesName: { idx: 0, path: at("D1") } },
    "data B2:B5 #FF0000, data C2:C5 #00FF00, edited-range D1, series-labels C1, cat-labels A2:A5",
  ],
  [
    "no categories if they are on another sheet",
    COLUMNS,
    { catRange: at("A1:A4", 1) },
    "data B2:B5 #FF0000, data C2:C5 #00FF00, series-labels B1:C1",
  ],
  ["only its new full range", COLUMNS, { fullRange: [at("A1:B2"), at("A1:B2", 1)] }, "edited-range A1:B2"],
  ["nothing while its full range is empty", COLUMNS, { fullRange: [] }, ""],
  [
    "the slices of a pie except for a hidden row",
    `<c:pieChart>${TWO.replace(/<c:spPr>.*?<\/c:spPr>/gs, "")}</c:pieChart>`,
    {},
    "data B2 #4472C4, data B4 #ED7D31, data B5 #A5A5A5, series-labels B1, cat-labels A2:A5",
  ],
])("an edited chart highlights %s", async (_, plotArea, editing, expected) => {
  const model = await openChart(plotArea);
  const highlights = chartRangeHighlights(model, 0, { sheet: 0, anchorIndex: 0, ...editing });
  // The sheet of a path is dropped, so the expected text covers only type, range and colour.
  // Highlights without a colour end after their range.
  const descriptions = highlights.map(({ type, path: [, ...range], color = "" }) =>
    `${type} ${toA1Text(range)} ${color}`.trim(),
  );
  // Joining makes the order count too, and an empty list becomes the empty string that one case
  // expects.
  expect(descriptions.join(", ")).toBe(expected);
});
