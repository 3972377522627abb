/*
 * Lets three users edit, undo and redo at random in the same row, and compares their workbooks
 * with a simple record of the edits. Each edit writes the number of its step, so a cell's content
 * tells which edit it comes from. The record keeps edits in the order in which they were sent, and
 * marks those that are undone. Once everything has been sent, all users must have the same
 * content, and it must match the record.
 */
import { type EditInstruction, SheetOp } from "@zorvy/instructions";
import { pathOf, storeOf, workbookOf } from "@zorvy/instructions/testing";
import { cellText, ShiftAxis } from "@zorvy/ranges";
import { Dice } from "@zorvy/utils/testing";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { expect, test } from "vitest";
import { SharingUser } from "../testing/SharingUser.ts";

/** What an edit has written into the columns. */
interface Edit {
  /**
   * One number for each column, where 0 means that the edit hasn't written there.
   */
  readonly values: readonly number[];
  readonly formats: readonly number[];
  isUndone: boolean;
}

const COLUMNS = [0, 1, 2];

/** The values and formats of the row that has a mark in its last column. */
function contentOf({ worksheet }: SpreadsheetModel) {
  const cells = worksheet[0]!.sheetData;
  // Inserted rows push the marked row down from its first index 1. The 15 steps of a run can't
  // move it beyond the 100 rows searched.
  const row = Array.from({ length: 100 }, (_, at) => at).find((at) => cells.numberAt(at, 3) === 1000)!;
  return {
    row,
    values: COLUMNS.map((col) => cells.numberAt(row, col) || 0),
    formats: COLUMNS.map((col) => cells.styleAt(row, col) ?? 0),
  };
}

/** Writes a number into some of the row's cells, as their value or their format or both, or inserts a row. */
function randomEdit(dice: Dice, model: SpreadsheetModel, next: number): [EditInstruction, Edit] {
  const { row, values, formats } = contentOf(model);
  const [left, isSparse] = [dice.below(3), dice.oneIn(2)];
  const right = Math.min(left + dice.below(2), 2);
  const [hasValue, hasFormat] = dice.pick([
    [true, false],
    [false, true],
    [true, true],
  ]);
  // An inserted row leaves all numbers of the edit at 0, so it never counts as the last writer of
  // a cell.
  const inserts = dice.oneIn(6);
  const written = (isWritten: boolean) =>
    COLUMNS.map((col) => (isWritten && !inserts && col >= left && col <= right ? next : 0));
  const edit = { values: written(hasValue), formats: written(hasFormat), isUndone: false };
  if (inserts) return [{ t: SheetOp.InsertCells, path: pathOf("1:1"), md: ShiftAxis.Y }, edit];
  const cells = COLUMNS.slice(left, right + 1).map((col) => {
    // A cell is written as a whole, so the part that the edit doesn't change is repeated from the
    // user's own workbook. If step 7 only formats a cell with the value 4, it writes format 7 and
    // value 4.
    const [value, s] = [edit.values[col] || values[col], edit.formats[col] || formats[col]];
    return [cellText(row, col), { ...(s && { s }), ...(value && { v: { v_: `${value}` } }) }] as const;
  });
  const step = {
    t: SheetOp.UpdateCells,
    path: [0, row, left, row, right],
    rows: storeOf(Object.fromEntries(cells)),
  } as const;
  return [{ ...step, ...(isSparse && { sparse: true }) }, edit];
}

test.each([
  ["at once", true],
  ["late", false],
])(
  "cells show the last value and format that nobody has taken back, where three users hear of each other %s",
  (_, isQuick) => {
    for (let seed = 0; seed < 150; seed++) {
      const dice = new Dice(seed);
      // Steps 1 to 15 also serve as format indexes, so each needs an existing entry.
      const xf = Array.from({ length: 20 }, () => ({ fontId: 0 }));
      const model = workbookOf({ Data: { cells: { D2: 1000 } } });
      const users = [0, 1, 2].map(
        () =>
          new SharingUser({
            ...model,
            styleSheet: { ...model.styleSheet, cellXfs: { ...model.styleSheet.cellXfs, xf } },
          } as SpreadsheetModel),
      );
      const sent: Edit[] = [];
      const [done, undone]: Edit[][][] = [users.map(() => []), users.map(() => [])];
      const unsent: Edit[][] = users.map(() => []);
      const send = (user: number) => {
        users[user]!.sendTo(users.toSpliced(user, 1));
        // Late edits enter the record only now, since the order of sending decides which one is on
        // top.
        sent.push(...unsent[user]!.splice(0));
      };
      for (let step = 1; step < 16; step++) {
        const user = dice.below(3);
        const way = dice.pick(["edit", "undo", "undo", "redo"]);
        if (way === "edit") {
          const [instruction, edit] = randomEdit(dice, users[user]!.model, step);
          users[user]!.edit([instruction]);
          unsent[user]!.push(edit);
          done[user]!.push(edit);
          undone[user] = [];
        } else {
          const [from, to] = way === "undo" ? [done, undone] : [undone, done];
          const edit = from[user]!.pop();
          if (edit) to[user]!.push(edit);
          // The same object is in the record, so it changes there without moving. A redone edit
          // returns to its old place, below later ones.
          if (edit) edit.isUndone = way === "undo";
          users[user]!.replay(way);
        }
        if (isQuick || dice.oneIn(3)) send(user);
      }
      users.forEach((_, user) => send(user));
      for (const { model } of users) expect(contentOf(model), `seed ${seed}`).toEqual(contentOf(users[0]!.model));
      // The record marks edits as undone without knowing whether that was refused. Then only the
      // equality of the users can be checked.
      if (users.some(({ isRefused }) => isRefused)) continue;
      const last = (field: "values" | "formats") =>
        COLUMNS.map((col) => sent.findLast((edit) => !edit.isUndone && edit[field][col])?.[field][col] ?? 0);
      for (const { model } of users)
        expect(contentOf(model), `seed ${seed}`).toMatchObject({ values: last("values"), formats: last("formats") });
    }
  },
);
