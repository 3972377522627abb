// @vitest-environment happy-dom
import { viewport } from "@zorvy/graphics";
import { expect, test } from "vitest";
import { contentAlignment } from "./ContentAlignment.ts";

test("pages are centred if there is enough space on their left", () => {
  viewport.viewport.setValue({ width: 1000 });
  viewport.activePane.setContentSize({ width: 800, height: 10_000 });
  contentAlignment.setDefaultLeftOffset(40);
  // Centring leaves (1000 - 800) / 2 = 100 pixels on the left. An offset of 40 needs 60 with the
  // padding, which fits; an offset of 90 needs 110, so the pages move to the left.
  expect([contentAlignment.align, contentAlignment.left]).toEqual(["center", 100]);
  contentAlignment.setMinLeftOffset(90);
  expect([contentAlignment.align, contentAlignment.left]).toEqual(["left", 110]);
});
