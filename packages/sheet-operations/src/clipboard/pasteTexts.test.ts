/*
 * Pastes uneven rows of texts over a merged range and checks the stored cells, shared strings and
 * merges, then a paste that would leave the sheet.
 */
import { expect, test } from "vitest";
import { cellFormatAt } from "../styles/cellFormat.ts";
import { answerOf, cellAt, edit, openSheet } from "../testing/sheetFixtures.ts";
import { pasteTexts } from "./pasteTexts.ts";

test("texts become what they are, and equal ones one shared string", async () => {
  const before = await openSheet(`<row r="3"><c r="C3"><v>9</v></c></row>`, {
    after: `<mergeCells><mergeCell ref="C3:D4"/></mergeCells>`,
  });
  // "1e999" looks like a number but isn't finite, so it stays text. The last row is padded to
  // three columns, which empties C3 and its 9.
  const rows = [
    [
      { text: "007", type: "s" },
      { text: "+.50", formatCode: "0%" },
      { text: "TRUE", type: "b" },
    ],
    [{ text: "1e999" }, { text: "=@A1:A2" }, { text: "=1+" }],
    [{ text: "1e999" }],
  ] as const;
  const model = edit(before, (context) => pasteTexts(context, cellAt("A1"), rows));
  const { sheetData, mergeCells } = model.worksheet[0]!;
  expect(sheetData.toJSON().row.flatMap(({ c }) => c)).toMatchObject([
    { t: "s", v: { v_: "0" } },
    { v: { v_: "0.5" } },
    { t: "b", v: { v_: "1" } },
    { t: "s", v: { v_: "1" } },
    { f: { v_: "_xlfn.SINGLE(A1:A2)" }, potentialImplicitIntersection: true },
    { f: { validation_: false }, v: { v_: "=1+" } },
    { t: "s", v: { v_: "1" } },
  ]);
  expect([[...model.sst.si], cellFormatAt(model, cellAt("B1")).formatCode, mergeCells.mergeCell]).toEqual([
    ["007", "1e999"],
    "0%",
    [],
  ]);
  // Three columns from XFC would need one beyond XFD, the last column.
  expect(answerOf(before, (context) => pasteTexts(context, cellAt("XFC1"), rows))).toMatchObject({
    error: "paste-leaves-sheet",
  });
});
