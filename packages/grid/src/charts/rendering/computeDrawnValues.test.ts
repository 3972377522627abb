/*
 * Checks which combinations of layer type and grouping turn values into shares, running sums or
 * both.
 */
import { expect, test } from "vitest";
import type { ChartLayerOptions } from "../reading/readLayer.ts";
import { computeDrawnValues } from "./computeDrawnValues.ts";

/**
 * Each row is a series. The absolute values add up to 10 and 8 per category, so 6 becomes the
 * share 0.75, or 0.5 after adding -0.25 for a line.
 */
const VALUES = [
  [5, -2],
  [-3, null],
  [2, 6],
];

test.each([
  ["line", "stacked", [5, -2], [2, null], [4, 4]],
  ["area", "stacked", [5, -2], [2, null], [4, 4]],
  ["line", "percentStacked", [0.5, -0.25], [0.2, null], [0.4, 0.5]],
  ["col", "percentStacked", [0.5, -0.25], [-0.3, null], [0.2, 0.75]],
  ["col", "stacked", ...VALUES],
  ["line", undefined, ...VALUES],
])("%s series that are %s have their values where they are drawn", (type, grouping, ...expected) => {
  const layer = { type, grouping, series: VALUES.map((values) => ({ values })) } as unknown as ChartLayerOptions;
  const rounded = computeDrawnValues(layer).map((values) =>
    values.map((value) => value && Math.round(value * 100) / 100),
  );
  expect(rounded).toEqual(expected);
});
