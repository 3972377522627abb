/*
 * Checks what becomes of a workbook when two users move, sort, insert or delete the same cells and
 * then undo and redo in varying orders: values must return to their cells, and formulas, notes and
 * rules must follow them. Most tests commit results to a SharedWorkbook, whose one model stands
 * for both users. Others use two SharingUser objects, each with a model of its own, and decide
 * when the steps of one reach the other. Replays that can't be carried out are listed in refused,
 * which several tests require to be empty. The last test runs random series from fixed seeds.
 */
import { formulaTextAt } from "@zorvy/instructions";
import { ShiftAxis } from "@zorvy/ranges";
import {
  buildClipboardRange,
  cellFormatAt,
  clearContents,
  deleteCells,
  deleteColumns,
  deleteRows,
  deleteSheet,
  type InstructionContext,
  insertCells,
  insertRows,
  moveLines,
  renameSheet,
  setCellValues,
  setFont,
  setNote,
  setRowHeight,
  sortRows,
} from "@zorvy/sheet-operations";
import {
  at,
  cellAt,
  contentsOf,
  differenceOf,
  edit,
  openSheet,
  runOperation,
  testHost,
} from "@zorvy/sheet-operations/testing";
import { Dice } from "@zorvy/utils/testing";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { expect, test } from "vitest";
import type { DoAgain } from "../history/cutInTime.ts";
import { doAgain } from "../mending/doAgain.ts";
import { SharedWorkbook } from "../testing/SharedWorkbook.ts";
import { SharingUser } from "../testing/SharingUser.ts";
import { userOf } from "../testing/userOf.ts";

/**
 * Binds the host of the tests, as a DoAgain gets only the model and the steps.
 */
const again: DoAgain = (model, steps) => doAgain(model, testHost, steps);

/**
 * With satisfies, the entries are checked but the keys stay literal types, so the tables below can
 * name operations and a misspelt name doesn't compile. The last argument of a move is the index of
 * the line before which the lines go, counted before the move: rows 1:2 with 4 go before row 5 and
 * end up as rows 3 and 4.
 */
const operations = {
  "deletes a column": (context) => deleteColumns(context, 0, 1),
  "deletes rows": (context) => deleteRows(context, 0, 1, 2),
  "deletes cells": (context) => deleteCells(context, at("A2:A3"), ShiftAxis.X),
  "deletes cells below": (context) => deleteCells(context, at("A4:B4"), ShiftAxis.X),
  "deletes cells around": (context) => deleteCells(context, at("A3:B4"), ShiftAxis.X),
  "deletes the sheet": (context) => deleteSheet(context, 0),
  "inserts a row": (context) => insertRows(context, 0, 1),
  "moves a column": (context) => moveLines(context, at("C:C"), 0),
  "moves rows": (context) => moveLines(context, at("1:2"), 4),
  "sorts rows": (context) => sortRows(context, { area: at("A1:D2"), column: 0, order: { descending: true } }),
} satisfies Readonly<Record<string, (context: InstructionContext) => unknown>>;

/** Four rows and columns in which each cell has a value of its own. */
function openNumbers(): Promise<SpreadsheetModel> {
  // The digits tell where a value belongs: 23 is row 2, column 3, which is C2. So a value in the
  // wrong place shows where it came from.
  const rows = [1, 2, 3, 4].map(
    (row) => `<row>${[1, 2, 3, 4].map((col) => `<c><v>${row}${col}</v></c>`).join("")}</row>`,
  );
  return openSheet(rows.join(""), { sheets: { Other: "<sheetData/>" } });
}

function valuesIn({ model }: SharedWorkbook): string[] {
  // Reads far beyond the four rows and columns of numbers, as steps can push values outwards. A
  // match without any result is null, hence the empty list.
  return contentsOf(model, "A1:P16").join(" ").match(/\d+/g) ?? [];
}

