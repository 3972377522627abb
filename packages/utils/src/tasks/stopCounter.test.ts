/*
 * Writes each operation as "S" for a requested pause or "." for none, so that one string shows
 * where the counter starts again.
 */
import { afterEach, expect, it, vi } from "vitest";
import { stopCounter } from "./stopCounter.ts";

afterEach(() => {
  vi.restoreAllMocks();
});

const stops = (counter: { incStopCounter(): boolean }, operations: number) =>
  Array.from({ length: operations }, () => (counter.incStopCounter() ? "S" : ".")).join("");

it("stops after a number of operations", () => {
  const observeStop = vi.fn(() => {
    throw new Error("ignored");
  });
  expect(stops(stopCounter(3, { observeStop }), 7)).toBe("..S..S.");
  expect(observeStop).toHaveBeenLastCalledWith({ operationCount: 3, elapsedMilliseconds: 0, reason: "count" });
  // A remainder by 0 is NaN, so the count never requests a pause.
  expect(stops(stopCounter(0), 7)).toBe(".......");
});

it("stops after a time, whichever comes first", () => {
  let clock = 0;
  vi.spyOn(performance, "now").mockImplementation(() => clock++);
  // Each operation reads the clock once: 0, 1, 2, 3. The fourth reaches 3 ms before the count
  // reaches 5.
  expect(stops(stopCounter(5, { maximumDurationMilliseconds: 3 }), 9)).toBe("...S...S.");
  expect(stops(stopCounter(2, { maximumDurationMilliseconds: 3 }), 5)).toBe(".S.S.");
});
