/*
 * Lets two users move cells about at random, undo, redo and exchange edits, and then checks that
 * no number has been lost or doubled. The numbers 1 to 5 start on two of three sheets, and
 * rearrange cuts cells only to places without numbers and deletes only lines and sheets without
 * them. Hence any change in the set of numbers must come from the way in which edits are combined.
 * The dice are seeded, so a failing series can be run again by its number.
 */
import type { RangePath } from "@zorvy/ranges";
import {
  buildClipboardRange,
  deleteColumns,
  deleteRows,
  deleteSheet,
  type InstructionContext,
} from "@zorvy/sheet-operations";
import { openSheet, runOperation, testHost } from "@zorvy/sheet-operations/testing";
import { Dice } from "@zorvy/utils/testing";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { expect, test } from "vitest";
import { doAgain } from "../mending/doAgain.ts";
import { SharingUser } from "../testing/SharingUser.ts";

/**
 * Last row and column that are looked at, counted from 0. It has to stay beyond any place to which
 * the numbers can get, or they would count as lost and their sheet as empty.
 */
const END = 50;

function valuesIn({ worksheet }: SpreadsheetModel, [sheet, ...range]: RangePath): number[] {
  const values: number[] = [];
  const { sheetData } = worksheet[sheet]!;
  sheetData.walk(range, (row, col) => void values.push(sheetData.numberAt(row, col) ?? 0));
  // Missing cells were taken as 0 and drop out here, so a real 0 would pass for an empty cell as
  // well.
  return values.filter(Boolean);
}

/** Cuts cells to an empty place, or deletes an empty one. */
function rearrange(context: InstructionContext, dice: Dice): void {
  const { model } = context;
  // Both may be the same sheet, so cuts happen within a sheet and between two.
  const [sheet, other] = [0, 1].map(() => dice.below(model.worksheet.length)) as [number, number];
  const isEmpty = (path: RangePath) => !valuesIn(model, path).length;
  const [row, col, line] = [dice.below(5), dice.below(4), dice.below(5)];
  // Half of the tries are cuts. The rest is split evenly: 1/2 · 1/3 for a sheet, and 1/2 · 2/3 ·
  // 1/2 for a row as well as for a column, which makes a sixth each.
  if (dice.below(2)) {
    // These are added to the first row and column, so a block has one to three rows and one or two
    // columns.
    const [height, width] = [dice.below(3), dice.below(2)];
    const target: RangePath = [other, line, row, line + height, row + width];
    const source: RangePath = [sheet, row, col, row + height, col + width];
    // A target with numbers would be overwritten, which is a real loss and would spoil the check
    // at the end.
    if (!isEmpty(source) && isEmpty(target)) buildClipboardRange(context, source, target, { cut: true });
  } else if (dice.oneIn(3)) {
    // The last sheet has to stay even when it is empty.
    if (model.worksheet.length > 1 && isEmpty([sheet, 0, 0, END, END])) deleteSheet(context, sheet);
  } else if (dice.oneIn(2)) {
    if (isEmpty([sheet, line, 0, line, END])) deleteRows(context, sheet, line);
  } else if (isEmpty([sheet, 0, line, END, line])) deleteColumns(context, sheet, line);
}

test("all cells are there once that two users have only moved, whatever empty places they delete and what they take back", async () => {
  const rows = [1, 2, 3, 4].map((value) => `<row r="${value}"><c><v>${value}</v></c></row>`);
  const sheets = { Other: "<sheetData><row><c><v>5</v></c></row></sheetData>", Third: "<sheetData/>" };
  const start = await openSheet(rows.join(""), { sheets });
  for (let seed = 0; seed < 100; seed++) {
    const dice = new Dice(seed);
    const users = [0, 1].map(() => new SharingUser(start, (model, steps) => doAgain(model, testHost, steps)));
    const send = () => users.forEach((user, at) => void user.sendTo([users[1 - at]!]));
    for (let step = 0; step < 30; step++) {
      const user = dice.pick(users);
      const act = dice.pick(["rearrange", "rearrange", "rearrange", "undo", "undo", "redo", "send"]);
      if (act === "send") send();
      else if (act !== "rearrange") user.replay(act);
      else {
        // A try whose conditions don't hold changes nothing, and then there is no edit to hand on.
        const applied = runOperation(user.model, (context) => rearrange(context, dice));
        if (applied) user.edit(applied.cmd.bundle);
      }
    }
    // Whatever is still unsent has to reach the other user before the two models are compared with
    // the full set.
    send();
    for (const { model } of users) {
      const values = model.worksheet.flatMap((_, sheet) => valuesIn(model, [sheet, 0, 0, END, END]));
      // Sorting as text is enough for single digits. A lost number makes the list shorter, a
      // doubled one longer.
      expect(values.sort(), `of series ${seed}`).toEqual([1, 2, 3, 4, 5]);
    }
  }
});
