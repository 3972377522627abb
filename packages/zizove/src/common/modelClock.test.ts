import { expect, test } from "vitest";
import { isQuietSince, lookNow, stampChange } from "./modelClock.ts";

test("something has changed for whoever has never looked, also before the first change", () => {
  expect(isQuietSince(0)).toBe(false);
  const seen = lookNow();
  expect(isQuietSince(seen)).toBe(true);
  stampChange();
  expect(isQuietSince(seen)).toBe(false);
});
