/*
 * Checks where a dragged fill ends when merged cells or data below limit it, with `undefined` for
 * too little space.
 */
import { fromA1Text, toA1Text } from "@zorvy/ranges";
import { expect, test } from "vitest";
import { openSheet } from "../testing/sheetFixtures.ts";
import { findFillRange } from "./findFillRange.ts";

// C1:C7 shrinks to C6, because a third repetition would need C7:C9 and C9 is taken. E2:E9 leaves a
// rest of 2 rows, which would cut E3:E4, so only 1 is kept.
test.each([
  ["A1:A3", "A1:A7", "A1:A7"],
  ["C1:C3", "C1:C7", "C1:C6"],
  ["C1:C3", "C1:C5", "C1:C5"],
  ["C4:C6", "C4:C8", undefined],
  ["C1:C1", "C1:C7", "C1:C7"],
  ["E2:E4", "E2:E8", "E2:E8"],
  ["E2:E4", "E2:E9", "E2:E8"],
  ["E2:E4", "E2:E5", "E2:E5"],
  ["E2:E4", "E1:E4", undefined],
  ["G1:I1", "G1:J1", undefined],
  ["G1:I1", "G1:L1", "G1:L1"],
  ["G1:I1", "G1:K1", "G1:K1"],
])("dragging the fill handle of %s over %s fills %s", async (source, target, filled) => {
  // A note below the third column, and merged cells in the others.
  const model = await openSheet('<row r="9"><c r="C9"><v>1</v></c></row>', {
    after: '<mergeCells><mergeCell ref="E3:E4"/><mergeCell ref="G1:H1"/></mergeCells>',
  });
  const range = findFillRange(model.worksheet[0]!, fromA1Text(source)!, fromA1Text(target)!);
  expect(range && toA1Text(range)).toBe(filled);
});
