/*
 * Pins down when a timestamp counts as outdated, on the clock's module-wide state.
 */
import { expect, test } from "vitest";
import { isUnchangedSince, recordChange, takeTimestamp } from "./modelClock.ts";

test("`isUnchangedSince(0)` is false, even before the first change", () => {
  expect(isUnchangedSince(0)).toBe(false);
  const seen = takeTimestamp();
  expect(isUnchangedSince(seen)).toBe(true);
  // Stamped 2, since taking `seen` = 1 raised the clock.
  recordChange();
  expect(isUnchangedSince(seen)).toBe(false);
});
