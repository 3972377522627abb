/*
 * Runs a conditional format through inserts, deletes and cuts, and compares the rules this leaves
 * on both sheets. Each case gives a rule as "ranges = formula", an operation and the expected
 * rules in the same notation. Several cases expect a second rule for a cell whose formula no
 * longer matches the others.
 */
import { ShiftAxis } from "@zorvy/ranges";
import { openWorkbook } from "@zorvy/workbook/testing";
import { expect, test } from "vitest";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { deleteCells, deleteColumns, deleteRows, insertRows } from "../shifts/shiftCells.ts";
import { runOperation } from "../testing/runOperation.ts";
import { adjustAfterCut } from "./adjustAfterCut.ts";

/**
 * Cuts A2 and pastes it into A4 of the given sheet. B2 stays behind, so a formula that moves along
 * still has to point at B2.
 */
const cutSecondRow = (sheet: number) => (context: InstructionContext) =>
  adjustAfterCut(context, { srcPath: [0, 1, 0, 1, 0], dstPath: [sheet, 3, 0, 3, 0] });

// The calls count rows from 0, so deleteRows(context, 0, 3) deletes row 4. For A2:A9 = A2>A1, the
// old A5 then becomes A4 and has lost the cell it was compared with, while the old A6:A9 become
// A5:A8 and still refer to the cell above.
test.each<[string, (context: InstructionContext) => unknown, string[]]>([
  ["A1:E1 = A1>0", (context) => deleteColumns(context, 0, 1, 2), ["A1:C1 = A1>0"]],
  ["B1:C1 = B1>0", (context) => deleteColumns(context, 0, 1, 2), []],
  ["A1:A9 = $B1>$C$5", (context) => deleteRows(context, 0, 0), ["A1:A8 = $B1>$C$4"]],
  ["A1:A10 = A1>0", (context) => insertRows(context, 0, 4, 5), ["A1:A12 = A1>0"]],
  ["A2:A4 = A2>0", (context) => insertRows(context, 0, 4), ["A2:A5 = A2>0"]],
  ["A2:A4 = A2>0", (context) => insertRows(context, 0, 1), ["A2:A5 = A2>0"]],
  ["A2:A4 = A2>0", (context) => insertRows(context, 0, 1, 1, "after"), ["A2:A5 = A2>0"]],
  ["A1:A1048576 = A1>0", (context) => insertRows(context, 0, 0), ["A1:A1048576 = A1>0"]],
  ["A1:A1048576 = A1>0", (context) => deleteRows(context, 0, 3, 5), ["A1:A1048576 = A1>0"]],
  ["A1:B5 = A1>0", (context) => deleteCells(context, [0, 0, 0, 1, 0], ShiftAxis.Y), ["A1:A3 B1:B5 = A1>0"]],
  ["A2:A9 = A2>A1", (context) => deleteRows(context, 0, 3), ["A2:A3 A5:A8 = A2>A1", "A4 = A4>#REF!"]],
  ["A2:A9 = A2>A1", (context) => insertRows(context, 0, 3), ["A2:A4 A6:A10 = A2>A1", "A5 = A5>A3"]],
  ["A2:A9999 = A2>A1", (context) => insertRows(context, 0, 3), ["A2:A10000 = A2>A1"]],
  ["A2:A9999 = A2>A1", (context) => deleteRows(context, 0, 0), ["A2:A9998 = A2>A1", "A1 = A1>#REF!"]],
  ["A1:A5 = A1>$C$1", cutSecondRow(0), ["A1 A3:A5 = A1>$C$1"]],
  ["A1:A5 = A1>B1", cutSecondRow(0), ["A1 A3 A5 = A1>B1", "A4 = A4>B2"]],
  ["A1:A3 = A1>B1", cutSecondRow(1), ["A1 A3 = A1>B1", "Two: A4 = A4>One!B2"]],
])("the cells of the rule %s keep their conditions (%#)", async (rule, operate, expected) => {
  const [sqref, formula] = rule.split(" = ");
  // The formula is inserted without escaping, which XML allows for > but not for < or &.
  const One = `<conditionalFormatting sqref="${sqref}"><cfRule type="expression" priority="1"><formula>${formula}</formula></cfRule></conditionalFormatting>`;
  const model = await openWorkbook({ sheets: { One, Two: "" } });
  const rules = runOperation(model, operate)!.model.worksheet.flatMap((sheet, index) =>
    sheet!.conditionalFormatting.map(
      ({ sqref, ruleList }) => `${index ? "Two: " : ""}${sqref!.join(" ")} = ${ruleList[0]!.formulaList[0]!.v_}`,
    ),
  );
  expect(rules).toEqual(expected);
});
