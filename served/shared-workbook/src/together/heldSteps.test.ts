/*
 * Checks undo and redo steps that another user's edit stands in the way of: they are refused at
 * first and work once the obstacle is gone. Most tests commit operations of users 0 and 1 to one
 * `SharedWorkbook`, built on its current model, then call `replay` and compare the cells and the
 * `refused` list. The last test takes separate users instead, so that an undo can cross edits its
 * author hasn't received.
 */
import { limitRangeToGrid, rangeOf, toA1Text } from "@zorvy/ranges";
import {
  buildClipboardRange,
  clearContents,
  deleteColumns,
  deleteRows,
  type InstructionContext,
  insertRows,
  sortRows,
  writeCellText,
} from "@zorvy/sheet-operations";
import { at, cellAt, contentsOf, openSheet, runOperation, testHost } from "@zorvy/sheet-operations/testing";
import { expect, test } from "vitest";
import type { DoAgain } from "../history/cutInTime.ts";
import { summarizeEdit } from "../history/summarizeEdit.ts";
import { doAgain } from "../mending/doAgain.ts";
import { SharedWorkbook } from "../testing/SharedWorkbook.ts";
import { userOf } from "../testing/userOf.ts";

type Operation = (context: InstructionContext) => unknown;

const again: DoAgain = (model, steps) => doAgain(model, testHost, steps);

/**
 * Rows and columns count from 0, so "deletes a row" takes out row 2 and "deletes a column" column
 * A. The keys complete the test titles. Pairs are picked to collide: the cut from A2:A3 to E6 is
 * hindered by a value in A2 when it is undone, and by one in E6 when it is redone.
 */
const operations = {
  "clears a column": (context) => clearContents(context, [at("C1:C4")]),
  "cuts cells": (context) => buildClipboardRange(context, at("A2:A3"), at("E6"), { cut: true }),
  "deletes a column": (context) => deleteColumns(context, 0, 0),
  "deletes a row": (context) => deleteRows(context, 0, 1),
  "inserts a row": (context) => insertRows(context, 0, 1),
  sorts: (context) => sortRows(context, { area: at("A1:C4"), column: 0, order: { descending: false } }),
  "sorts beside it": (context) => sortRows(context, { area: at("A1:B4"), column: 1, order: { descending: false } }),
  "sorts otherwise": (context) => sortRows(context, { area: at("A1:C4"), column: 1, order: { descending: false } }),
  "writes in their old place": (context) => writeCellText(context, cellAt("A2"), "99"),
  "writes in their new place": (context) => writeCellText(context, cellAt("E6"), "99"),
  "writes there": (context) => writeCellText(context, cellAt("B2"), "99"),
} satisfies Readonly<Record<string, Operation>>;

test.each<["undo" | "redo", keyof typeof operations, keyof typeof operations]>([
  ["undo", "sorts", "sorts otherwise"],
  ["redo", "sorts", "sorts otherwise"],
  ["undo", "cuts cells", "deletes a row"],
  ["redo", "cuts cells", "deletes a row"],
  ["undo", "cuts cells", "writes in their old place"],
  ["redo", "cuts cells", "writes in their new place"],
  ["undo", "clears a column", "sorts beside it"],
  ["undo", "deletes a column", "sorts beside it"],
  ["redo", "deletes a column", "sorts otherwise"],
  ["undo", "inserts a row", "writes there"],
])(
  "%s is refused to who %s before another user %s, and works once that is taken back, also behind the step beyond it",
  async (way, own, theirs) => {
    const rows = ["3 20 300", "1 40 100", "4 10 200", "2 30 400"].map((row) => row.replace(/\d+/g, "<c><v>$&</v></c>"));
    const start = await openSheet(rows.map((cells) => `<row>${cells}</row>`).join(""));
    for (const isPassedOver of [false, true]) {
      const shared = new SharedWorkbook(start, again);
      const look = () => contentsOf(shared.model, "A1:G9");
      const run = (user: number, operate: Operation) => shared.commit(user, runOperation(shared.model, operate)!);
      const typing: Operation = (context) => writeCellText(context, cellAt("F1"), "typed");
      // The step under test has to be the first that `way` reaches: the last one made for an undo,
      // the first one made for a redo.
      const steps = way === "undo" ? [typing, operations[own]] : [operations[own], typing];
      const states = [look()];
      for (const operate of steps) {
        run(0, operate);
        states.push(look());
      }
      // From here on `states[0]` is the sheet before any replay, `states[1]` the one after one
      // step in the direction of `way`, and `states[2]` the one after both. A redo needs both
      // steps undone first to start there.
      if (way === "undo") states.reverse();
      else for (const _ of steps) shared.replay(0, "undo");
      expect(look()).toEqual(states[0]);

      run(1, operations[theirs]);
      const refused = look();
      shared.replay(0, way);
      expect(look()).toEqual(refused);
      expect(shared.refused).toHaveLength(1);
      const hasText = () => look().join().includes("typed");
      // A second request passes over the refused step and reaches the typing beyond it. That
      // removes "typed" for an undo and brings it for a redo; without the second request it is the
      // other way round.
      if (isPassedOver) shared.replay(0, way);
      expect(hasText()).toBe((way === "undo") !== isPassedOver);

      shared.replay(1, "undo");
      shared.replay(0, way);
      // If the typing has been replayed already, the refused step is the last one left, and the
      // single replay above leads straight to `states[2]`.
      if (!isPassedOver) {
        expect(look()).toEqual(states[1]);
        shared.replay(0, way);
      }
      expect(look()).toEqual(states[2]);
      for (const _ of steps) shared.replay(0, way === "undo" ? "redo" : "undo");
      expect(look()).toEqual(states[0]);
      expect(shared.refused).toHaveLength(1);
    }
  },
);