test.each<[keyof typeof operations, keyof typeof operations]>([
  ["deletes a column", "deletes rows"],
  ["deletes a column", "moves rows"],
  ["deletes rows", "moves a column"],
  ["inserts a row", "moves a column"],
  ["inserts a row", "deletes the sheet"],
  ["moves a column", "moves rows"],
  ["sorts rows", "moves rows"],
  ["deletes cells", "deletes cells below"],
  ["deletes cells", "deletes cells around"],
])(
  "every value is back in its cell when one user %s, another one %s, and both undo that in any order",
  async (...names) => {
    const model = await openNumbers();
    // Four runs in all: either user acts first, and either one undoes first.
    for (const first of [0, 1]) {
      for (const undone of [0, 1]) {
        const shared = new SharedWorkbook(model, again);
        for (const user of [first, 1 - first]) {
          const applied = runOperation(shared.model, operations[names[user]!]);
          // The second operation runs on what the first has left and can come to nothing there.
          // When the sheet is deleted first, for instance, index 0 is the empty other sheet by
          // then. Only a real result is committed.
          if (applied) shared.commit(user, applied);
        }
        for (const user of [undone, 1 - undone]) shared.replay(user, "undo");
        // The range goes one column and two rows past the numbers, so a value that is left just
        // outside is noticed too. The empty list says that no replay was refused.
        expect([contentsOf(shared.model, "A1:E6"), shared.refused]).toEqual([contentsOf(model, "A1:E6"), []]);
      }
    }
  },
);

type Operation = (context: InstructionContext) => unknown;

const cut =
  (from: string, to: string): Operation =>
  (context) =>
    buildClipboardRange(context, at(from), at(to), { cut: true });

// The first list is user 0's, the second user 1's. In the last case the sort puts 42 into B3 and
// 32 into B4, and user 1 cuts the 42 to F2. When the sort is undone first, 42 must not turn up in
// B4 while it still lies in F2.
test.each<[string, Operation[], Operation[]]>([
  [
    "an inserted column that is deleted before one of its cells moves",
    [(context) => insertCells(context, at("C:C"), ShiftAxis.X)],
    [(context) => deleteColumns(context, 0, 2), (context) => deleteCells(context, at("A2"), ShiftAxis.X)],
  ],
  [
    "a cut from a row that is moved before it loses a column",
    [cut("A1", "F2"), (context) => moveLines(context, at("1:1"), 4)],
    [(context) => deleteColumns(context, 0, 1)],
  ],
  [
    "sorted rows out of which a cell is cut",
    [(context) => sortRows(context, { area: at("B3:B4"), column: 1, order: { descending: true } })],
    [cut("B3", "F2")],
  ],
])(
  "every value is in one cell, and in the end in its own, after %s, and undo of first that and then this",
  async (_, ...edits) => {
    const model = await openNumbers();
    const shared = new SharedWorkbook(model, again);
    for (const [user, operations] of edits.entries())
      for (const operate of operations) shared.commit(user, runOperation(shared.model, operate)!);
    // User 0 undoes as often as he has operations, and then user 1 does: lists of one and two
    // operations give 0, 1, 1. The parameter hides the imported function of the same name here.
    for (const user of edits.flatMap((operations, at) => operations.map(() => at))) {
      shared.replay(user, "undo");
      const values = valuesIn(shared);
      // A set drops repeated values, so the two lists differ as soon as one value is in two cells.
      // That none is missing is checked after the loop.
      expect(values).toEqual([...new Set(values)]);
    }
    expect([contentsOf(shared.model, "A1:G6"), shared.refused]).toEqual([contentsOf(model, "A1:G6"), []]);
  },
);

/**
 * Sorts A1 to A7 only, so the total in row 8 of the next test stays out of it.
 */
const order =
  (descending: boolean): Operation =>
  (context) =>
    sortRows(context, { area: at("A1:A7"), column: 0, order: { descending } });
/**
 * Takes row numbers as the sheet shows them, from 1, while deleteRows counts from 0: removeRow(2,
 * 3) passes 1 and 2. Without a second number, one row is deleted.
 */
const removeRow =
  (row: number, last = row): Operation =>
  (context) =>
    deleteRows(context, 0, row - 1, last - 1);
/**
 * The new row gets the given number: addRow(3) makes row 3 blank, and the former row 3 becomes row
 * 4.
 */
const addRow =
  (row: number): Operation =>
  (context) =>
    insertRows(context, 0, row - 1);
const type =
  (cell: string, value: number | string): Operation =>
  (context) =>
    setCellValues(context, [{ path: cellAt(cell), value }]);

