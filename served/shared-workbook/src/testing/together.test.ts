/*
 * Checks that two users who edit at the same time end with equal workbooks. Operations are
 * functions of a context, so that either user can run them on the own model, and what they produce
 * becomes an edit that stays unsent until an exchange. Workbooks are mostly compared as short
 * texts of their cells and notes. Fixed cases trace single conflicts and their undo, while seeded
 * random runs check rules that must hold after any mix of steps. The order of sending matters,
 * because whoever receives first has to rebase unsent edits.
 */
import { ShiftAxis } from "@zorvy/ranges";
import {
  addCommentFromAuthor,
  addSheet,
  createAutoFilter,
  deleteRows,
  deleteSheet,
  getCellEditText,
  type InstructionContext,
  insertCells,
  insertRows,
  mergeSelections,
  renameSheet,
  setFont,
  sortRows,
  writeCellText,
} from "@zorvy/sheet-operations";
import { cellAt, openSheet, runOperation } from "@zorvy/sheet-operations/testing";
import { SeededRandom } from "@zorvy/utils/testing";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { expect, test } from "vitest";
import { SharingUser } from "./SharingUser.ts";

type Operation = (context: InstructionContext) => unknown;

/**
 * The sheet in the path from cellAt is cut off and replaced by the chosen one.
 */
const write =
  (cell: string, text: string, sheet = 0): Operation =>
  (context) =>
    writeCellText(context, [sheet, ...(cellAt(cell).slice(1) as [number, number])], text);
/**
 * Rows are given as a user sees them, from 1, so insertRow(1) inserts at index 0.
 */
const insertRow =
  (row: number): Operation =>
  (context) =>
    insertRows(context, 0, row - 1);
const deleteRow =
  (row: number): Operation =>
  (context) =>
    deleteRows(context, 0, row - 1);
/**
 * The area covers A1 to B4, so what is in column B goes along with its row.
 */
const sortDown: Operation = (context) =>
  sortRows(context, { area: [0, 0, 0, 3, 1], column: 0, order: { descending: true } });

/** Returns all cells and notes of a workbook, as "A1=text". */
function textsIn(model: SpreadsheetModel): string {
  const texts = model.worksheet.flatMap((sheet, at) => {
    const found: string[] = [];
    // Only the first 21 rows and the columns A to F are looked at, which is as far as the letters
    // below reach.
    sheet!.sheetData.walk([0, 0, 20, 5], (row, col) => {
      const text = getCellEditText(model, [at, row, col], "en");
      const name = at ? `${model.workbook.sheets.sheet[at]!.name}!` : "";
      // A formula brings its own equals sign, so =A2+A5 in B2 reads as "B2==A2+A5".
      if (text) found.push(`${name}${"ABCDEF"[col]}${row + 1}=${text}`);
    });
    for (const { ref } of sheet!.comments.commentList.comment) found.push(`note on ${ref}`);
    return found;
  });
  return texts.join(" ");
}

function openUsers(start: SpreadsheetModel): readonly [SharingUser, SharingUser] {
  return [new SharingUser(start), new SharingUser(start)];
}

function act(user: SharingUser, operate: Operation): void {
  const applied = runOperation(user.model, operate);
  // An operation that produces nothing leaves no edit to undo.
  if (applied) user.edit(applied.cmd.bundle);
}

