/*
 * Joins several copied ranges in a small sheet, checking both the range reported as filled and the
 * cells that result, with the sources sorted before each paste.
 */
import { rangeOf, toA1Text } from "@zorvy/ranges";
import { expect, test } from "vitest";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { at, contentsOf, edit, openSheet, resultOf } from "../testing/sheetFixtures.ts";
import { buildClipboardRange } from "./buildClipboardRange.ts";
import { orderAlignedRanges, pasteRanges } from "./pasteRanges.ts";

const cell = (number: number) => `<c><v>${number}</v></c>`;
const SHEET = [1, 2, 3].map((row) => `<row>${cell(row)}${cell(row * 10)}${cell(row * 100)}</row>`).join("");

const paste = (from: string, to: string) => (context: InstructionContext) =>
  pasteRanges(orderAlignedRanges(from.split(" ").map(at))!, at(to), (srcPath, dstPath) =>
    buildClipboardRange(context, srcPath, dstPath),
  );

// Joining follows sheet order, not selection order: A3:B3 is listed first, yet A1:B1 lands in row
// 1. Whole rows pasted at A5 fill rows 5 and 6, leaving D1:E3 empty.
test.each([
  ["A3:B3 A1:B1", "D1:F9", "D1:E2", ["1 10", "3 30", ". ."]],
  ["A1:A3 C1:C3", "D1", "D1:E3", ["1 100", "2 200", "3 300"]],
  ["1:1 3:3", "A5", "5:6", [". .", ". .", ". ."]],
])("the ranges %s are joined at %s", async (from, to, filled, contents) => {
  const model = await openSheet(SHEET);
  const answer = resultOf(model, paste(from, to));
  expect(answer.ok && toA1Text(rangeOf(answer.payload))).toBe(filled);
  expect(contentsOf(edit(model, paste(from, to)), "D1:E3")).toEqual(contents);
});

// A1 goes to A2 and A3 to A3, so the filled range A2:A3 covers a source.
test("copied ranges can't be pasted onto themselves", async () => {
  expect(resultOf(await openSheet(SHEET), paste("A1 A3", "A2"))).toMatchObject({ error: "selections-overlap" });
});
