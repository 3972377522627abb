/*
 * Checks which strings `formatVersionTimes` yields for two versions within one minute and for two
 * in neighbouring minutes.
 */
import { expect, test } from "vitest";
import { formatVersionTimes } from "./messages.ts";

test("the times of two versions from the same minute include seconds", () => {
  const at = (minute: number, second: number) => new Date(2026, 4, 12, 9, minute, second).getTime();
  const timesOf = (createdAt: number, savedAt: number) => Object.values(formatVersionTimes({ createdAt, savedAt }));
  expect(timesOf(at(5, 40), at(5, 20))).toEqual(["12.05.2026, 09:05:40", "12.05.2026, 09:05:20"]);
  // Only 40 seconds apart, but the minutes differ.
  expect(timesOf(at(6, 0), at(5, 20))).toEqual(["12.05.2026, 09:06", "12.05.2026, 09:05"]);
});