// The last list says whose turn it is to undo. In the first two cases user 0 has two steps but
// three turns, which leaves one for an undo that can't be carried out until user 1 has brought the
// deleted row back.
test.each<[string, "at once" | "in turn", [user: 0 | 1, Operation][], (0 | 1)[]]>([
  [
    "deletes a row that the first has sorted, who also cuts one",
    "at once",
    [
      [0, order(true)],
      [0, cut("8:8", "4:4")],
      [1, removeRow(3)],
    ],
    [0, 0, 1, 0],
  ],
  [
    "deletes a row that the first has sorted and cut",
    "at once",
    [
      [0, order(true)],
      [0, cut("5:5", "10:10")],
      [1, removeRow(3)],
    ],
    [0, 0, 1, 0],
  ],
  [
    "sorts twice where the first has inserted a row",
    "in turn",
    [
      [0, addRow(3)],
      [1, order(true)],
      [1, order(false)],
    ],
    [0, 1, 1],
  ],
  [
    "deletes two rows that the first has sorted",
    "in turn",
    [
      [0, order(true)],
      [1, removeRow(1)],
      [0, type("A2", 8)],
      [1, removeRow(1)],
    ],
    [0, 0, 1, 1],
  ],
  [
    "types twice into a cell below a row that the first deletes, who has typed there, too",
    "at once",
    [
      [0, type("A3", 8)],
      [0, removeRow(2)],
      [1, type("A3", 9)],
      [1, type("A3", 10)],
    ],
    [0, 1, 0, 1],
  ],
  [
    "types a first text into a row that the first deletes together with one of his own",
    "at once",
    [
      [0, type("A2", "One")],
      [0, removeRow(2, 3)],
      [1, type("A3", "Two")],
    ],
    [0, 1, 0],
  ],
  [
    "deletes a row on which the first has put a blank one, who has typed below it before",
    "in turn",
    [
      [0, type("A5", 8)],
      [0, cut("9:10", "1:2")],
      [1, removeRow(2)],
    ],
    [0, 0, 1],
  ],
])(
  "all rows are back, and a total reads them, once two users have undone all, of whom the second %s",
  async (_, when, edits, undone) => {
    // The total stands in A8, right below the cells it reads. Steps that move or delete rows also
    // change its range, so comparing row 8 in the end covers that range too.
    const numbers = [3, 6, 2, 5, 1, 7, 4].map((number) => `<row><c><v>${number}</v></c></row>`).join("");
    const model = await openSheet(`${numbers}<row><c><f>SUM(A1:A7)</f></c></row>`);
    const users = [new SharingUser(model, again), new SharingUser(model, again)] as const;
    // Passes the steps of one user on to the other. Until then the other one's model doesn't have
    // them, and that is what makes steps happen at once.
    const send = (user: 0 | 1) => users[user].sendTo([users[1 - user]!]);
    for (const [user, operate] of edits) {
      users[user].edit(runOperation(users[user].model, operate)!.cmd.bundle);
      // In turn, each step arrives before the next edit is made. At once, both users finish their
      // edits first, each on a model without the other's, and the steps cross only below.
      if (when === "in turn") send(user);
    }
    // Whoever makes the first edit in the table also sends first, so the order of the table
    // decides whose steps arrive first.
    const [[first]] = edits as [[0 | 1, Operation]];
    for (const user of [first, 1 - first] as (0 | 1)[]) send(user);
    for (const user of undone) {
      users[user].replay("undo");
      // Sent right away, so the next undo starts from a model that already has this one.
      send(user);
    }
    // Each user applies the steps to his own model, so both have to be back at the start.
    for (const user of users) expect(contentsOf(user.model, "A1:A12")).toEqual(contentsOf(model, "A1:A12"));
  },
);