test("who has only steps that others stand in the way of can ask again once these have done something", async () => {
  const shared = new SharedWorkbook(await openSheet("<row><c><v>1</v></c></row>"), again);
  const run = (user: number, operate: Operation) => shared.commit(user, runOperation(shared.model, operate)!);
  run(0, operations["inserts a row"]);
  run(1, operations["writes there"]);
  // The value in B2 lies in the inserted row and keeps it from going. The first request still
  // counts as done something with, the second finds no step left to try, and another edit makes
  // asking possible again.
  expect([shared.replay(0, "undo"), shared.replay(0, "undo")]).toEqual([true, false]);
  run(1, (context) => writeCellText(context, cellAt("F9"), "9"));
  expect([shared.replay(0, "undo"), shared.replay(0, "undo")]).toEqual([true, false]);
  expect(contentsOf(shared.model, "B2:B2")).toEqual(["99"]);
});

test.each<[keyof typeof operations, keyof typeof operations, string]>([
  ["deletes a row", "deletes a column", "A3:XFD3"],
  ["sorts", "deletes a row", "A2:C4"],
])("who %s before a cut that must stay is told where that is now", async (own, theirs, place) => {
  const rows = ["3 20 300", "1 40 100", "4 10 200", "2 30 400"].map((row) => row.replace(/\d+/g, "<c><v>$&</v></c>"));
  const shared = new SharedWorkbook(await openSheet(rows.map((cells) => `<row>${cells}</row>`).join("")), again);
  const run = (user: number, operate: Operation) => shared.commit(user, runOperation(shared.model, operate)!);
  for (const operation of [own, "cuts cells"] as const) run(0, operations[operation]);
  run(1, operations[theirs]);
  run(1, (context) => insertRows(context, 0, 0));
  // The first request concerns the cut and the second the operation before it, so `refused[1]`
  // belongs to the latter. Deleted row 2 counts as row 3 once a row is added on top. The sorted
  // A1:C4 loses a row and moves down by one, which gives A2:C4.
  for (const _ of "ab") shared.replay(0, "undo");
  const { range } = summarizeEdit(shared.refused[1]!, shared.model);
  expect(toA1Text(limitRangeToGrid(rangeOf(range!)))).toBe(place);
});

test("an inserted row whose undo has come too late goes once it is blank again, wherever others have moved it meanwhile", async () => {
  const start = await openSheet([1, 2, 3].map((row) => `<row><c><v>${row}</v></c></row>`).join(""));
  const users = [userOf(start), userOf(start)];
  const run = (user: number, operate: Operation) =>
    users[user]!.edit(runOperation(users[user]!.model, operate)!.cmd.bundle);
  const send = (user: number) => users[user]!.sendTo([users[1 - user]!]);
  run(0, operations["inserts a row"]);
  send(0);
  run(1, (context) => insertRows(context, 0, 0));
  // The new top row has made the inserted row 2 into row 3, so 99 lands in it. User 0 undoes his
  // insertion before he receives this, and the row has to stay.
  run(1, (context) => writeCellText(context, cellAt("B3"), "99"));
  users[0]!.replay("undo");
  for (const user of [1, 0]) send(user);
  expect(contentsOf(users[0]!.model, "A1:B5")).toEqual([". .", "1 .", ". 99", "2 .", "3 ."]);
  // Without 99 the row is blank again, so asking once more removes it as row 3, while the other
  // user's blank row on top remains.
  users[1]!.replay("undo");
  send(1);
  users[0]!.replay("undo");
  expect(contentsOf(users[0]!.model, "A1:B5")).toEqual([". .", "1 .", "2 .", "3 .", ". ."]);
});
