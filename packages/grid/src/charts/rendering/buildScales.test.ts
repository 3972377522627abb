/*
 * Checks where buildScales places axes and how it labels dates, with charts read from XML. The
 * first test varies how both axes of a column chart cross, and the second calls the tick callback
 * of a scatter chart's x axis directly.
 */
import { expect, test } from "vitest";
import { buildChartRenderOptions } from "../reading/buildChartRenderOptions.ts";
import { openChart } from "../testing/openChart.ts";
import { buildScales } from "./buildScales.ts";

/** Columns with the values -3 and 0, or 1 and 0. */
const [MIXED, POSITIVE] = ["C", "B"];

// Crossing at the maximum means top and right, but bottom and left once both axes are reversed,
// because the maximum is then at the opposite end.
test.each([
  ["at zero", MIXED, "autoZero", "", "autoZero", "", { y: -1 }, "left"],
  ["at the smallest of positive values", POSITIVE, "autoZero", "", "autoZero", "", "bottom", "left"],
  [
    "at zero, with labels below all values",
    MIXED,
    "autoZero",
    '<c:tickLblPos val="low"/>',
    "autoZero",
    "",
    "bottom",
    "left",
  ],
  ["at the ends", MIXED, "max", "", "max", "", "top", "right"],
  ["at the ends of reversed axes", MIXED, "max", "", "max", "maxMin", "bottom", "left"],
])("axes cross %s", async (_, column, categories, labels, values, orientation, x, y) => {
  const scaling = orientation && `<c:scaling><c:orientation val="${orientation}"/></c:scaling>`;
  // An object as the expected position replaces the keyword of the row by a crossing at -1. This
  // lies between the values -3 and 0, so the axis stays inside the plot.
  const crossing = typeof x === "object" ? `<c:crossesAt val="-1"/>` : `<c:crosses val="${categories}"/>`;
  const model = await openChart(`<c:barChart><c:barDir val="col"/>
      <c:ser><c:val><c:numRef><c:f>Data!$${column}$2:$${column}$5</c:f></c:numRef></c:val></c:ser>
      <c:axId val="1"/><c:axId val="2"/></c:barChart>
    <c:catAx><c:axId val="1"/>${scaling}${labels}<c:crossAx val="2"/>${crossing}</c:catAx>
    <c:valAx><c:axId val="2"/>${scaling}<c:crossAx val="1"/><c:crosses val="${values}"/></c:valAx>`);
  const { options } = buildChartRenderOptions(model, 0, 0)!;
  expect(buildScales(options, { width: 400, height: 300 })).toMatchObject({ x: { position: x }, y: { position: y } });
});

test("the axis of a scatter chart over dates shows dates", async () => {
  // The axis has no format of its own, so the one cached with the x values has to reach the ticks.
  const dates = `<c:numCache><c:formatCode>yyyy\\-mm</c:formatCode><c:ptCount val="1"/>
    <c:pt idx="0"><c:v>46000</c:v></c:pt></c:numCache>`;
  const model =
    await openChart(`<c:scatterChart><c:ser><c:xVal><c:numRef><c:f>[1]A!$A$1</c:f>${dates}</c:numRef></c:xVal>
    <c:yVal><c:numRef><c:f>Data!$B$2</c:f></c:numRef></c:yVal></c:ser></c:scatterChart>`);
  const { x } = buildScales(buildChartRenderOptions(model, 0, 0)!.options, { width: 400, height: 300 }) as any;
  // Counted in days from 1900, 46000 is a day in December 2025.
  expect(x.ticks.callback(46000)).toBe("2025-12");
});