// In the first case, user 1 puts the blank row 2 on row 1, which takes 11 to 14 off the sheet.
// Then he puts rows 1:2, both blank by now, on rows 2:3, where 21 to 24 have been since the
// insertion. The undos have to bring back both rows.
test.each<[string, [user: 0 | 1, Operation][]]>([
  [
    "has put a blank row of the first one on others",
    [
      [0, addRow(2)],
      [1, cut("2:2", "1:1")],
      [1, cut("1:2", "2:3")],
    ],
  ],
  [
    "deletes the new place of a row into which the first one has typed before he cut it",
    [
      [0, type("A4", 8)],
      [0, cut("4:4", "6:6")],
      [1, removeRow(5, 6)],
      [1, removeRow(1)],
    ],
  ],
  [
    "writes into a row that the first one has put there, and inserts another one below it",
    [
      [0, cut("1:2", "3:4")],
      [1, addRow(4)],
      [1, type("A3", 8)],
    ],
  ],
  [
    "puts the place that a row of the first one has left on the place of another one",
    [
      [0, cut("4:4", "6:6")],
      [0, cut("2:2", "4:4")],
      [1, addRow(1)],
      [1, cut("3:3", "7:7")],
    ],
  ],
  [
    "moves blank rows of the first one, who has put them on another one",
    [
      [0, (context) => insertRows(context, 0, 0, 1)],
      [1, cut("2:2", "1:1")],
      [0, cut("1:2", "2:3")],
      [1, cut("1:1", "2:2")],
      [1, cut("1:1", "2:2")],
    ],
  ],
])("each value is back in its cell once two users have undone all in turn, of whom the second %s", async (_, edits) => {
  const model = await openNumbers();
  // Extra turns before the alternating ones, so that either user can get ahead of the other by one
  // or two undos.
  for (const first of [[0], [1], [0, 0], [1, 1]]) {
    const shared = new SharedWorkbook(model, again);
    for (const [user, operate] of edits) shared.commit(user, runOperation(shared.model, operate)!);
    // These are eleven or twelve turns for three to five steps, so an undo that has to wait for
    // one of the other user gets another chance. Turns that are left over must change nothing.
    for (const user of [...first, ...[0, 1, 0, 1, 0, 1, 0, 1, 0, 1]]) shared.replay(user, "undo");
    expect(contentsOf(shared.model, "A1:F8"), `${first} first`).toEqual(contentsOf(model, "A1:F8"));
  }
});

test.each<[string, Operation]>([
  ["word", (context) => setCellValues(context, [{ path: cellAt("A1"), value: "Same" }])],
  ["format", (context) => setFont(context, [at("A1")], { b: true })],
  ["new order", (context) => sortRows(context, { area: at("B1:B2"), column: 1, order: { descending: false } })],
  ["height", (context) => setRowHeight(context, 0, [0, 0], 40)],
  ["name", (context) => renameSheet(context, 0, "Same")],
])(
  "a %s that two users give cells or their sheet at once stays until both have taken it back, and comes back with either",
  async (_, operate) => {
    const model = await openSheet("<row><c/><c><v>2</v></c></row><row><c/><c><v>1</v></c></row>");
    // One check serves all five cases, because the start meets none of its conditions: its first
    // row reads ". 2", which the word turns into "Same 2" and the ascending sort into ". 1".
    const isThere = ({ model }: SharedWorkbook) =>
      ["Same 2", ". 1"].includes(contentsOf(model, "A1:B1")[0]!) ||
      !!cellFormatAt(model, cellAt("A1")).font?.b ||
      model.worksheet[0]!.sheetData.rowProperties(0)?.ht === 40 ||
      model.workbook.sheets.sheet[0]!.name === "Same";
    for (const users of [
      [0, 1],
      [1, 0],
    ]) {
      const shared = new SharedWorkbook(model, again);
      shared.commitAtOnce(0, runOperation(model, operate)!, runOperation(model, operate)!);
      // The replays run while this list is built, both undos and then both redos, so each entry is
      // the state right after one replay. The change must outlast the first undo, go with the
      // second and be back from the first redo on: true, false, true, true.
      const seen = (["undo", "redo"] as const).flatMap((way) =>
        users.map((user) => shared.replay(user, way) && isThere(shared)),
      );
      expect(seen, `${users[0]} is the first`).toEqual([true, false, true, true]);
    }
  },
);

test.each<[string, string, Operation]>([
  ["2:2", "moves it", (context) => moveLines(context, at("2:2"), 4)],
  ["B:B", "moves it", (context) => moveLines(context, at("B:B"), 4)],
  ["B:B", "deletes some of its rows", (context) => deleteRows(context, 0, 0, 1)],
])(
  "%s is as empty as before once its user and another one, who %s at that moment, have redone all",
  async (range, _, other) => {
    // The sum is in column B, so clearing B:B removes it as well, while clearing 2:2 only empties
    // one of the cells it reads.
    const sum = { path: cellAt("B7"), value: { formula: "=SUM(B1:B4)" } };
    const start = edit(await openNumbers(), (context) => setCellValues(context, [sum]));
    const edits = [(context: InstructionContext) => clearContents(context, [at(range)]), other];
    const [own, theirs] = edits.map((operate) => runOperation(start, operate)!);
    for (const redone of [0, 1]) {
      const shared = new SharedWorkbook(start, again);
      shared.commitAtOnce(0, own!, theirs!);
      // What both steps give together is the goal of the redos, whichever user redoes first.
      const both = contentsOf(shared.model, "A1:F8");
      for (const user of [0, 1]) shared.replay(user, "undo");
      expect(contentsOf(shared.model, "A1:F8")).toEqual(contentsOf(start, "A1:F8"));
      for (const user of [redone, 1 - redone]) shared.replay(user, "redo");
      expect([contentsOf(shared.model, "A1:F8"), shared.refused]).toEqual([both, []]);
    }
  },
);

