/*
 * Checks that two users who edit one sheet at the same moment end up with the same filter. Each
 * works on a model of their own, and their edits are exchanged only afterwards, in either order.
 * Undoing and redoing on both sides follows, with another exchange and comparison after each step.
 */
import { SharingUser } from "@zorvy/instructions/testing";
import { expect, test } from "vitest";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { deleteColumns, deleteRows } from "../shifts/shiftCells.ts";
import { findFaults } from "../testing/findFaults.ts";
import { runOperation, testHost } from "../testing/runOperation.ts";
import { at, openSheet } from "../testing/sheetFixtures.ts";
import { applyFilterColumn, createAutoFilter } from "./autoFilter.ts";
import { filterAgain } from "./filterAgain.ts";

type Operation = (context: InstructionContext) => unknown;

const create =
  (range: string): Operation =>
  (context) =>
    createAutoFilter(context, at(range));
const ask: Operation = (context) =>
  applyFilterColumn(context, { sheet: 0 }, { column: 0, matchFilter: { textValues: new Set(["1"]) } });

test.each<[string, readonly Operation[]]>([
  ["deletes its columns", [(context) => deleteColumns(context, 0, 1)]],
  ["deletes its rows", [(context) => deleteRows(context, 0, 0, 4)]],
  ["makes one, too", [create("A1:C5"), ask]],
])("a new filter and its conditions come and go together where another user %s at that moment", async (_, theirs) => {
  const rows = [1, 2, 3, 4, 5].map((row) => `<row>${`<c><v>${row}</v></c>`.repeat(3)}</row>`);
  const model = await openSheet(rows.join(""));
  for (const first of [0, 1]) {
    const users = [0, 1].map(() => new SharingUser(model, undefined, (...change) => filterAgain(testHost, ...change)));
    // Nothing is sent inside this loop, so neither user's operations see the other's. `ask` needs
    // the filter that `create` made, hence the model is read anew for each operation.
    for (const [user, operations] of [[create("B1:B5"), ask], theirs].entries())
      for (const operate of operations) {
        const applied = runOperation(users[user]!.model, operate);
        if (applied) users[user]!.edit(applied.cmd.bundle);
      }
    // The empty step only exchanges the first edits. User 0 undoes and redoes twice because the
    // filter and its condition are two edits.
    for (const act of ["", "1 undo", "0 undo", "0 undo", "0 redo", "0 redo", "1 redo", "1 undo"]) {
      const [user, way] = act.split(" ");
      if (way) users[Number(user)]!.replay(way as "undo");
      for (const from of [first, 1 - first]) users[from]!.sendTo([users[1 - from]!]);
      const [one, other] = users.map((each) => each.model);
      expect([...findFaults(one!)], `${first} is first, ${act}`).toEqual([]);
      expect(other!.worksheet[0]!.autoFilter).toEqual(one!.worksheet[0]!.autoFilter);
    }
  }
});
