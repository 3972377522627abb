/*
 * Runs three clearing functions over a whole sheet and compares the remaining values, own styles
 * and merges with the expected ones. The filtered-out row is the only one that keeps both its
 * value and its style in all three cases.
 */
import { WHOLE_SHEET } from "@zorvy/ranges";
import { expect, test } from "vitest";
import { styleAt } from "../styles/cellFormat.ts";
import { contentsOf, edit, FILTER_XML, mapCells, openSheet } from "../testing/sheetFixtures.ts";
import { clearAll, clearContents, clearFormats } from "./clearCells.ts";

const styles = "<cellXfs><xf/><xf numFmtId='9'/><xf numFmtId='14'/></cellXfs>";

test.each([
  ["clearContents", clearContents, [".", ".", "3", "."], ["1", "1", "1", "2"], 1],
  ["clearFormats", clearFormats, ["1", "2", "3", "."], [".", ".", "1", "."], 0],
  ["clearAll", clearAll, [".", ".", "3", "."], [".", ".", "1", "."], 0],
])("`%s` on the whole sheet skips filtered-out rows", async (_, clear, contents, ownStyles, merges) => {
  const rows = [1, 2, 3].map((value) => `<row hidden="${+(value === 3)}"><c s="1"><v>${value}</v></c></row>`).join("");
  const after = `${FILTER_XML}<mergeCells><mergeCell ref="A1:B1"/></mergeCells>`;
  // Column A has style 2 and A4 has no cell, so A4 shows what happens to the column's format: it
  // reads "2" after `clearContents` and "." after the other two.
  const before = await openSheet(rows, { styles, after, before: `<cols><col min="1" max="1" style="2"/></cols>` });
  const model = edit(before, (context) => clear(context, [[0, ...WHOLE_SHEET]]));
  expect(contentsOf(model, "A1:A4")).toEqual(contents);
  expect(mapCells("A1:A4", ([, row, col]) => styleAt(model.worksheet[0]!, row, col))).toEqual(ownStyles);
  expect(model.worksheet[0]!.mergeCells.mergeCell).toHaveLength(merges);
});