test("deleted rows come back in their order when another user has deleted some of them at the same moment", async () => {
  const model = await openSheet([1, 2, 3, 4, 5, 6, 7].map((row) => `<row><c><v>${row}</v></c></row>`).join(""));
  const shared = new SharedWorkbook(model, again);
  shared.commit(0, runOperation(model, (context) => deleteRows(context, 0, 5, 6))!);
  // Both start from the five rows that are left. Index 4 alone is row 5, and indices 3 to 4 are
  // rows 4 and 5, so row 5 is deleted by both users.
  const [one, other] = [4, 3].map(
    (first) => runOperation(shared.model, (context) => deleteRows(context, 0, first, 4))!,
  );
  shared.commitAtOnce(1, one!, other!);
  // User 1 takes back his one deletion, then user 0 his two, the later one first. Rows 6 and 7
  // thus come last and have to find their place below rows 4 and 5.
  for (const user of [1, 0, 0]) shared.replay(user, "undo");
  expect(contentsOf(shared.model, "A1:A8")).toEqual(contentsOf(model, "A1:A8"));
});

test.each(["deletes rows", "deletes the sheet"] as const)(
  "cut cells go back to their place once another user who %s there has undone, redone and undone that",
  async (deletion) => {
    const model = await openNumbers();
    const shared = new SharedWorkbook(model, again);
    // Moves 21, 31 and 41 to F2:F4. Deleting rows 2 and 3 then hits only two of these three cells,
    // whereas deleting the sheet takes them all.
    const cut = (context: InstructionContext) => buildClipboardRange(context, at("A2:A4"), at("F2"), { cut: true });
    shared.commit(0, runOperation(model, cut)!);
    shared.replay(0, "undo");
    shared.commit(1, runOperation(shared.model, operations[deletion])!);
    // The cut is redone while the deletion stands, so some or all of its cells are missing. They
    // come back, go and come back again before the cut itself is undone.
    shared.replay(0, "redo");
    for (const way of ["undo", "redo", "undo"] as const) shared.replay(1, way);
    shared.replay(0, "undo");
    expect([contentsOf(shared.model, "A1:F6"), shared.refused]).toEqual([contentsOf(model, "A1:F6"), []]);
  },
);

test("a sorted column can be deleted, and comes back as it was, where another user has inserted some of its rows", async () => {
  const shared = new SharedWorkbook(await openNumbers(), again);
  // The two blank rows come in below row 1, so C3:C5 hold a blank, 23 and 33. The sorted area
  // therefore covers an inserted row as well as former ones.
  const sort = { area: at("C3:C5"), column: 2, order: { descending: true } };
  shared.commit(0, runOperation(shared.model, (context) => insertRows(context, 0, 1, 2))!);
  shared.commit(1, runOperation(shared.model, (context) => sortRows(context, sort))!);
  const sorted = contentsOf(shared.model, "A1:E6");
  shared.commit(1, runOperation(shared.model, (context) => deleteColumns(context, 0, 2))!);
  shared.replay(1, "undo");
  expect(contentsOf(shared.model, "A1:E6")).toEqual(sorted);
});

test("a formula reads the same again once its user has taken back its deletion, and another one that of what it reads", async () => {
  const model = await openSheet(`<row><c><v>1</v></c><c><v>2</v></c><c><f>A1+SUM(A1:B1)</f></c></row>`);
  for (const first of [0, 1]) {
    for (const undone of [0, 1]) {
      const shared = new SharedWorkbook(model, again);
      for (const user of [first, 1 - first]) {
        // User 1 deletes column A, which the formula reads, and user 0 the column of the formula
        // itself. That is index 2 if he is first, but index 1 once column A is gone, and 2 - first
        // gives both.
        const column = user === 1 ? 0 : 2 - first;
        shared.commit(user, runOperation(shared.model, (context) => deleteColumns(context, 0, column))!);
      }
      for (const user of [undone, 1 - undone]) shared.replay(user, "undo");
      expect(contentsOf(shared.model, "A1:D1")).toEqual(contentsOf(model, "A1:D1"));
    }
  }
});

