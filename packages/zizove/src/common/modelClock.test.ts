import { expect, test } from "vitest";
import { isQuietSince, lookNow, stampChange } from "./modelClock.ts";

test("`isQuietSince(0)` is false, even before the first change", () => {
  expect(isQuietSince(0)).toBe(false);
  const seen = lookNow();
  expect(isQuietSince(seen)).toBe(true);
  stampChange();
  expect(isQuietSince(seen)).toBe(false);
});