/** Initially, A1 to A4 contain 1 to 4. `theirs` is sent before `own`, whose user doesn't know it. */
test.each<[string, Operation, Operation[], after: string, undone: string]>([
  ["the later value of a cell wins", write("A1", "x"), [write("A1", "y")], "A1=y", "A1=x"],
  ["text moves with its row", insertRow(1), [write("B2", "x")], "A2=1 A3=2 B3=x", "A2=1 A3=2"],
  ["text is deleted with its row", deleteRow(2), [write("B2", "x")], "A1=1 A2=3", "A1=1 A2=3"],
  ["a row stays if another user has written into it", write("B2", "x"), [deleteRow(2)], "A2=2 B2=x", "A2=2 B2=x"],
  ["a row that both delete is deleted once", deleteRow(2), [deleteRow(2)], "A1=1 A2=3 A3=4", "A1=1 A2=3 A3=4"],
  ["both users insert their rows", insertRow(2), [insertRow(2), write("A2", "x")], "A1=1 A3=x A4=2", "A1=1 A3=2"],
  ["a formula keeps its references", insertRow(1), [write("B1", "=A1+A4")], "A2=1 B2==A2+A5", "A2=1 A3=2"],
  [
    "a note moves with its cell",
    (context) => addCommentFromAuthor(context, [0, 1, 0], "?"),
    [insertRow(1)],
    "note on A3",
    "note on A2",
  ],
  [
    "overlapping merges are applied only once",
    (context) => mergeSelections(context, 0, [[1, 0, 2, 0]]),
    [(context) => mergeSelections(context, 0, [[2, 0, 3, 0]])],
    "A2=2",
    "A2=2",
  ],
  [
    "shifts in different columns are independent",
    (context) => insertCells(context, [0, 0, 0, 0, 0], ShiftAxis.Y),
    [(context) => insertCells(context, [0, 0, 3, 0, 3], ShiftAxis.Y), write("D1", "x")],
    "D1=x A2=1",
    "A2=1",
  ],
  [
    "both users add a sheet and continue in their own one",
    (context) => addSheet(context, 1),
    [(context) => addSheet(context, 1), write("A1", "x", 1), write("B1", "=Sheet1!A1")],
    "B1=='Sheet1 (2)'!A1",
    "A1=1 A2=2 A3=3 A4=4",
  ],
  [
    "a formula refers to a renamed sheet by its new name",
    (context) => renameSheet(context, 1, "Plan"),
    [write("B1", "=Other!A1")],
    "B1==Plan!A1",
    "A1=1 A2=2",
  ],
  [
    "two sheets never get the same name",
    (context) => renameSheet(context, 1, "Plan"),
    [(context) => renameSheet(context, 0, "Plan"), write("B1", "=Other!A1")],
    "B1==Plan!A1",
    "A1=1 A2=2",
  ],
  [
    "a sheet stays if another user has written into it",
    write("A1", "x", 1),
    [(context) => deleteSheet(context, 1)],
    "Other!A1=x",
    "Other!A1=x",
  ],
  ["text moves with its sorted row", sortDown, [write("A1", "9")], "A1=4 A2=3 A3=2 A4=9", "A1=4 A2=3 A3=2 A4=1"],
  ["rows aren't sorted if one of them was deleted", deleteRow(1), [sortDown], "A1=2 A2=3 A3=4", "A1=2 A2=3 A3=4"],
  [
    "a row is sorted together with new text",
    write("A1", "9"),
    [sortDown],
    "A1=4 A2=3 A3=2 A4=9",
    "A1=9 A2=2 A3=3 A4=4",
  ],
  [
    "formatting a cell keeps its new text",
    write("A1", "x"),
    [(context) => setFont(context, [[0, 1, 0, 1, 0]], { b: true })],
    "A1=x",
    "A1=x",
  ],
])("%s", async (_, theirs, own, after, undone) => {
  const rows = [1, 2, 3, 4].map((value) => `<row r="${value}"><c><v>${value}</v></c></row>`).join("");
  const [first, second] = openUsers(await openSheet(rows, { sheets: { Other: "<sheetData/>" } }));
  act(first, theirs);
  for (const operate of own) act(second, operate);
  const look = () => {
    // The second user receives while the own edits are still unsent, so these are rebased and then
    // sent in their new form. The first user has nothing unsent by then and just applies them.
    first.sendTo([second]);
    second.sendTo([first]);
    expect(textsIn(second.model)).toBe(textsIn(first.model));
    return textsIn(first.model);
  };
  // A case names only the part of the text that matters to it.
  expect(look()).toContain(after);
  // One undo for each own operation. Where text moves with its row, "x" written into B2 has
  // arrived in B3, and undoing that must leave A2=1 and A3=2, with the other user's row still
  // inserted.
  for (const _ of own) second.replay("undo");
  expect(look()).toContain(undone);
});

test.each<[string, Operation, Operation, after: string]>([
  ["stays undone under a later one", write("A1", "x"), write("A1", "y"), "A1=y A2=2"],
  ["stays while another one depends on it", insertRow(1), write("A1", "y"), "A1=y A2=1 A3=2"],
])("an edit that is undone first %s, and both are reverted in the end", async (_, own, theirs, after) => {
  const users = openUsers(await openSheet('<row r="1"><c><v>1</v></c></row><row r="2"><c><v>2</v></c></row>'));
  const [first, second] = users;
  const undo = (user: SharingUser) => {
    user.replay("undo");
    first.sendTo([second]);
    second.sendTo([first]);
    return users.map(({ model }) => textsIn(model));
  };
  act(first, own);
  // Sent before the second user acts, so the later edit is made on top of this one and not beside
  // it.
  first.sendTo([second]);
  act(second, theirs);
  second.sendTo([first]);
  // The first undo must not disturb the later edit: "y" stays in A1, and in the second case so
  // does the inserted row below it.
  expect(undo(first)).toEqual([after, after]);
  // The result in between isn't checked, only that the original is back after the first user's
  // next undo.
  undo(second);
  expect(undo(first)).toEqual(["A1=1 A2=2", "A1=1 A2=2"]);
});

test("undoing a sorting moves cells that were written since then back to their original row", async () => {
  const rows = [1, 2, 3].map((value) => `<row r="${value}"><c><v>${value}</v></c></row>`).join("");
  const [first, second] = openUsers(await openSheet(rows));
  act(first, sortDown);
  first.sendTo([second]);
  // Sorted downwards, A3 holds the 1 that came from A1. Undoing the sorting takes the formula back
  // to row 1 with it, where it has to read =A1*2.
  act(second, write("B3", "=A3*2"));
  second.sendTo([first]);
  first.replay("undo");
  first.sendTo([second]);
  for (const { model } of [first, second]) expect(textsIn(model)).toBe("A1=1 B1==A1*2 A2=2 A3=3");
});

