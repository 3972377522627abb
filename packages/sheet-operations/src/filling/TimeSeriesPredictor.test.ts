/*
 * Feeds hours to a predictor as fractions of a day and checks the strings it returns.
 */
import { expect, test } from "vitest";
import { TimeSeriesPredictor } from "./TimeSeriesPredictor.ts";

test.each([
  [[8, 9, 10], true, [11, 12, 15]],
  [[8], true, [9, 10, 11]],
  [[1], false, [0, 23, 22]],
  [[8, 9, 11], true, []],
  [[8, 8], true, []],
  [[], true, []],
])("the hours %j (forwards: %s) are continued", (hours, isForwards, next) => {
  const predictor = new TimeSeriesPredictor(isForwards);
  for (const hour of hours) predictor.addValue(hour / 24);
  // The third call doesn't advance the index: 8 + (1 + 2 * 3) = 15.
  expect([1, 1, 2].flatMap((repeat) => predictor.predict(repeat) ?? [])).toEqual(next.map((hour) => `${hour / 24}`));
});
