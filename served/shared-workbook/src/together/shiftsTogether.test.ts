/*
 * Checks that ranges keep their right extent while one user inserts a row or column at their edge
 * and another one deletes the line beside it. openRanges puts a formula, a filter, a conditional
 * format, a validation and a print area on the same cells, and rangesIn reads them back as one
 * short text. If that names a single range, all of them agree. The tests then undo and redo in
 * different orders and compare the text after each sending.
 */
import {
  deleteColumns,
  deleteRows,
  type InstructionContext,
  insertColumns,
  insertRows,
  setNote,
} from "@zorvy/sheet-operations";
import { cellAt, contentsOf, edit, openSheet, runOperation } from "@zorvy/sheet-operations/testing";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { expect, test } from "vitest";
import { userOf } from "../testing/userOf.ts";

type Operation = (context: InstructionContext) => unknown;

/** All that lies on B2:D5 or reads it. */
function openRanges(): Promise<SpreadsheetModel> {
  // The formula stands in H20, well off the range that it reads, so that inserting and deleting at
  // the edges of B2:D5 moves it but doesn't remove it. The filter begins one row higher, as it has
  // a header.
  return openSheet(`<row r="20"><c r="H20"><f>SUM(B2:D5)</f></c></row>`, {
    after: `<autoFilter ref="B1:D5"/>
      <conditionalFormatting sqref="B2:D5"><cfRule type="expression" priority="1"><formula>B2=1</formula></cfRule></conditionalFormatting>
      <dataValidations><dataValidation type="list" sqref="B2:D5"><formula1>$B$2:$D$5</formula1></dataValidation></dataValidations>`,
    workbook: `<definedNames><definedName name="_xlnm.Print_Area" localSheetId="0">Data!$B$2:$D$5</definedName></definedNames>`,
  });
}

/** Where these are, and the cell that the conditional format looks at first. */
function rangesIn(model: SpreadsheetModel): string {
  const { autoFilter, conditionalFormatting, dataValidations } = model.worksheet[0]!;
  const [format] = conditionalFormatting;
  const [validation] = dataValidations.dataValidation;
  const ranges = [
    /\((.*)\)/.exec(contentsOf(model, "G16:H22").join())?.[1],
    autoFilter.ref?.replace("1:", "2:"),
    `${format!.sqref}`,
    `${validation!.sqref}`,
    validation!.formula1!.v_,
    model.workbook.definedNames.definedName[0]!.v_.replace("Data!", ""),
  ];
  // Without dollar signs equal ranges fall together, so a range that had gone astray would show as
  // a second entry.
  const places = new Set(ranges.map((range) => range?.replaceAll("$", "")));
  return [...places, format!.ruleList[0]!.formulaList![0]!.v_].join(", ");
}

// In the first case a row goes in above row 5, which makes B2:D6, and the old last row is deleted,
// which makes B2:D5. In the second one rows 4 to 7 go, so rows 2 and 3 and the new one remain as
// B2:D4.
test.each<[string, Operation, Operation, string]>([
  ["the last row", (c) => insertRows(c, 0, 4), (c) => deleteRows(c, 0, 4), "B2:D5, B2=1"],
  ["the last rows and more", (c) => insertRows(c, 0, 4), (c) => deleteRows(c, 0, 3, 6), "B2:D4, B2=1"],
  ["the first row", (c) => insertRows(c, 0, 2), (c) => deleteRows(c, 0, 1), "B2:D5, B2=1"],
  ["the last column", (c) => insertColumns(c, 0, 3), (c) => deleteColumns(c, 0, 3), "B2:D5, B2=1"],
  ["the first column", (c) => insertColumns(c, 0, 2), (c) => deleteColumns(c, 0, 1), "B2:D5, B2=1"],
])(
  "ranges keep what one user inserts beside %s of theirs while another one deletes that",
  async (_, insert, remove, both) => {
    const start = await openRanges();
    const edits = [insert, remove].map((operate) => runOperation(start, operate)!);
    // What each edit does by itself is the yardstick for the moments when the other one is undone.
    const alone = edits.map(({ model }) => rangesIn(model));
    for (const first of [0, 1])
      for (const undone of [0, 1]) {
        const users = edits.map(() => userOf(start));
        const states: string[] = [];
        // The ranges are recorded from the model of the first user after each sending, whoever
        // sends.
        const send = (user: number) => {
          users[user]!.sendTo([users[1 - user]!]);
          states.push(rangesIn(users[0]!.model));
        };
        for (const [user, { cmd }] of edits.entries()) users[user]!.edit(cmd.bundle);
        for (const user of [first, 1 - first]) send(user);
        for (const way of ["undo", "redo"] as const)
          for (const user of [undone, 1 - undone]) {
            users[user]!.replay(way);
            send(user);
          }
        // The state after the very first sending is left out, as it depends on who that was. Then
        // come both edits, the other user's alone, the start, the edit that was redone first, and
        // both again.
        const expected = [both, alone[1 - undone], rangesIn(start), alone[undone], both];
        expect(states.slice(1), `${first} comes first, ${undone} takes his back first`).toEqual(expected);
      }
  },
);

test("ranges also take in a row that comes back with redo, beside one that another user has deleted since", async () => {
  const start = await openRanges();
  const [anna, boris] = [userOf(start), userOf(start)];
  anna.edit(runOperation(start, (context) => insertRows(context, 0, 4))!.cmd.bundle);
  anna.replay("undo");
  // The second user hears of the insertion together with its undo, so he deletes the real row 5
  // and not the new one.
  anna.sendTo([boris]);
  boris.edit(runOperation(boris.model, (context) => deleteRows(context, 0, 4))!.cmd.bundle);
  boris.sendTo([anna]);
  // The deletion has left B2:D4. The row that comes back has to count as part of it, although its
  // old neighbour is gone, which gives B2:D5.
  anna.replay("redo");
  expect(rangesIn(anna.model)).toBe("B2:D5, B2=1");
});

test.each([0, 1])(
  "an inserted row goes with undo though another user has deleted the one below it at once, with a note (user %i is first)",
  async (first) => {
    const start = edit(await openRanges(), (context) => setNote(context, cellAt("B2"), "Why?"));
    // Both get the same index, so one inserts a row above row 2 while the other one deletes row 2
    // with its note.
    const users = [insertRows, deleteRows].map((shift) => {
      const user = userOf(start);
      user.edit(runOperation(start, (context) => shift(context, 0, 1))!.cmd.bundle);
      return user;
    });
    const send = (user: number) => users[user]!.sendTo([users[1 - user]!]);
    for (const user of [first, 1 - first]) send(user);
    // Once the insertion is undone, the note is still gone with its row. It returns in B2 only
    // when the second user undoes his deletion, and neither undo may be refused.
    for (const user of [0, 1]) {
      users[user]!.replay("undo");
      send(user);
      const notes = users[0]!.model.worksheet[0]!.comments?.commentList.comment.map(({ ref }) => ref) ?? [];
      expect([users[user]!.isRefused, notes]).toEqual([false, user ? ["B2"] : []]);
    }
  },
);
