/*
 * Checks which paper a job gets from the sizes of its chosen pages.
 */
import { expect, test } from "vitest";
import { printOptions } from "./printOptions.ts";

const sizes = [
  [612, 792],
  [595.3, 841.9],
  [842, 595],
  [283.5, 425.2],
];
const pages = sizes.map(([width, height]) => ({ width: width!, height: height! }));

// Pages 1 to 4 count as Letter once, A4 twice and custom once, so A4 wins.
test.each([
  [1, 1, "Letter"],
  [3, 3, "A4"],
  [1, 4, "A4"],
  [4, 4, "Custom.100x150mm"],
])("pages %i to %i are printed on %s", (first, last, media) => {
  const choice = { printer: "", copies: 1, sides: "one-sided", sizing: "actualSize" } as const;
  expect(printOptions({ ...choice, ranges: [[first, last]] }, pages).media).toBe(media);
});