test("a number that is typed over a formula stays there when another user deletes what that has read once more", async () => {
  const shared = new SharedWorkbook(await openSheet(`<row><c><v>1</v></c><c><f>A1*2</f></c></row>`), again);
  // Once column A is deleted, the formula has moved from B1 to A1, so 70 is typed over it there.
  const edits = [(context: InstructionContext) => deleteColumns(context, 0, 0), type("A1", 70)];
  for (const [user, operate] of edits.entries()) shared.commit(user, runOperation(shared.model, operate)!);
  // User 1 is first both times. His redo meets the formula in B1, as column A is back by then, and
  // the redone deletion moves the cell to A1 again. It has to arrive there with 70 and not with
  // the formula.
  for (const way of ["undo", "redo"] as const) for (const user of [1, 0]) shared.replay(user, way);
  expect(contentsOf(shared.model, "A1:B1")).toEqual(["70 ."]);
});

// The last field is the range after the first undo, when only the second user's step is left. In
// the last case row 4 goes before row 6 and becomes row 5, so the range has to grow to B2:B5 to
// keep all its cells.
test.each<[string, string, Operation, Operation, string]>([
  [
    "moves its first row up",
    "moves its column",
    (context) => moveLines(context, at("2:2"), 0),
    (context) => moveLines(context, at("B:B"), 4),
    "D2:D4",
  ],
  [
    "deletes its first row",
    "moves the next one to its end",
    (context) => deleteRows(context, 0, 1),
    (context) => moveLines(context, at("2:2"), 3),
    "B2:B4",
  ],
  [
    "cuts one of its cells to another",
    "deletes the cell above them",
    cut("B3", "B2"),
    (context) => deleteCells(context, at("B1"), ShiftAxis.Y),
    "B1:B3",
  ],
  [
    "inserts a cell before its first one",
    "moves its last row down",
    (context) => insertCells(context, at("B2"), ShiftAxis.X),
    (context) => moveLines(context, at("4:4"), 5),
    "B2:B5",
  ],
])(
  "a sum reads all of its cells when a user who %s undoes that before another one who %s",
  async (_, __, first, second, between) => {
    // The sum is on the other sheet, so the steps change what it reads but not its own place.
    const sum = (context: InstructionContext) =>
      setCellValues(context, [{ path: [1, 0, 0], value: { formula: "=SUM(Data!B2:B4)" } }]);
    const shared = new SharedWorkbook(edit(await openNumbers(), sum), again);
    for (const [user, operate] of [first, second].entries()) shared.commit(user, runOperation(shared.model, operate)!);
    // User 0 undoes first, and the formula is read after each undo, so the first text still shows
    // user 1's step and the second shows the start.
    const sums = [0, 1].map((user) => {
      shared.replay(user, "undo");
      return formulaTextAt(shared.model.worksheet[1]!.sheetData, 0, 0);
    });
    expect(sums).toEqual([`SUM(Data!${between})`, "SUM(Data!B2:B4)"]);
  },
);

test("a note is on its cell again when a sheet comes back from which its user has taken an inserted row meanwhile", async () => {
  const model = edit(await openSheet("<row><c><v>1</v></c></row>", { sheets: { Other: "<sheetData/>" } }), (context) =>
    setNote(context, cellAt("A1"), "Why?"),
  );
  const shared = new SharedWorkbook(model, again);
  shared.commit(0, runOperation(model, (context) => insertRows(context, 0, 0))!);
  shared.commit(1, runOperation(shared.model, (context) => deleteSheet(context, 0))!);
  // The inserted row has pushed the note to A2. User 0 takes that row back while the sheet is
  // gone, so when user 1's undo restores the sheet, it must come without the row and with the note
  // on A1.
  for (const user of [0, 1]) shared.replay(user, "undo");
  const { comments, sheetData } = shared.model.worksheet[0]!;
  expect([comments.commentList.comment.map(({ ref }) => ref), sheetData.numberAt(0, 0)]).toEqual([["A1"], 1]);
});

