/*
 * Checks rounding to steps and the derived length ratios.
 */
import { expect, it } from "vitest";
import { roundToNearestStep, roundToStep } from "./roundToStep.ts";
import { unitRatios } from "./unitRatios.ts";

it("rounds to multiples of a step", () => {
  // The sum is 0.30000000000000004; it rounds to 3 steps, and `toFixed(9)` drops the error that
  // multiplying by 0.1 brings back.
  expect(roundToStep(0.1 + 0.2, 0.1)).toBe(0.3);
  expect([roundToStep(7, 5, "floor"), roundToStep(7, 5, "ceil"), roundToNearestStep(2.5)]).toEqual([5, 10, 3]);
});

it("keeps the full precision of unit ratios", () => {
  expect(unitRatios).toMatchObject({
    pointsPerMillimeter: 2.8346456692913384,
    pixelsPerCentimeter: 37.795275590551185,
    pixelsPerMillimeter: 3.7795275590551185,
  });
});
