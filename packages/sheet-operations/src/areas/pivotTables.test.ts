/*
 * Checks which edits are refused because they would change part of a pivot table, and which go
 * through. Each case pairs a description and the expected verdict with an operation that waits for
 * its context. One shared body runs the operation on the workbook opened here and looks only at
 * the error it answers with.
 */
import { openWorkbook } from "@zorvy/workbook/testing";
import { expect, test } from "vitest";
import { clearContents } from "../clearing/clearCells.ts";
import { buildClipboardRange } from "../clipboard/buildClipboardRange.ts";
import { pasteSpecial } from "../clipboard/pasteSpecial.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { setFill } from "../formats/setFill.ts";
import { at, cellAt, resultOf } from "../testing/sheetFixtures.ts";
import { setCellValues, setCellValueWithType } from "../values/setCellValues.ts";

/**
 * The second table has three filters in a block two rows high and two wide, above G6 with row 5
 * between. One place of the block stays empty, so K3 belongs to a filter and K4 doesn't.
 */
const workbook = await openWorkbook({
  sheets: { A: "<sheetData><row><c r='A1'><v>1</v></c><c r='C1'><v>2</v></c><c r='C2'><v>3</v></c></row></sheetData>" },
  parts: {
    "xl/pivotTables/pivotTable1.xml": {
      content: '<pivotTableDefinition cacheId="1"><location ref="C1:D2"/></pivotTableDefinition>',
      type: "pivotTable",
      from: "xl/worksheets/sheet1.xml",
    },
    "xl/pivotTables/pivotTable2.xml": {
      content: `<pivotTableDefinition cacheId="1"><location ref="G6:H8" rowPageCount="2" colPageCount="2"/>
        <pageFields><pageField fld="0"/><pageField fld="1"/><pageField fld="2"/></pageFields></pivotTableDefinition>`,
      type: "pivotTable",
      from: "xl/worksheets/sheet1.xml",
    },
  },
});
const cut = (from: string, to: string) => (context: InstructionContext) =>
  buildClipboardRange(context, at(from), at(to), { cut: true });
/**
 * Columns count from 0 in the first row, and all cells go into one call. So `write(1, 4)` changes
 * B1 and E1 but not C1:D1 between them, while `write(3)` meets D1, which is empty but lies within
 * C1:D2.
 */
const write =
  (...columns: number[]) =>
  (context: InstructionContext) =>
    setCellValues(
      context,
      columns.map((col) => ({ path: [0, 0, col] as const, value: 5 })),
    );

test.each<[string, boolean, (context: InstructionContext) => unknown]>([
  ["typing into a pivot table", false, write(3)],
  ["typing on both sides of a pivot table", true, write(1, 4)],
  ["typing into the last filter of a pivot table", false, (context) => setCellValueWithType(context, cellAt("K3"), 5)],
  ["typing next to the filters of a pivot table", true, (context) => setCellValueWithType(context, cellAt("K4"), 5)],
  ["cutting a pivot table without its filters", false, cut("G6:H8", "G20")],
  ["cutting a pivot table with its filters", true, cut("G3:K8", "G20")],
  ["clearing a pivot table", false, (context) => clearContents(context, [at("A1:C1")])],
  ["pasting values into a pivot table", false, (context) => pasteSpecial(context, at("A1"), at("D2"), "values")],
  ["copying cells onto a pivot table", false, (context) => buildClipboardRange(context, at("A1"), at("D2"))],
  ["cutting a part of a pivot table", false, cut("C1", "F1")],
  ["cutting a whole pivot table and pasting it to an overlapping position", true, cut("C1:D2", "D1")],
  ["formatting a pivot table", true, (context) => setFill(context, [at("C1")], { rgb: "FFFF0000" })],
])("%s is allowed: %s", (_, isAllowed, operate) => {
  // Only an explicit `ok: false` counts as a refusal, since an operation may answer nothing.
  // Comparing the error itself makes a case fail when the refusal has another reason.
  const answer = resultOf(workbook, operate) as { ok: boolean; error?: string } | undefined;
  expect(answer?.ok === false ? answer.error : undefined).toBe(isAllowed ? undefined : "in-pivot-table");
});