test("a note stays on its cell when a deleted row comes back above it, though another user has moved that cell", async () => {
  const model = edit(await openNumbers(), (context) => setNote(context, cellAt("A3"), "Why?"));
  const shared = new SharedWorkbook(model, again);
  shared.commit(0, runOperation(model, (context) => deleteRows(context, 0, 0))!);
  // With row 1 deleted, 31 and its note are in A2. Moving row 2 before row 4 takes them to A3, and
  // the row that comes back above pushes them to A4.
  shared.commit(1, runOperation(shared.model, (context) => moveLines(context, at("2:2"), 3))!);
  shared.replay(0, "undo");
  const [note] = shared.model.worksheet[0]!.comments.commentList.comment;
  // Looks up the cell at the note's own address, so the note and its value have to have moved
  // together.
  expect(contentsOf(shared.model, note!.ref!)).toEqual(["31"]);
});

test("a rule is on all of its cells again once one user has taken back a cut from there, and another one a sorting", async () => {
  // The rule covers column C too, which neither the cut nor the sorting touches, so those steps
  // concern only a part of its range.
  const rule = `<conditionalFormatting sqref="A1:C4"><cfRule type="containsBlanks" priority="1"/></conditionalFormatting>`;
  const rows = [3, 1, 4, 2].map((row) => `<row><c><v>${row}</v></c><c><v>${row}1</v></c></row>`);
  const model = await openSheet(rows.join(""), { after: rule });
  const sort = { area: at("A1:B4"), column: 0, order: { descending: true } };
  const edits = [cut("A3:B3", "A2"), (context: InstructionContext) => sortRows(context, sort)];
  for (const first of [0, 1]) {
    for (const undone of [0, 1]) {
      const shared = new SharedWorkbook(model, again);
      const run = (user: number, operate: Operation) => shared.commit(user, runOperation(shared.model, operate)!);
      // So the workbook is in no former state in the end.
      run(first, edits[first]!);
      // This user makes two steps but has one undo, which takes back his cut or sorting and leaves
      // the note.
      run(1 - first, (context) => setNote(context, cellAt("F1"), "Stays"));
      run(1 - first, edits[1 - first]!);
      for (const user of [undone, 1 - undone]) shared.replay(user, "undo");
      // Expects one rule with one range, so a range left in pieces or a second copy of the rule
      // fails.
      expect(shared.model.worksheet[0]!.conditionalFormatting.map(({ sqref }) => sqref)).toEqual([["A1:C4"]]);
    }
  }
});

/** Deletes, inserts, moves or sorts some rows, or does that to columns or single cells. */
function rearrange(context: InstructionContext, dice: Dice): void {
  // The order of the draws matters: if one is added, dropped or moved, the same seed gives another
  // series.
  const [top, left] = [dice.below(4), dice.below(4)];
  const [bottom, right] = [top + dice.below(3), left + dice.below(3)];
  const area = [0, top, left, bottom, right] as const;
  const axis = dice.pick([ShiftAxis.X, ShiftAxis.Y]);
  // A path is sheet, top, left, bottom, right, and -1 leaves a side open for whole lines: [0, 1,
  // -1, 2, -1] is rows 2 to 3.
  const lines = axis === ShiftAxis.Y ? ([0, top, -1, bottom, -1] as const) : ([0, -1, left, -1, right] as const);
  // One time in three, a deletion or insertion is of single cells instead of whole lines. Moves
  // always take lines, and sorts always take the area.
  const path = dice.oneIn(3) ? area : lines;
  // Deletions are listed twice, so they come up more often than each of the other kinds.
  const act = dice.pick(["delete", "delete", "insert", "move", "sort"]);
  if (act === "delete") deleteCells(context, path, axis);
  else if (act === "insert") insertCells(context, path, axis);
  else if (act === "move") moveLines(context, lines, dice.below(5));
  else sortRows(context, { area, column: left, order: { descending: true } });
}