test("rows stay complete and unique after two users sort, insert, delete and undo at random", async () => {
  const numbers = [3, 1, 5, 2, 4, 6];
  // Column B repeats the value of column A plus 100, so 3 belongs beside 103 and a row torn apart
  // shows.
  const cells = (value: number) => `<c><v>${value}</v></c><c><v>${value + 100}</v></c>`;
  const start = await openSheet(numbers.map((value, at) => `<row r="${at + 1}">${cells(value)}</row>`).join(""));
  for (let seed = 0; seed < 100; seed++) {
    const dice = new SeededRandom(seed);
    const users = openUsers(start);
    for (let step = 0; step < 10; step++) {
      const at = dice.below(2);
      // The sorted area ends two rows below the drawn number: 1 sorts rows 1 to 3, and 6 sorts
      // rows 1 to 8, which takes in empty rows as well.
      const [row, descending] = [dice.below(6) + 1, dice.below(2) > 0];
      const sort: Operation = (context) =>
        sortRows(context, { area: [0, 0, 0, row + 1, 1], column: 0, order: { descending } });
      const what = dice.pick([sort, insertRow(row), deleteRow(row), "undo", "redo", "send", "send"] as const);
      // The last step sends whatever was drawn, so that nothing is unsent when the two are
      // compared. The drawn user starts, which varies who has to rebase.
      if (what === "send" || step === 9) for (const from of [at, 1 - at]) users[from]!.sendTo([users[1 - from]!]);
      else if (typeof what === "string") users[at]!.replay(what);
      else act(users[at]!, what);
    }
    const texts = users.map(({ model }) => textsIn(model));
    expect(texts[1], `seed ${seed}`).toBe(texts[0]);
    // The back references ask for the same row and the matching value: "A2=5 B2=105" counts, "A2=5
    // B2=103" doesn't.
    const rows = [...texts[0]!.matchAll(/A(\d+)=(\d) B\1=10\2/g)].map(([, , value]) => value);
    // A complete row gives two texts, so 12 texts must yield 6 pairs with 6 different values. A
    // cell without its partner or a doubled row breaks this. Empty strings are filtered out so
    // that a workbook without text counts as 0.
    expect([rows.length, new Set(rows).size], `seed ${seed}: ${texts[0]}`).toEqual(
      Array(2).fill(texts[0]!.split(" ").filter(Boolean).length / 2),
    );
  }
});

test("a filter moves with its cells, and stays removed after undo", async () => {
  const users = openUsers(await openSheet('<row r="1"><c><v>1</v></c></row><row r="2"><c><v>2</v></c></row>'));
  const [first, second] = users;
  const filtersAfter = (row: number) => {
    act(second, insertRow(row));
    first.sendTo([second]);
    second.sendTo([first]);
    return users.map(({ model }) => model.worksheet[0]!.autoFilter.ref);
  };
  act(first, (context) => createAutoFilter(context, [0, 0, 0, 1, 0]));
  // The new row 2 lies inside A1:A2, so the filter grows by one row.
  expect(filtersAfter(2)).toEqual(["A1:A3", "A1:A3"]);
  first.replay("undo");
  // The second user inserts this row before hearing of the undo, and that must not bring the
  // filter back.
  expect(filtersAfter(2)).toEqual([undefined, undefined]);
});

test("undoing all edits of one user keeps the text of the other", async () => {
  const start = await openSheet("");
  for (let seed = 0; seed < 100; seed++) {
    const dice = new SeededRandom(seed);
    const users = openUsers(start);
    const send = () => users.forEach((user, at) => void user.sendTo([users[1 - at]!]));
    for (let step = 0; step < 30; step++) {
      const at = dice.below(2);
      const row = dice.below(8) + 1;
      // User 0 writes into column A and user 1 into column B, so neither overwrites the other. A
      // text such as "1.12" tells who wrote it and in which step.
      const doings = {
        write: write(`${"AB"[at]}${row}`, `${at}.${step}`),
        insert: insertRow(row),
        send,
        undo: undefined,
      };
      const what = dice.pick(["write", "write", "insert", "undo", "send"]);
      if (what === "send") send();
      else if (what === "undo") users[at]!.replay("undo");
      else act(users[at]!, doings[what]);
    }
    send();
    const textsOf = (at: number) =>
      [...textsIn(users[0].model).matchAll(new RegExp(`=(${at}\\.\\d+)`, "g"))].map(([, text]) => text);
    // Taken after the last exchange and before undoing, so it is what has to survive.
    const theirs = textsOf(1);
    users[0].undoAll();
    // Only the texts and their order are compared, because undoing inserted rows may move them to
    // other rows.
    expect([textsOf(0), textsOf(1)], `seed ${seed}`).toEqual([[], theirs]);
  }
});
