/*
 * Checks fitTrendline with points taken from known curves, which the fitted line has to reproduce,
 * and with short inputs whose results are exact or empty.
 */
import { expect, test } from "vitest";
import type { Trendline } from "../reading/readTrendlines.ts";
import { fitTrendline } from "./fitTrendline.ts";

const style = { name: "", color: "#000000", width: 1, isDashed: false, order: 2, period: 2, forward: 1, backward: 0 };

test.each<[Trendline["type"], (x: number) => number]>([
  ["linear", (x) => 2 * x - 1],
  ["poly", (x) => x * x - 40 * x],
  ["exp", (x) => 3 * Math.exp(x / 2)],
  ["log", (x) => 2 + Math.log(x)],
  ["power", (x) => 3 * x ** 1.5],
])("a %s trend line passes through values of its kind, and continues after them", (type, valueAt) => {
  const line = fitTrendline(
    [1, 2, 4, 7].map((x) => [x, valueAt(x)]),
    { ...style, type },
  );
  // The line starts at the first x and ends at 7 + 1 = 8, because forward is 1.
  expect([line[0]![0], line.at(-1)![0]]).toEqual([1, 8]);
  for (const [x, y] of line) expect(y).toBeCloseTo(valueAt(x), 6);
});

test("a moving average begins at the first complete period, and too few values have no trend line", () => {
  const points = [3, 5, 10].map((y, x) => [x, y] as const);
  // With a period of 2, the averages are (3 + 5) / 2 = 4 and (5 + 10) / 2 = 7.5, each at the later
  // x.
  expect(fitTrendline(points, { ...style, type: "movingAvg" })).toEqual([
    [1, 4],
    [2, 7.5],
  ]);
  expect(fitTrendline([[1, 2]], { ...style, type: "linear" })).toEqual([]);
  // An exponential curve never reaches 0, so one such value leaves no line.
  expect(fitTrendline([...points, [3, 0]], { ...style, type: "exp" })).toEqual([]);
});
