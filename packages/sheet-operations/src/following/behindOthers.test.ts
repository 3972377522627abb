/*
 * Checks that undo still works when someone else has edited in between. One user's operation is
 * committed, another user's follows, and then the first is undone. What remains should equal a new
 * workbook in the layout of the second operation alone, as if the first had never happened.
 */
import { SharedWorkbook } from "@zorvy/instructions/testing";
import { ShiftAxis } from "@zorvy/ranges";
import { openWorkbook } from "@zorvy/workbook/testing";
import { expect, test } from "vitest";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { deleteSheet, renameSheet } from "../sheets/sheets.ts";
import { deleteCells, deleteRows, insertColumns, insertRows } from "../shifts/shiftCells.ts";
import { differenceOf } from "../testing/differenceOf.ts";
import { everyPlace, type Layout } from "../testing/everyPlace.ts";
import { runOperation } from "../testing/runOperation.ts";

type Operation = (context: InstructionContext) => unknown;

const shift: readonly [Operation, Layout][] = [
  [(context) => insertRows(context, 0, 1, 3), { by: [3, 0] }],
  [(context) => insertColumns(context, 0, 0, 1), { by: [0, 2] }],
  [(context) => deleteRows(context, 0, 0, 1), { by: [-2, 0] }],
  [(context) => renameSheet(context, 0, "Q1's plan"), { name: "Q1's plan" }],
];
/**
 * Each of these is paired with each entry of `shift`, which makes 24 cases.
 */
const own: Readonly<Record<string, Operation>> = {
  "inserted rows": (context) => insertRows(context, 0, 2, 4),
  "inserted columns": (context) => insertColumns(context, 0, 2),
  "deleted rows": (context) => deleteRows(context, 0, 2, 3),
  "deleted cells": (context) => deleteCells(context, [0, 31, 2, 32, 12], ShiftAxis.Y),
  "a new name": (context) => renameSheet(context, 1, "Beside"),
  "a deleted sheet": (context) => deleteSheet(context, 1),
};

test.each(Object.keys(own).flatMap((name) => shift.map(([remote, layout]) => [name, layout, remote] as const)))(
  "undoing %s behind another user's change leaves every place on its cells: %j",
  async (name, layout, remote) => {
    const shared = new SharedWorkbook(await openWorkbook(everyPlace()));
    // The index from `entries()` serves as the user, so 0 commits first and 1 works on the
    // resulting model.
    for (const [user, operate] of [own[name]!, remote].entries())
      shared.commit(user, runOperation(shared.model, operate)!);
    // The undo has to allow for the later change: own rows inserted at 2 to 4 are at 5 to 7 once
    // the other user has inserted three rows at 1.
    shared.replay(0, "undo");
    const expected = await openWorkbook(everyPlace(layout));
    expect(differenceOf(shared.model, expected, /^count$/)).toBeUndefined();
  },
);