/** The numbers, and something of each kind that reads some of them or lies there. */
async function openReadNumbers(): Promise<SpreadsheetModel> {
  const rows = [1, 2, 3, 4].map(
    (row) => `<row>${[1, 2, 3, 4].map((col) => `<c><v>${row}${col}</v></c>`).join("")}</row>`,
  );
  // The same index, counted from 0, serves as column and row, so the shape reaches from B2 to D4.
  const corner = (tag: string, line: number) =>
    `<xdr:${tag}><xdr:col>${line}</xdr:col><xdr:colOff>9</xdr:colOff><xdr:row>${line}</xdr:row><xdr:rowOff>7</xdr:rowOff></xdr:${tag}>`;
  // Everything here refers to cells among the numbers, where the random steps start, so a step can
  // change a rule, a list, a shape, a name and sums on another sheet all at once.
  const model = await openSheet(rows.join(""), {
    after: `<conditionalFormatting sqref="B2:C4"><cfRule type="expression" priority="1"><formula>B2=$D$2</formula></cfRule></conditionalFormatting>
      <dataValidations><dataValidation type="list" sqref="B2:B4"><formula1>$C$2:$C$4</formula1></dataValidation></dataValidations>
      <drawing r:id="drawing"/>`,
    sheets: { Sums: "<sheetData><row><c><f>SUM(Data!B2:B4)</f></c><c><f>SUM(Data!A1:C3)</f></c></row></sheetData>" },
    workbook: `<definedNames><definedName name="Sum">SUM(Data!$B$2:$B$4)</definedName></definedNames>`,
    parts: {
      "xl/drawings/drawing1.xml": {
        content: `<xdr:wsDr><xdr:twoCellAnchor>${corner("from", 1)}${corner("to", 3)}<xdr:sp/></xdr:twoCellAnchor></xdr:wsDr>`,
        type: "drawing",
        from: "xl/worksheets/sheet1.xml",
        id: "drawing",
      },
    },
  });
  return edit(model, (context) => setNote(context, cellAt("B3"), "Why?"));
}

test.each<[string, Operation, Operation]>([
  ["a sorting", order(true), order(false)],
  ["two new rows", (context) => insertRows(context, 0, 1, 2), cut("4:4", "3:3")],
])(
  "undo of %s that another user has made impossible at that moment can be had once he has taken back what he did",
  async (_, own, other) => {
    const model = await openNumbers();
    const users = [userOf(model), userOf(model)] as const;
    // Exchanges in both directions what the users have done so far.
    const send = () => users.forEach((user, at) => void user.sendTo([users[1 - at]!]));
    const run = (user: SharingUser, operate: Operation) => user.edit(runOperation(user.model, operate)!.cmd.bundle);
    run(users[1], own);
    send();
    // This undo isn't sent until the other user has made his step, so the two cross. In the second
    // case he has meanwhile cut 21 to 24 into row 3, one of the rows that the undo would remove.
    users[1].replay("undo");
    run(users[0], other);
    // User 0 first takes back the step that is in the way. Once that has been sent, user 1 asks
    // for his undo again, and now it has to work.
    for (const user of users) {
      send();
      user.replay("undo");
    }
    send();
    for (const user of users) expect(contentsOf(user.model, "A1:E9")).toEqual(contentsOf(model, "A1:E9"));
  },
);

test("no undo takes a value away, and the workbook is as it was once all is undone or redone, unless a user has been told otherwise", async () => {
  const model = await openReadNumbers();
  for (let seed = 0; seed < 100; seed++) {
    // A series depends on its seed alone, and the messages below name it, so a failing series can
    // be repeated by itself.
    const dice = new Dice(seed);
    const shared = new SharedWorkbook(model, again);
    // The filter also does the work: for each drawn user it runs and commits a random step, and it
    // drops the user if the step came to nothing. What remains has one entry per committed step.
    const users = Array.from({ length: 3 }, () => dice.below(2)).filter((user) => {
      const applied = runOperation(shared.model, (context) => rearrange(context, dice));
      if (applied) shared.commit(user, applied);
      return !!applied;
    });
    const edited = shared.model;
    // The redos go on from where the undos have ended, so the second pass has to lead from the
    // start back to the edited workbook.
    for (const [way, end] of [
      ["undo", model],
      ["redo", edited],
    ] as const) {
      const left = [...users];
      while (left.length) {
        const before = valuesIn(shared);
        // This draws a user, not a step: which of his steps is replayed follows from his own
        // history. So the two users mix at random, while each goes through his steps in order.
        shared.replay(left.splice(dice.below(left.length), 1)[0]!, way);
        // Only undos are held to this, as a redo may rightly take values away when it repeats a
        // deletion.
        if (way === "undo") expect(valuesIn(shared), `of series ${seed}`).toEqual(expect.arrayContaining(before));
      }
      // After a refusal some step is still in place or missing, so the end state is compared only
      // if there was none.
      if (!shared.refused.length)
        expect(differenceOf(shared.model, end), `after ${way} in series ${seed}`).toBeUndefined();
    }
  }
});
