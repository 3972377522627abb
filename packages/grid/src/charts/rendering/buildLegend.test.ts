/*
 * Checks the symbols, names and order of legend entries, from chart XML through the render options
 * to the label callback. The ruler and the locale are set before the charts are opened, because
 * entries are trimmed to a measured width and an unnamed trend line gets a generated English name.
 */
import { fontRuler } from "@zorvy/graphics";
import { FileRuler } from "@zorvy/graphics/testing";
import { setLocale } from "@zorvy/i18n";
import { service } from "@zorvy/signals";
import { beforeAll, expect, test } from "vitest";
import { buildChartRenderOptions } from "../reading/buildChartRenderOptions.ts";
import { openChart } from "../testing/openChart.ts";
import { buildLegend } from "./buildLegend.ts";

beforeAll(() => {
  service.override(fontRuler, FileRuler);
  setLocale("en");
});

// Deleted entries count series first: Sales is 0, Costs 1 and Goal 2, although Goal belongs to
// Sales.
test.each([
  ["", ["rect Sales", "rect Costs", "line Goal", "line Linear trend (Sales)"]],
  [
    `<c:legendEntry><c:idx val="2"/><c:delete val="1"/></c:legendEntry>`,
    ["rect Sales", "rect Costs", "line Linear trend (Sales)"],
  ],
])("the legend lists trend lines after all series, except for deleted entries: %s", async (entries, expected) => {
  const series = (column: string, inside = "") =>
    `<c:ser><c:tx><c:strRef><c:f>Data!$${column}$1</c:f></c:strRef></c:tx>${inside}
      <c:val><c:numRef><c:f>Data!$${column}$2:$${column}$4</c:f></c:numRef></c:val></c:ser>`;
  // The second trend line has no name, so its expected text is generated from its type and series.
  const trendlines = `<c:trendline><c:name>Goal</c:name></c:trendline><c:trendline/>`;
  const model = await openChart(
    `<c:barChart><c:barDir val="col"/>${series("B", trendlines)}${series("C")}</c:barChart>`,
    `<c:legend>${entries}</c:legend>`,
  );
  const { options } = buildChartRenderOptions(model, 0, 0)!;
  const { labels } = buildLegend(options, [], { width: 900, height: 300, pixelRatio: 1 });
  expect(labels?.generateLabels().map(({ text, pointStyle }) => `${pointStyle} ${text}`)).toEqual(expected);
});
