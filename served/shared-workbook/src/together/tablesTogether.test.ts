/*
 * Lets two or three users change their own copies of one workbook at the same moment, exchange the
 * changes in various orders, and checks that the tables and filtered lists end up alike for
 * everybody. A start model comes from openList or openTotals; operations run through runOperation
 * on a user's current model, and the resulting bundle goes to that user's edit, from where sendTo
 * passes it on and replay takes it back or does it again. listIn condenses a model to one line of
 * text, so an expectation covers the table's range, its rows, a formula's range and faults at
 * once. The order of sendTo calls matters throughout, since it decides whose row or name comes
 * first. Row and column numbers given to operations count from zero, whereas cell names count from
 * one.
 */
import { ShiftAxis } from "@zorvy/ranges";
import {
  buildClipboardRange,
  cellFormatAt,
  createAutoFilter,
  deleteCells,
  deleteColumns,
  deleteRows,
  type InstructionContext,
  insertCells,
  insertColumns,
  insertRows,
  moveLines,
  pasteCells,
  setFont,
  setNumberFormat,
  sortRows,
  writeCellText,
} from "@zorvy/sheet-operations";
import {
  at,
  cellAt,
  contentsOf,
  edit,
  findFaults,
  mapCells,
  openSheet,
  runOperation,
  testHost,
} from "@zorvy/sheet-operations/testing";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { expect, test } from "vitest";
import { doAgain } from "../mending/doAgain.ts";
import { withGrownTables } from "../mending/grownTables.ts";
import { mendWorkbook } from "../mending/mendWorkbook.ts";
import { reasonOf } from "../rebasing/Reason.ts";
import { SharedWorkbook } from "../testing/SharedWorkbook.ts";
import { SharingUser } from "../testing/SharingUser.ts";
import { userOf } from "../testing/userOf.ts";

/**
 * An operation gets its context only when it runs, so the same value can be used on several
 * models, such as both rounds of editTogether, and again on a model that has changed since it was
 * written down.
 */
type Operation = (context: InstructionContext) => unknown;

const type =
  (cell: string, text: string): Operation =>
  (context) =>
    writeCellText(context, cellAt(cell), text);
const cut =
  (from: string, to: string): Operation =>
  (context) =>
    buildClipboardRange(context, at(from), at(to), { cut: true });
/**
 * Takes the fixed range A1:B3, which is the whole list of openList. Cut to E1, the list lands in
 * E1:F3; copied, it stays where it is as well.
 */
const put =
  (to: string, cut: boolean): Operation =>
  (context) =>
    buildClipboardRange(context, at("A1:B3"), at(to), { cut });

/**
 * The table's own range and its filter's range are the same here because there is no totals row.
 * The name Costs is what structured references such as Costs[Cost] in the tests rely on.
 */
const TABLE = `<table id="1" displayName="Costs" ref="A1:B3"><autoFilter ref="A1:B3"/><tableColumns>
  <tableColumn id="1" name="Item"/><tableColumn id="2" name="Cost"/></tableColumns></table>`;

/** A list in A1:B3, and the sum of its costs far below. */
async function openList(isTable: boolean): Promise<SpreadsheetModel> {
  // Splits "Rent 5" into the cells "Rent " and "5", and trims them only when they are written. The
  // unary plus picks the type: "5" is truthy as a number, while "Item " becomes NaN and so a
  // string. A zero would count as a string as well, so the sample rows have none.
  const rows = ["Item Cost", "Rent 5", "Food 7"].map(
    (row) => `<row>${row.replace(/\w+ ?/g, (text) => `<c t="${+text ? "n" : "str"}"><v>${text.trim()}</v></c>`)}</row>`,
  );
  // The id has to match the r:id in the tablePart element below, since that is how the sheet finds
  // its table.
  const part = { content: TABLE, type: "table", from: "xl/worksheets/sheet1.xml", id: "rId1" } as const;
  const table = { after: `<tableParts><tablePart r:id="rId1"/></tableParts>`, parts: { "xl/tables/table1.xml": part } };
  const model = await openSheet(rows.join(""), isTable ? table : {});
  // Only the plain list needs a filter created on it. For a table the operation does nothing and
  // returns true, as the filter is part of its XML already.
  const filter: Operation = (context) => isTable || createAutoFilter(context, at("A1:B3"));
  // The sum reads exactly the data rows, B2:B3, so it shows whether formulas follow when the list
  // grows. It sits far enough down that rows typed below the list don't run into it.
  return edit(model, filter, type("B20", "=SUM(B2:B3)"));
}

/** Where the list is, its rows, and the last cell that a formula reads of a table if it isn't the last one there. */
function listIn(model: SpreadsheetModel): string {
  // A table's range wins over the sheet's own filter range, so the same function serves both kinds
  // of list. After a list has been cut and pasted elsewhere, the range found here is the new one.
  const { autoFilter, tableParts } = model.worksheet[0]!;
  const [table] = tableParts.tablePart;
  const ref = table?.table?.ref ?? autoFilter.ref!;
  // Rows 18 to 22 leave room for the sum in B20 to move up or down by two rows. The pattern takes
  // the end of the first range before a closing parenthesis, or else a #REF! error: "=SUM(B2:B3)"
  // gives "B3".
  const read = /:(\w+)\)|#REF!/.exec(contentsOf(model, "A18:D22").join());
  // Adds something only on disagreement. If the table is A1:B4 and the sum still ends at B3, "B3"
  // comes into the text and the expected list no longer matches. With #REF! there is no captured
  // end, so the error itself is added. Plain filtered lists are exempt from this.
  const missed = table && read && !ref.endsWith(`:${read[1]}`) ? [read[1] ?? read[0]] : [];
  // Faults come last in the same text, so an expected list without them also says that the model
  // has none.
  return [ref, ...contentsOf(model, ref), ...missed, ...findFaults(model)].join(", ");
}

/**
 * The other user's operations, then the list expected when the first user sends before him, then
 * the one when he sends first. The last is left out where the order makes no difference.
 */
type Case = readonly [Operation[], typedFirst: string, typedSecond?: string];

/** What comes of two users' edits, whoever is the first, and again once they have undone and redone them. */
function editTogether(start: SpreadsheetModel, own: Operation[], [other, ...lists]: Case): void {
  // Index 0 is the user with `own`, index 1 the one with `other`; `first` below uses the same
  // numbers, and so do the positions in `lists`.
  const edits = [own, other];
  for (const first of [0, 1]) {
    // Both rounds begin with new users on the same start model, so nothing of the first order of
    // sending can leak into the second.
    const users = edits.map(() => userOf(start));
    const expectList = (list: string) => expect(users.map(({ model }) => listIn(model))).toEqual([list, list]);
    const replay = (user: number, way: "undo" | "redo") => {
      // Takes one step back or forward for each operation, which presumes that every operation
      // made one undo step. Only then does the user send, so the other one gets all the steps
      // together.
      for (const _ of edits[user]!) users[user]!.replay(way);
      users[user]!.sendTo([users[1 - user]!]);
    };
    // Nobody sends before both are through, which is what makes the edits simultaneous. Within one
    // user each operation runs on his current model, since a later one may count on the rows that
    // an earlier one has moved.
    for (const [user, operations] of edits.entries())
      for (const operate of operations) users[user]!.edit(runOperation(users[user]!.model, operate)!.cmd.bundle);
    for (const user of [first, 1 - first]) users[user]!.sendTo([users[1 - user]!]);
    // With `first` at 1 and no second list given, the fallback is the first list, so a case with
    // one list demands the same result in both orders.
    const both = lists[first] ?? lists[0];
    expectList(both);
    // The first undo runs against the order of sending, the redo and the last undo run along with
    // it. Either way the start list has to come back, and redo has to give the very list that the
    // edits gave, not just an equivalent one.
    for (const user of [1 - first, first]) replay(user, "undo");
    expectList(listIn(start));
    for (const user of [first, 1 - first]) replay(user, "redo");
    expectList(both);
    for (const user of [first, 1 - first]) replay(user, "undo");
    expectList(listIn(start));
  }
}

/**
 * What the other user does while the first one types "Gym 30" into row 4. Where both want row 4,
 * whoever sends first keeps it and the other's row follows: "Gym 30, Taxi 9" or "Taxi 9, Gym 30",
 * both in A1:B5. Entries from row 5 on collide with nothing, so one list is enough for them. A row
 * that starts with "Итого", or a pasted one that is wider than the list, is expected to stay
 * outside, which is why those lists end at B4.
 */
const besideNewRow: Readonly<Record<string, Case>> = {
  "types another entry there": [
    [type("A4", "Taxi"), type("B4", "9")],
    "A1:B5, Item Cost, Rent 5, Food 7, Gym 30, Taxi 9",
    "A1:B5, Item Cost, Rent 5, Food 7, Taxi 9, Gym 30",
  ],
  "pastes two rows there": [
    [(context) => pasteCells(context, at("A4"), { rows: [[{ value: "Taxi" }], [{ value: "Bus" }]] })],
    "A1:B6, Item Cost, Rent 5, Food 7, Gym 30, Taxi ., Bus .",
    "A1:B6, Item Cost, Rent 5, Food 7, Taxi ., Bus ., Gym 30",
  ],
  "fills only the other cell, and writes a note below": [
    [type("B4", "9"), type("A5", "Итого"), type("A6", "Note")],
    "A1:B5, Item Cost, Rent 5, Food 7, Gym 30, . 9",
    "A1:B5, Item Cost, Rent 5, Food 7, . 9, Gym 30",
  ],
  "types two entries there": [
    [type("A4", "Taxi"), type("A5", "Bus"), type("B4", "9")],
    "A1:B6, Item Cost, Rent 5, Food 7, Gym 30, Taxi 9, Bus .",
    "A1:B6, Item Cost, Rent 5, Food 7, Taxi 9, Bus ., Gym 30",
  ],
  "types two entries below that": [
    [type("A5", "Taxi"), type("B5", "9"), type("A6", "Bus")],
    "A1:B6, Item Cost, Rent 5, Food 7, Gym 30, Taxi 9, Bus .",
  ],
  "pastes two rows below that": [
    [(context) => pasteCells(context, at("A5"), { rows: [[{ value: "Taxi" }], [{ value: "Bus" }]] })],
    "A1:B6, Item Cost, Rent 5, Food 7, Gym 30, Taxi ., Bus .",
  ],
  "pastes rows of another list below that": [
    [(context) => pasteCells(context, at("A5"), { rows: [[{ value: "Taxi" }, { value: "9" }, { value: "May" }]] })],
    "A1:B4, Item Cost, Rent 5, Food 7, Gym 30",
  ],
  "writes a total below that": [[type("A5", "Итого")], "A1:B4, Item Cost, Rent 5, Food 7, Gym 30"],
  "sums it up elsewhere": [[type("B19", "=SUM(B2:B3)")], "A1:B4, Item Cost, Rent 5, Food 7, Gym 30"],
  "types another one and deletes its row": [
    [type("A4", "Taxi"), (context) => deleteRows(context, 0, 3)],
    "A1:B4, Item Cost, Rent 5, Food 7, Gym 30",
  ],
  "types another one and inserts a row before it": [
    [type("A4", "Taxi"), (context) => insertRows(context, 0, 3)],
    "A1:B6, Item Cost, Rent 5, Food 7, Gym 30, . ., Taxi .",
    "A1:B6, Item Cost, Rent 5, Food 7, . ., Taxi ., Gym 30",
  ],
  "deletes a row": [[(context) => deleteRows(context, 0, 1)], "A1:B3, Item Cost, Food 7, Gym 30"],
  "inserts a row": [[(context) => insertRows(context, 0, 2)], "A1:B5, Item Cost, Rent 5, . ., Food 7, Gym 30"],
  "pastes there what he has cut out of it": [
    [cut("A2", "A4")],
    "A1:B5, Item Cost, . 5, Food 7, Gym 30, Rent .",
    "A1:B5, Item Cost, . 5, Food 7, Rent ., Gym 30",
  ],
  "moves it away": [[put("E1", true)], "A1:B4, Item Cost, Rent 5, Food 7, Gym 30", "E1:F3, Item Cost, Rent 5, Food 7"],
};

// Runs every act on a table and on a plain filtered list, and holds both kinds to the same
// expected text.
test.each(
  Object.keys(besideNewRow).flatMap((act) => [true, false].map((isTable) => [isTable ? "table" : "filter", act])),
)("a %s takes in what one user types below it while another one %s", async (kind, act) => {
  const start = await openList(kind === "table");
  editTogether(start, [type("A4", "Gym"), type("B4", "30")], besideNewRow[act!]!);
});

test.each<[string, Operation, rows: string]>([
  ["changes an entry", type("B3", "8"), "A1:B3, Item Cost, Rent 5, Food 8"],
  ["deletes a row", (context) => deleteRows(context, 0, 1), "A1:B2, Item Cost, Food 7"],
  ["inserts a row", (context) => insertRows(context, 0, 2), "A1:B4, Item Cost, Rent 5, . ., Food 7"],
  [
    "sorts it",
    (context) => sortRows(context, { area: at("A2:B3"), column: 0, order: { descending: false } }),
    "A1:B3, Item Cost, Food 7, Rent 5",
  ],
])("a total that is typed beside its label leaves the table while another user %s", async (_, other, rows) => {
  // Typing the label makes row 4 a row of the table first. Once the sum of Costs[Cost] stands
  // beside it, that row has to leave again, or the sum would read its own cell; hence "changes an
  // entry" expects A1:B3 although the start reaches row 4.
  const start = edit(await openList(true), type("A4", "Costs"));
  editTogether(start, [type("B4", "=SUM(Costs[Cost])")], [[other], rows]);
});

/**
 * Makes one operation per word, from left to right: typeRows(4, "Gym 30", "Taxi 9") types A4, B4,
 * A5 and B5. A row may have one or two words, since there are column letters only for these.
 */
const typeRows = (first: number, ...rows: string[]) =>
  rows.flatMap((row, at) => row.split(" ").map((text, col) => type(`${"AB"[col]}${first + at}`, text)));

// The two lists belong to the two edits tried against the same act: blank cells inserted at A2:B2,
// and those cells deleted. Deleting the row with index 3 removes "Gym 30" from sheet row 4, so
// that Rent, Food and Taxi are left after the insertion, and Food and Taxi after the deletion.
test.each<[string, Operation, inserted: string, deleted: string]>([
  [
    "deletes a row",
    (context) => deleteRows(context, 0, 3),
    "A1:B5, Item Cost, . ., Rent 5, Food 7, Taxi 9",
    "A1:B3, Item Cost, Food 7, Taxi 9",
  ],
  [
    "inserts a row",
    (context) => insertRows(context, 0, 4),
    "A1:B7, Item Cost, . ., Rent 5, Food 7, Gym 30, . ., Taxi 9",
    "A1:B5, Item Cost, Food 7, Gym 30, . ., Taxi 9",
  ],
  [
    "names a column",
    type("B1", "Sum"),
    "A1:B6, Item Sum, . ., Rent 5, Food 7, Gym 30, Taxi 9",
    "A1:B4, Item Sum, Food 7, Gym 30, Taxi 9",
  ],
  [
    "inserts a column in it",
    (context) => insertColumns(context, 0, 1),
    "A1:C6, Item Column1 Cost, . . ., Rent . 5, Food . 7, Gym . 30, Taxi . 9",
    "A1:C4, Item Column1 Cost, Food . 7, Gym . 30, Taxi . 9",
  ],
  [
    "deletes a column of it",
    (context) => deleteColumns(context, 0, 0),
    "A1:A6, Cost, ., 5, 7, 30, 9",
    "A1:A4, Cost, 7, 30, 9",
  ],
  [
    "deletes a column beside it",
    (context) => deleteColumns(context, 0, 2),
    "A1:B6, Item Cost, . ., Rent 5, Food 7, Gym 30, Taxi 9",
    "A1:B4, Item Cost, Food 7, Gym 30, Taxi 9",
  ],
])("cells come and go in a table while another user %s", async (_, other, inserted, deleted) => {
  const start = edit(await openList(true), ...typeRows(4, "Gym 30", "Taxi 9"));
  editTogether(start, [(context) => insertCells(context, at("A2:B2"), ShiftAxis.Y)], [[other], inserted]);
  editTogether(start, [(context) => deleteCells(context, at("A2:B2"), ShiftAxis.Y)], [[other], deleted]);
});

// The first user fills rows 4 to 6, and the other one three rows from the given one on, with a gap
// above them in his own copy. From row 5 on two rows overlap, from row 6 on one, and from row 7 on
// none. If the other one sends first, his block stays whole and the overlapping rows go behind it:
// Gym, then Car, Bus, Fun, then Taxi, Pets. Without an overlap both orders give the same.
test.each<[number, typedFirst: string, typedSecond: string]>([
  [5, "Gym 30, Taxi 9, Pets 7, Car 8, Bus 6, Fun 4", "Gym 30, Car 8, Bus 6, Fun 4, Taxi 9, Pets 7"],
  [6, "Gym 30, Taxi 9, Pets 7, Car 8, Bus 6, Fun 4", "Gym 30, Taxi 9, Car 8, Bus 6, Fun 4, Pets 7"],
  [7, "Gym 30, Taxi 9, Pets 7, Car 8, Bus 6, Fun 4", "Gym 30, Taxi 9, Pets 7, Car 8, Bus 6, Fun 4"],
])(
  "a table has all rows of two users who write below it at once, one right below and the other one from row %i on",
  async (row, ...lists) => {
    // Three old lines and six new ones end at row 9 in either order; only their sequence differs.
    const [first, second] = lists.map((rows) => `A1:B9, Item Cost, Rent 5, Food 7, ${rows}`) as [string, string];
    const other = typeRows(row, "Car 8", "Bus 6", "Fun 4");
    editTogether(await openList(true), typeRows(4, "Gym 30", "Taxi 9", "Pets 7"), [other, first, second]);
  },
);

test.each(["012", "021", "102", "120", "201", "210"])(
  "a table has the rows that three users type one below the other at once, and what each row has, in the order %s",
  async (order) => {
    // Without the totals in row 4 the table ends at row 3, and typing can go on right below it.
    // The number format is set on the old rows only, so that the new ones show whether they have
    // taken it over.
    const start = edit(
      await openTotals(),
      (context) => deleteRows(context, 0, 3),
      (context) => setNumberFormat(context, [at("B2:B3")], "0.00"),
    );
    const users = [0, 1, 2].map(() => userOf(start));
    const write = (user: number, cell: string, text: string) =>
      users[user]!.edit(runOperation(users[user]!.model, type(cell, text))!.cmd.bundle);
    // User 0 types into row 4, user 1 into row 5 and user 2 into row 6. In their own copies the
    // latter two have blank rows between the table and their entry until the others' rows arrive.
    for (const user of users.keys()) {
      write(user, `A${user + 4}`, `New${user}`);
      write(user, `B${user + 4}`, `${user}`);
    }
    // toSpliced returns a copy without the sender and leaves the list of users as it was.
    const send = (user: number) => users[user]!.sendTo(users.toSpliced(user, 1));
    for (const user of order) send(+user);
    const rowsOf = () =>
      users.map(({ model }) =>
        [
          model.worksheet[0]!.tableParts.tablePart[0]!.table!.ref,
          ...contentsOf(model, "A4:D6"),
          ...mapCells("B4:B6", (cell) => cellFormatAt(model, cell).formatCode),
        ].join(),
      );
    // Nobody typed the products or set the formats of these rows. They have to come from the
    // column's formula, adjusted to each row, and from the rows above, in every order of sending.
    expect(rowsOf()).toEqual(Array(3).fill("A1:D6,New0 0 . =B4*C4,New1 1 . =B5*C5,New2 2 . =B6*C6,0.00,0.00,0.00"));
    // Two passes, one for the entry in column B and one for that in column A. Neither undo is sent
    // by itself: the others get both together with the 8 written next, and row 4 must survive as a
    // row that has a cost but no name.
    for (const _ of "AB") users[0]!.replay("undo");
    write(0, "B4", "8");
    send(0);
    expect(rowsOf()).toEqual(Array(3).fill("A1:D6,. 8 . =B4*C4,New1 1 . =B5*C5,New2 2 . =B6*C6,0.00,0.00,0.00"));
  },
);

test.each(["012", "021", "102", "120", "201", "210"])(
  "a table has the rows that three users type at once, two of them in the same place, in the order %s",
  async (order) => {
    const start = await openList(true);
    // Users 0 and 1 both type into A4, and user 2 into A5. All three operations run on the start
    // model, so no one knows of another's entry.
    const users = ["A4", "A4", "A5"].map((cell, at) => {
      const user = userOf(start);
      user.edit(runOperation(start, type(cell, `New${at}`))!.cmd.bundle);
      return user;
    });
    for (const user of order) users[+user]!.sendTo(users.toSpliced(+user, 1));
    for (const { model } of users) {
      expect(model.worksheet[0]!.tableParts.tablePart[0]!.table!.ref).toBe("A1:B6");
      // Which name stands in which row depends on the order of sending, so only the set of names
      // is compared. Three new rows below A1:B3 make the range end at row 6.
      expect(contentsOf(model, "A4:A6").sort()).toEqual(["New0", "New1", "New2"]);
    }
  },
);

/** Lets two users take their steps (a, b), and each of them send his (A, B). Returns the list that both have then. */
function takeTurns(users: readonly SharingUser[], order: string, act: (user: number) => void): string {
  for (const letter of order) {
    // A small letter lets that user act, a capital one lets him send: "aaAbbB" means that user 0
    // acts twice and sends, then user 1 does the same.
    const user = "ab".indexOf(letter.toLowerCase());
    if (letter === "ab"[user]) act(user);
    else users[user]!.sendTo([users[1 - user]!]);
  }
  // The order has to leave nothing unsent that the list would show, or the two copies differ here.
  expect(listIn(users[1]!.model)).toBe(listIn(users[0]!.model));
  return listIn(users[0]!.model);
}

// Each user has as many small letters in the second order as in the first, so that every typed row
// is taken back exactly once.
test.each([
  ["aaAbbB", "bBaAbaAB"],
  ["baAaAbB", "aAbbaABA"],
])("a table has none of the rows left that two users have added and taken back (%s, %s)", async (typing, undo) => {
  const start = await openList(true);
  const users = [userOf(start), userOf(start)];
  takeTurns(users, typing, (user) => {
    const { model } = users[user]!;
    // Takes the last row from the range, "A1:B4" giving "4", and types into the one below. That
    // holds only while the table ends in column B. The row is read anew at each turn, so it
    // depends on what has already arrived from the other user.
    const end = model.worksheet[0]!.tableParts.tablePart[0]!.table!.ref!.split("B")[1];
    users[user]!.edit(runOperation(model, type(`A${Number(end) + 1}`, "New"))!.cmd.bundle);
  });
  expect(takeTurns(users, undo, (user) => users[user]!.replay("undo"))).toBe(listIn(start));
});

// From row 5 on the users' entries overlap in two rows, from row 6 on in one. Every order has
// three small letters of each kind, one for each of the three entries that a user makes.
test.each([5, 6].flatMap((row) => ["aaabbbAB", "abababBA", "aAabBbabAB"].map((order) => [row, order] as const)))(
  "what two users have typed below a table from the rows 4 and %i on goes with undo and comes back with redo at the same moment (%s)",
  async (row, order) => {
    const start = await openList(true);
    const users = [userOf(start), userOf(start)];
    const rows = [typeRows(4, "Gym", "Taxi", "Pets"), typeRows(row, "Car", "Bus", "Fun")];
    const typed = takeTurns(users, "aaabbbBA", (user) => {
      // shift uses up the list of operations, which is why they are made anew for every run.
      users[user]!.edit(runOperation(users[user]!.model, rows[user]!.shift()!)!.cmd.bundle);
    });
    for (const way of ["undo", "redo", "undo"] as const) {
      // The text is compared unsorted, so redo has to bring the rows back in their former sequence
      // too, however the steps of the two users are mixed.
      const list = takeTurns(users, order, (user) => users[user]!.replay(way));
      expect(list).toBe(way === "undo" ? listIn(start) : typed);
    }
  },
);

test("nothing stays of an entry that was typed where another user has pasted a cut cell, once both have undone all", async () => {
  const start = await openList(true);
  const users = [userOf(start), userOf(start)];
  // The cut is a single step, while "Taxi 9" is two, one for each cell. The orders below therefore
  // have one "a" and two "b".
  const edits = [[cut("A2", "A4")], typeRows(4, "Taxi 9")];
  takeTurns(users, "abbAB", (user) => {
    users[user]!.edit(runOperation(users[user]!.model, edits[user]!.shift()!)!.cmd.bundle);
  });
  expect(takeTurns(users, "aAbbAB", (user) => users[user]!.replay("undo"))).toBe(listIn(start));
});

/**
 * Every order has two small letters for each user, as each types two cells. They range from
 * sending everything at the end to sending after every single cell, when only half of a row is
 * known to the other.
 */
const orders = ["aabbAB", "bbaaBA", "abABabAB", "baBAbaBA", "aAaAbBbB", "bBbBaAaA"];

test.each(["aabbAB", "abABabAB", "bBbBaAaA"].flatMap((undo) => orders.map((redo) => [undo, redo])))(
  "two rows that were typed at once below a table are whole again with redo, and gone with undo (%s, %s)",
  async (undo, redo) => {
    const start = await openList(true);
    const users = [userOf(start), userOf(start)];
    const rows = [
      [type("A4", "Gym"), type("B4", "30")],
      [type("A4", "Taxi"), type("B4", "9")],
    ];
    // The parts are sorted because redo may bring the two rows back in another sequence, depending
    // on who sends first. What must not change is which cells make up a row.
    const play = (order: string, act: (user: number) => void) => takeTurns(users, order, act).split(", ").sort();
    const typed = play("aabbAB", (user) => {
      users[user]!.edit(runOperation(users[user]!.model, rows[user]!.shift()!)!.cmd.bundle);
    });
    // Looks for the complete rows, so a mixture such as "Gym 9" fails at once, before undo and
    // redo are tried.
    expect(typed).toEqual(expect.arrayContaining(["Gym 30", "Taxi 9"]));
    for (const way of ["undo", "redo", "undo"] as const) {
      const list = play(way === "undo" ? undo : redo, (user) => users[user]!.replay(way));
      expect(list).toEqual(way === "undo" ? listIn(start).split(", ").sort() : typed);
    }
  },
);

test.each([
  ["before", 3],
  ["behind", 4],
])(
  "a filter keeps the row that one user inserts and fills %s its last one while another one deletes that",
  async (_, row) => {
    // The row number counts from one, the index for insertRows from zero. For 3 the new row pushes
    // Food down to row 4, for 4 it comes right after Food. With Food deleted by the other user,
    // both end as Rent and Gym in A1:B3.
    const fill: Operation[] = [(context) => insertRows(context, 0, row - 1), type(`A${row}`, "Gym")];
    const list = "A1:B3, Item Cost, Rent 5, Gym .";
    editTogether(await openList(false), [(context) => deleteRows(context, 0, 2)], [fill, list]);
  },
);

test("of two rows that are typed at once below a list, where only one is blank, the second has no place at all", async () => {
  // The note in A5 leaves row 4 as the only blank one below the table. Whoever sends second loses
  // his entry altogether: with Gym first not even the 9 lands beside it, as the expected "Gym ."
  // shows. Undo has to lead back to the start list nevertheless.
  const start = edit(await openList(true), type("A5", "Note"));
  const taxi: Case = [
    [type("B4", "9"), type("A4", "Taxi")],
    "A1:B4, Item Cost, Rent 5, Food 7, Gym .",
    "A1:B4, Item Cost, Rent 5, Food 7, Taxi 9",
  ];
  editTogether(start, [type("A4", "Gym")], taxi);
});

// Names of columns are unique within a table. When both users choose "Sum" for different columns,
// the one who sends first gets it, and the other's column keeps its old name, so that case has two
// lists.
test.each<[string, ...Case]>([
  ["types below", [type("A4", "Gym")], "A1:B4, Item Sum, Rent 5, Food 7, Gym ."],
  ["deletes a row", [(context) => deleteRows(context, 0, 1)], "A1:B2, Item Sum, Food 7"],
  ["names another one", [type("A1", "What")], "A1:B3, What Sum, Rent 5, Food 7"],
  [
    "gives another one that name",
    [type("A1", "Sum")],
    "A1:B3, Item Sum, Rent 5, Food 7",
    "A1:B3, Sum Cost, Rent 5, Food 7",
  ],
])("a column of a table gets its name while another user %s", async (_, ...other) => {
  editTogether(await openList(true), [type("B1", "Sum")], other);
});

const LIST = "A1:B3, Item Cost, Rent 5, Food 7";

// A table never runs out of data rows here: when both of them are deleted, a blank one is expected
// in A2:B2. Columns inserted at the same place get different names, Column1 and Column12. Deleting
// the cells A1:A3 removes a column only while the table ends at row 3; if the other user's entry
// has made it reach row 4 before, the expected list still has that column.
test.each<[string, Operation[], ...Case]>([
  [
    "each delete one of its last two rows",
    [(context) => deleteRows(context, 0, 1)],
    [(context) => deleteRows(context, 0, 2)],
    "A1:B2, Item Cost, . .",
  ],
  ["copy it and type where the copy's header comes", [put("E1", false)], [type("F1", "Gym")], LIST],
  [
    "copy it, and insert a row",
    [put("E1", false)],
    [(context) => insertRows(context, 0, 1)],
    "A1:B4, Item Cost, . ., Rent 5, Food 7",
  ],
  [
    "delete a column's cells and type below it",
    [(context) => deleteCells(context, at("A1:A3"), ShiftAxis.X)],
    [type("A4", "Gym")],
    "A1:A3, Cost, 5, 7",
    "A1:B4, Item Cost, Rent 5, Food 7, Gym .",
  ],
  [
    "delete a row, and a column before they type below it",
    [(context) => deleteRows(context, 0, 1)],
    [(context) => deleteColumns(context, 0, 0), type("A4", "9")],
    "A1:A3, Cost, 7, 9",
  ],
  [
    "delete cells beside it, and insert a column",
    [(context) => deleteCells(context, at("D2:D3"), ShiftAxis.Y)],
    [(context) => insertColumns(context, 0, 1)],
    "A1:C3, Item Column1 Cost, Rent . 5, Food . 7",
  ],
  [
    "insert a column, and a row",
    [(context) => insertColumns(context, 0, 1)],
    [(context) => insertRows(context, 0, 2)],
    "A1:C4, Item Column1 Cost, Rent . 5, . . ., Food . 7",
  ],
  [
    "delete a row, and a column",
    [(context) => deleteRows(context, 0, 1)],
    [(context) => deleteColumns(context, 0, 0)],
    "A1:A2, Cost, 7",
  ],
  [
    "name a column, and insert one before it",
    [type("B1", "Sum")],
    [(context) => insertColumns(context, 0, 1)],
    "A1:C3, Item Column1 Sum, Rent . 5, Food . 7",
  ],
  [
    "each insert a column there",
    [(context) => insertColumns(context, 0, 1)],
    [(context) => insertColumns(context, 0, 1)],
    "A1:D3, Item Column1 Column12 Cost, Rent . . 5, Food . . 7",
  ],
  [
    "each delete the same column",
    [(context) => deleteColumns(context, 0, 0)],
    [(context) => deleteColumns(context, 0, 0)],
    "A1:A3, Cost, 5, 7",
  ],
])("a table agrees with its cells when two users %s", async (_, own, ...other) => {
  editTogether(await openList(true), own, other);
});

/**
 * Puts the host in front of whatever SharingUser hands to the callback and passes that on to
 * mendWorkbook.
 */
const startAlone = (start: SpreadsheetModel) =>
  new SharingUser(start, undefined, undefined, (...change) => mendWorkbook(testHost, ...change));

test.each([0, 1])(
  "a table loses one column and gets another when two users do that at once, and has both once the first is back (user %i is first)",
  async (first) => {
    // This second sum stands in column A on purpose. The one in B20 disappears together with the
    // deleted column, whereas this one stays and has to show #REF!. The column inserted at index 2
    // lies right beside the table and doesn't belong to it.
    const start = edit(await openList(true), type("A21", "=SUM(Costs[Cost])"), (context) =>
      insertColumns(context, 0, 2),
    );
    // Both act on column B of the start: one puts a new column before it, and the other deletes
    // it.
    const edits: Operation[] = [(context) => insertColumns(context, 0, 1), (context) => deleteColumns(context, 0, 1)];
    const users = edits.map((operate) => {
      const user = startAlone(start);
      user.edit(runOperation(start, operate)!.cmd.bundle);
      return user;
    });
    const lists = () => users.map(({ model }) => listIn(model));
    for (const user of [first, 1 - first]) users[user]!.sendTo([users[1 - user]!]);
    // The new column has taken the place of Cost, so the table is still two columns wide, and the
    // lost reference comes into the text through listIn.
    expect(lists()).toEqual(Array(2).fill("A1:B3, Item Column1, Rent ., Food ., #REF!"));
    // The deletion is taken back first, which must give three columns, and then the insertion,
    // which must give the start again. Each result is recorded after sending, for both users.
    const seen = [1, 0].map((user) => {
      users[user]!.replay("undo");
      users[user]!.sendTo([users[1 - user]!]);
      return lists();
    });
    const both = "A1:C3, Item Column1 Cost, Rent . 5, Food . 7";
    expect(seen).toEqual([both, listIn(start)].map((list) => [list, list]));
  },
);

test("a row that is typed below a table, undone and redone comes beside the one that another user has typed there meanwhile", async () => {
  const users = Array(2)
    .fill(await openList(true))
    .map(startAlone);
  const [anna, boris] = users as [SharingUser, SharingUser];
  const write = (user: SharingUser, ...operations: Operation[]) => {
    for (const operate of operations) user.edit(runOperation(user.model, operate)!.cmd.bundle);
  };
  write(anna, type("A4", "Gym"));
  // The entry is typed and undone before anything is sent, so the other user never sees Gym in his
  // list, yet a later redo has to work in his copy as well.
  anna.replay("undo");
  anna.sendTo([boris]);
  write(boris, type("B4", "9"));
  boris.sendTo([anna]);
  // Row 4 holds the other user's 9 by now. Redo must not put Gym beside it, which would make one
  // row of two people's entries, but into a row of its own below.
  anna.replay("redo");
  anna.sendTo([boris]);
  const list = "A1:B5, Item Cost, Rent 5, Food 7, . 9, Gym .";
  expect(users.map(({ model }) => listIn(model))).toEqual([list, list]);
});

test.each([true, false])(
  "a row that another user has put into a list stays there when its last one is undone (table: %s)",
  async (isTable) => {
    const [anna, boris] = Array(2)
      .fill(await openList(isTable))
      .map(startAlone) as [SharingUser, SharingUser];
    anna.edit(runOperation(anna.model, type("A4", "Gym"))!.cmd.bundle);
    anna.sendTo([boris]);
    // The inserted row pushes Gym from row 4 down to row 5, and the 9 then fills the new row 4.
    // When the last row goes with the undo, the range has to shrink to A1:B4 and no further.
    for (const operate of [(context: InstructionContext) => insertRows(context, 0, 3), type("B4", "9")])
      boris.edit(runOperation(boris.model, operate)!.cmd.bundle);
    boris.sendTo([anna]);
    anna.replay("undo");
    expect(listIn(anna.model)).toBe("A1:B4, Item Cost, Rent 5, Food 7, . 9");
  },
);

test.each([true, false])(
  "a row that is inserted below a list and filled is one of its rows, and goes with undo, while another user types there (table: %s)",
  async (isTable) => {
    const [anna, boris] = Array(2)
      .fill(await openList(isTable))
      .map(startAlone) as [SharingUser, SharingUser];
    boris.edit(runOperation(boris.model, type("A4", "Taxi"))!.cmd.bundle);
    // Each step is sent by itself, so the other user gets a blank row below his list before he
    // gets its text. His own Taxi in row 4 is still unsent at that time and has to end below Gym.
    for (const operate of [(context: InstructionContext) => insertRows(context, 0, 3), type("A4", "Gym")]) {
      anna.edit(runOperation(anna.model, operate)!.cmd.bundle);
      anna.sendTo([boris]);
    }
    boris.sendTo([anna]);
    expect(listIn(anna.model)).toBe("A1:B5, Item Cost, Rent 5, Food 7, Gym ., Taxi .");
    anna.replay("undo");
    anna.replay("undo");
    expect(listIn(anna.model)).toBe("A1:B4, Item Cost, Rent 5, Food 7, Taxi .");
  },
);

/** A table with the formula of a column, and with totals. */
function openTotals(): Promise<SpreadsheetModel> {
  // Columns are separated by spaces, so a formula in these rows must not contain any. A dot stands
  // for a blank cell, just as in the texts that the tests compare.
  const rows = [
    "Item Cost Count Sum",
    "Rent 5 1 =B2*C2",
    "Food 7 2 =B3*C3",
    "Total =SUBTOTAL(109,Costs[Cost]) . .",
  ].map((row) => {
    const cells = row.split(" ").map((text) => {
      if (text === ".") return "<c/>";
      return text.startsWith("=")
        ? `<c><f>${text.slice(1)}</f></c>`
        : `<c t="${+text ? "n" : "str"}"><v>${text}</v></c>`;
    });
    return `<row>${cells.join("")}</row>`;
  });
  // The table's range includes the totals in row 4, while the filter ends at row 3 with the data.
  // The formula of the Sum column is written as it reads in the first data row, and row 3 has it
  // as B3*C3.
  const content = `<table id="1" name="Costs" displayName="Costs" ref="A1:D4" totalsRowCount="1"><autoFilter ref="A1:D3"/><tableColumns>
    <tableColumn id="1" name="Item" totalsRowLabel="Total"/><tableColumn id="2" name="Cost" totalsRowFunction="sum"/><tableColumn id="3" name="Count"/>
    <tableColumn id="4" name="Sum"><calculatedColumnFormula>B2*C2</calculatedColumnFormula></tableColumn></tableColumns></table>`;
  return openSheet(rows.join(""), {
    after: `<tableParts><tablePart r:id="rId1"/></tableParts>`,
    parts: { "xl/tables/table1.xml": { content, type: "table", from: "xl/worksheets/sheet1.xml", id: "rId1" } },
  });
}

test.each([
  ["above", 3, "A1:D4, Item Cost Count Sum, Rent 5 1 =B2*C2, Food 7 2 =B3*C3, Gym . . =B4*C4"],
  ["below", 4, "A1:D3, Item Cost Count Sum, Rent 5 1 =B2*C2, Food 7 2 =B3*C3"],
])(
  "a row that one user inserts %s the totals of a table stays when another one deletes these",
  async (_, row, list) => {
    // Index 3 puts the new row between Food and the totals, and index 4 puts it below these. In
    // the first case Gym becomes a data row and gets =B4*C4. In the second it moves up to row 4
    // once the totals are gone, directly under the table, but must not be taken into it.
    const fill = [(context: InstructionContext) => insertRows(context, 0, row), type(`A${row + 1}`, "Gym")];
    editTogether(await openTotals(), [(context) => deleteRows(context, 0, 3)], [fill, list]);
  },
);

test.each<[string, Operation, Operation]>([
  [
    "a row that one inserts and the other deletes with all the others",
    (context) => insertRows(context, 0, 1),
    (context) => deleteRows(context, 0, 1, 3),
  ],
  ["one row each", (context) => deleteRows(context, 0, 2), (context) => deleteRows(context, 0, 1)],
  ["the last columns", (context) => deleteColumns(context, 0, 3), (context) => deleteColumns(context, 0, 2)],
  [
    "the column of a formula and its first row",
    (context) => deleteColumns(context, 0, 3),
    (context) => deleteRows(context, 0, 1),
  ],
  ["all rows, and a new one", (context) => deleteRows(context, 0, 1, 2), (context) => insertRows(context, 0, 1)],
  [
    "a column that one inserts where the other deletes all rows",
    (context) => deleteRows(context, 0, 1, 2),
    (context) => insertColumns(context, 0, 1),
  ],
  ["its end, and a column that its formulas read", type("A4", "Gym"), (context) => deleteColumns(context, 0, 1)],
])(
  "a table keeps its rows, totals and formulas when two users take back and redo what they did to %s",
  async (_, ...edits) => {
    const totals = await openTotals();
    // The same table without its totals row. Every pair of edits runs on both, in four
    // combinations of who replays first and whether the edits were made at once, so eight times.
    const plain = edit(totals, (context) => deleteRows(context, 0, 3));
    const tableOf = ({ worksheet }: SpreadsheetModel) => worksheet[0]!.tableParts.tablePart[0]!.table!;
    const orders = [0, 1].flatMap((first) => [true, false].map((areAtOnce) => [first, areAtOnce] as const));
    for (const [start, [first, areAtOnce]] of [totals, plain].flatMap((start) =>
      orders.map((order) => [start, order] as const),
    )) {
      const users = edits.map(() => startAlone(start));
      const send = (user: number) => {
        users[user]!.sendTo([users[1 - user]!]);
        // Checked after every single sending, for both users, so that states in between have to be
        // sound too and not just the last one.
        for (const { model } of users) {
          expect([...findFaults(model)]).toEqual([]);
          const formulas = tableOf(model).tableColumns!.tableColumn.map((column) => column.calculatedColumnFormula?.v_);
          // With four columns the last one is the calculated one, and its formula must read as at
          // the start even after the rows or columns it reads were gone for a while. With another
          // number of columns the position would mean something else.
          if (formulas.length === 4) expect(formulas[3]).toBe("B2*C2");
          // Takes the last number of the range, so "A1:D4" leads to row 5. That row must be blank
          // in A to D: a totals row or data left behind below the table would show there.
          const below = Number(tableOf(model).ref!.split(/\D+/).at(-1)) + 1;
          expect(contentsOf(model, `A${below}:D${below}`)).toEqual([". . . ."]);
        }
      };
      for (const [user, operate] of edits.entries()) {
        users[user]!.edit(runOperation(users[user]!.model, operate)!.cmd.bundle);
        // Unless the edits are made at once, user 1 has already received the first edit when his
        // own operation runs on his model.
        if (!areAtOnce) send(user);
      }
      if (areAtOnce) for (const user of [0, 1]) send(user);
      // Reads two columns more than the table has at the start, and a fixed number of rows, so
      // cells that were pushed out of the table are compared as well.
      const stateOf = (model: SpreadsheetModel) => [tableOf(model).ref, ...contentsOf(model, "A1:F6")];
      const edited = stateOf(users[0]!.model);
      for (const way of ["undo", "redo", "undo"] as const) {
        for (const user of [first, 1 - first]) {
          users[user]!.replay(way);
          send(user);
        }
        expect(stateOf(users[0]!.model)).toEqual(way === "undo" ? stateOf(start) : edited);
        // After undo the whole description of the table has to be equal to the original, including
        // names, totals and formulas that the cells alone don't show.
        if (way === "undo") expect(tableOf(users[0]!.model)).toEqual(tableOf(start));
      }
    }
  },
);

// The flag tells whether the first user takes back her edit before the second one sends his. In
// the first case two blank rows move into the table, which makes six rows of four, and one of them
// is deleted, so five are left: A1:D5.
test.each<[string, Operation, Operation, undoes: boolean, ref: string]>([
  [
    "deletes a blank row that the other has moved into it",
    (context) => deleteRows(context, 0, 6),
    (context) => moveLines(context, at("6:7"), 1),
    false,
    "A1:D5",
  ],
  ["takes back a text that the other has moved to its totals", type("B2", "Rest"), cut("A1:D3", "A3"), true, "A1:D4"],
  [
    "takes back that a total is empty, while the other has moved its row away",
    type("B4", ""),
    cut("A4:C4", "F2"),
    true,
    "A1:D4",
  ],
  ["takes back a formula where the other writes another one", type("A4", "=1+1"), type("A4", "=2+2"), true, "A1:D4"],
])("the totals of a table are those of its last row when one user %s", async (_, own, other, undoes, ref) => {
  const start = await openTotals();
  const [anna, boris] = [startAlone(start), startAlone(start)];
  const send = (user: SharingUser) => user.sendTo([user === anna ? boris : anna]);
  anna.edit(runOperation(start, own)!.cmd.bundle);
  // The other user receives the edit but not yet its undo. His own operation is therefore made on
  // a model that the first user has already left behind.
  if (undoes) {
    send(anna);
    anna.replay("undo");
  }
  boris.edit(runOperation(boris.model, other)!.cmd.bundle);
  for (const user of undoes ? [anna, boris] : [boris, anna]) send(user);
  for (const { model } of [anna, boris]) {
    expect([...findFaults(model)]).toEqual([]);
    expect(model.worksheet[0]!.tableParts.tablePart[0]!.table!.ref).toBe(ref);
  }
});

test("a table ends with its totals once their deletion is taken back, though another user has added a row meanwhile", async () => {
  const start = edit(await openTotals(), (context) => insertRows(context, 0, 1), type("A2", "Bus"));
  const users = [userOf(start), userOf(start)] as const;
  const send = (user: 0 | 1) => users[user].sendTo([users[1 - user]!]);
  // The last two arguments are the first and the last row, both included. The first step removes
  // Bus and Rent, which leaves Food in row 2 and the totals in row 3, and the second one removes
  // these totals. Gym is then typed into the row where they were, so the table grows by a row
  // there.
  const edits: [0 | 1, Operation][] = [
    [0, (context) => deleteRows(context, 0, 1, 2)],
    [0, (context) => deleteRows(context, 0, 2)],
    [1, type("A3", "Gym")],
  ];
  for (const [user, operate] of edits) {
    users[user].edit(runOperation(users[user].model, operate)!.cmd.bundle);
    send(user);
  }
  // The totals come back while Gym is still in the table, and have to go below it. The text itself
  // is undone last.
  for (const user of [0, 0, 1] as const) {
    users[user].replay("undo");
    send(user);
  }
  for (const { model } of users) expect(listIn(model)).toBe(listIn(start));
});

test("a column by which another user has sorted a table goes once more after both have taken back what they did", async () => {
  const [start, place] = [await openTotals(), { sheet: 0, tableIndex: 0 }];
  const sort = { area: at("A2:D3"), column: 1, order: { descending: true }, place };
  const shared = new SharedWorkbook(start, (model, steps) => doAgain(model, testHost, steps));
  shared.commit(0, runOperation(start, (context) => sortRows(context, sort))!);
  shared.commit(1, runOperation(shared.model, (context) => deleteColumns(context, 0, 1))!);
  // The sorting is taken back while the column it went by is missing, and only then does the
  // column return. The redo after that has to find the column in rows that stand in their old
  // sequence again: Rent before Food.
  for (const user of [0, 1]) shared.replay(user, "undo");
  shared.replay(1, "redo");
  expect(contentsOf(shared.model, "A1:B3")).toEqual(["Item Count", "Rent 1", "Food 2"]);
});

test("a deleted row comes back to its table though another user has moved away what was below it there", async () => {
  const start = edit(await openList(true), type("A4", "Gym"));
  const [anna, boris] = [startAlone(start), startAlone(start)];
  anna.edit(runOperation(start, (context) => deleteRows(context, 0, 2))!.cmd.bundle);
  // Moves Gym from row 4 to right below the header, while Food, which stood above it, is being
  // deleted. Food therefore can't come back before Gym; it has to follow Rent as the last row, and
  // the range has to reach row 4 again.
  boris.edit(runOperation(start, (context) => moveLines(context, at("4:4"), 1))!.cmd.bundle);
  anna.sendTo([boris]);
  boris.sendTo([anna]);
  anna.replay("undo");
  anna.sendTo([boris]);
  for (const { model } of [anna, boris]) {
    expect(model.worksheet[0]!.tableParts.tablePart[0]!.table!.ref).toBe("A1:B4");
    expect(contentsOf(model, "A1:B4")).toEqual(["Item Cost", "Gym .", "Rent 5", "Food 7"]);
  }
});

test.each([1, 2])(
  "all rows of a table are gone until the users who have deleted them at once take that back, one of them from row %i on",
  async (first) => {
    const start = await openList(true);
    const users = [startAlone(start), startAlone(start)];
    const send = (user: number) => users[user]!.sendTo([users[1 - user]!]);
    // User 0 deletes from the given row on and user 1 from index 1, both up to index 2. With 2 the
    // first user has deleted Food only, with 1 both have deleted the same rows.
    for (const [user, row] of [first, 1].entries())
      users[user]!.edit(runOperation(start, (context) => deleteRows(context, 0, row, 2))!.cmd.bundle);
    for (const user of [0, 1]) send(user);
    // The first undo must bring back nothing, as the other user's deletion still covers every row.
    // Only the second one restores the list.
    const states = [0, 1].map((user) => {
      users[user]!.replay("undo");
      send(user);
      return listIn(users[0]!.model);
    });
    expect(states).toEqual(["A1:B2, Item Cost, . .", listIn(start)]);
  },
);

test.each([0, 1])(
  "of a table that two users have emptied at once, each brings back just what only he has deleted (user %i is first)",
  async (first) => {
    const start = edit(await openList(true), type("A4", "Gym"), type("A5", "Taxi"));
    const users = [userOf(start), userOf(start)];
    const send = (user: number) => users[user]!.sendTo([users[1 - user]!]);
    // The rows are Rent, Food, Gym and Taxi. The first user deletes the first three and the second
    // one the last two, so Gym is deleted by both.
    const operations: Operation[] = [
      (context) => deleteRows(context, 0, 1, 3),
      (context) => deleteRows(context, 0, 3, 4),
    ];
    for (const [user, operate] of operations.entries()) users[user]!.edit(runOperation(start, operate)!.cmd.bundle);
    for (const user of [first, 1 - first]) send(user);
    // Gym is in neither list, since one undo alone leaves it deleted by the other user. It returns
    // at the end, when both have undone.
    const alone = [["Rent", "Food"], ["Taxi"]];
    for (const user of [0, 1, 1, 0]) {
      for (const way of ["undo", "redo"] as const) {
        users[user]!.replay(way);
        send(user);
        for (const { model } of users) {
          const names = contentsOf(model, "A2:A9").filter((name) => name !== ".");
          expect(names).toEqual(way === "undo" ? alone[user] : []);
          expect([...findFaults(model)]).toEqual([]);
        }
      }
    }
    for (const user of [0, 1]) {
      users[user]!.replay("undo");
      send(user);
    }
    expect(listIn(users[0]!.model)).toBe(listIn(start));
  },
);

test("what a user writes once he has deleted rows of a table keeps its place though another one deletes the others at once", async () => {
  const start = edit(await openList(true), type("A4", "Gym"));
  const users = [userOf(start), userOf(start)] as const;
  const run = (user: 0 | 1, operate: Operation) =>
    users[user].edit(runOperation(users[user].model, operate)!.cmd.bundle);
  const send = (user: 0 | 1) => users[user].sendTo([users[1 - user]!]);
  run(0, (context) => deleteRows(context, 0, 1, 2));
  // Deletes Food and Gym, which leaves Rent in row 2 and lifts the sum from row 20 to 18. The 6
  // then replaces Rent's cost, and the text goes right beside the sum.
  for (const operate of [(context) => deleteRows(context, 0, 2, 3), type("B2", "6"), type("C18", "Sum")] as Operation[])
    run(1, operate);
  for (const user of [0, 1] as const) send(user);
  // Drops rows that consist of dots alone, so the result doesn't depend on how many blank rows lie
  // in between.
  const rows = () => contentsOf(users[0].model, "A1:C21").filter((row) => /\w/.test(row));
  expect(rows()).toEqual(["Item Cost .", ". =SUM(B2:B2) Sum"]);
  // Rent returns with the cost that the other user wrote, 6 and not 5. Food stays away, as that
  // user has deleted it as well.
  users[0].replay("undo");
  send(0);
  expect(rows().slice(0, -1)).toEqual(["Item Cost .", "Rent 6 ."]);
  // Three steps, for the deletion and the two texts. They aren't sent, so only this user's copy is
  // compared with the start.
  for (let step = 0; step < 3; step++) users[1].replay("undo");
  expect(listIn(users[1].model)).toBe(listIn(start));
});

test("redo empties a table again though another user, who had emptied it at once, has taken back that and what he typed there", async () => {
  const start = await openList(true);
  const users = [userOf(start), userOf(start)] as const;
  // Hides the imported function of the same name within this test. It changes a user's copy and
  // returns no model.
  const edit = (user: number, operate: Operation) =>
    users[user]!.edit(runOperation(users[user]!.model, operate)!.cmd.bundle);
  const send = (user: number) => users[user]!.sendTo([users[1 - user]!]);
  for (const user of [0, 1]) edit(user, (context) => deleteRows(context, 0, 1, 2));
  for (const user of [0, 1]) send(user);
  for (const operate of [type("A2", "Gym"), type("B2", "30")]) edit(0, operate);
  send(0);
  const replay = (user: number, way: "undo" | "redo") => {
    users[user]!.replay(way);
    send(user);
  };
  replay(1, "undo");
  // Takes back the 30, then Gym, then the deletion. As the other user's deletion is already
  // undone, the last step brings the rows back.
  for (let step = 0; step < 3; step++) replay(0, "undo");
  expect(users.map(({ model }) => listIn(model))).toEqual([listIn(start), listIn(start)]);
  replay(1, "redo");
  expect(users.map(({ model }) => listIn(model))).toEqual(Array(2).fill("A1:B2, Item Cost, . ."));
});

test("all rows of a table come back below what another user has typed into its blank one, which goes with that", async () => {
  // Two formulas follow the rows here: A20 reads the cell of the last entry, and B20 the whole
  // column.
  const start = edit(await openList(true), type("A20", "=B3"), (context) =>
    setFont(context, [at("A2:B3")], { b: true }),
  );
  const [anna, boris] = [userOf(start), userOf(start)] as const;
  const listAfter = (user: SharingUser, act: () => void) => {
    act();
    user.sendTo([user === anna ? boris : anna]);
    expect(listIn(boris.model)).toBe(listIn(anna.model));
    // Removes the dots of blank cells together with the space or comma before them, so "Gym ."
    // reads "Gym" and blank rows vanish. Rows 19 to 22 cover the formulas wherever the changes
    // have shifted them.
    return [listIn(anna.model), ...contentsOf(anna.model, "A19:B22")].join(", ").replace(/( |, )\./g, "");
  };
  const run = (user: SharingUser, operate: Operation) => () => user.edit(runOperation(user.model, operate)!.cmd.bundle);
  listAfter(
    anna,
    run(anna, (context) => deleteRows(context, 0, 1, 2)),
  );
  const typed = listAfter(boris, run(boris, type("A2", "Gym")));
  expect(typed).toBe("A1:B2, Item Cost, Gym, =B2 =SUM(B2:B2)");
  // Food comes back in row 4, below Gym and Rent. The single reference has to follow it there,
  // from B3 to B4, while the sum spans all three rows.
  const both = "A1:B4, Item Cost, Gym, Rent 5, Food 7, =B4 =SUM(B2:B4)";
  expect((["undo", "redo", "undo"] as const).map((way) => listAfter(anna, () => anna.replay(way)))).toEqual([
    both,
    typed,
    both,
  ]);
  listAfter(boris, () => boris.replay("undo"));
  expect(listIn(anna.model)).toBe(listIn(start));
});

test.each([0, 1])(
  "a row that one user inserts into a table stays when another one deletes all of that (user %i is first)",
  async (first) => {
    const start = await openList(true);
    const edits: Operation[][] = [
      [(context) => deleteRows(context, 0, 0, 2)],
      [(context) => insertRows(context, 0, 2), type("A3", "Gym")],
    ];
    const users = edits.map((operations) => {
      const user = startAlone(start);
      for (const operate of operations) user.edit(runOperation(user.model, operate)!.cmd.bundle);
      return user;
    });
    for (const user of [first, 1 - first]) users[user]!.sendTo([users[1 - user]!]);
    // The table's old rows are gone, header included, so the inserted row has moved up from row 3
    // to row 1 with its text.
    for (const { model } of users) expect(contentsOf(model, "A1:A2")).toEqual(["Gym", "."]);
    users[0]!.replay("undo");
    expect(listIn(users[0]!.model)).toBe("A1:B4, Item Cost, Rent 5, Gym ., Food 7");
  },
);

test.each<[string, Operation]>([
  ["deletes them, too", (context) => deleteRows(context, 0, 1, 2)],
  ["types below them", type("A4", "Gym")],
  ["inserts a row among them", (context) => insertRows(context, 0, 2)],
])("a sum reads all that is left of a table whose rows a user deletes while another one %s", async (_, operate) => {
  const start = await openList(true);
  const edits: Operation[] = [(context) => deleteRows(context, 0, 1, 2), operate];
  for (const first of [0, 1]) {
    const users = edits.map(() => startAlone(start));
    for (const way of ["edit", "undo", "redo"] as const) {
      // Both users take their step before either of them sends, so the undos and the redos cross
      // each other as well, not just the edits.
      for (const [user, operate] of edits.entries()) {
        if (way === "edit") users[user]!.edit(runOperation(start, operate)!.cmd.bundle);
        else users[user]!.replay(way);
      }
      for (const user of [first, 1 - first]) users[user]!.sendTo([users[1 - user]!]);
      expect(contentsOf(users[0]!.model, "B15:B22").join()).toContain("=SUM(B2:B3)");
    }
  }
});

test("a formula that its user has undone and redone stays when another one gives its column that new name again", async () => {
  const users = Array(2)
    .fill(await openList(true))
    .map(startAlone) as [SharingUser, SharingUser];
  const edits = [type("D9", "=SUM(Costs[Cost])"), type("B1", "Price")];
  // In each round the formula's user acts and sends before the name changes. The undo thus removes
  // the formula while the column is called Price, and the redo brings it back while it is called
  // Cost again. The new name, given once more after that, has to reach the formula.
  for (const way of ["edit", "undo", "redo"] as const) {
    for (const [at, user] of users.entries()) {
      if (way === "edit") user.edit(runOperation(user.model, edits[at]!)!.cmd.bundle);
      else user.replay(way);
      user.sendTo([users[1 - at]!]);
    }
  }
  expect(contentsOf(users[0].model, "D9")).toEqual(["=SUM(Costs[Price])"]);
});

test("a row that was moved in a table goes back though another user has inserted a column there", async () => {
  const start = await openList(true);
  const [anna, boris] = [startAlone(start), startAlone(start)];
  anna.edit(runOperation(start, (context) => moveLines(context, at("3:3"), 1))!.cmd.bundle);
  boris.edit(runOperation(start, (context) => insertColumns(context, 0, 1))!.cmd.bundle);
  anna.sendTo([boris]);
  boris.sendTo([anna]);
  // The move took Food above Rent, and the column was inserted in a copy that didn't know of that.
  // Undo has to carry the row back over three columns instead of two.
  anna.replay("undo");
  expect(listIn(anna.model)).toBe("A1:C3, Item Column1 Cost, Rent . 5, Food . 7");
});

test("formulas that read only data of a table read its blank row once all of that is deleted, and sums what is typed below", async () => {
  // B3 lies in the table and C3 beside it, in the same row. After the deletion the first reference
  // has to move to the table's blank row, while the second has lost its cell and becomes #REF!.
  // The formulas rise by one row only, from 20 to 19, because two rows are replaced with a blank
  // one.
  const start = edit(await openList(true), type("A20", "=$B$3+C3"));
  const emptied = edit(start, (context) => deleteRows(context, 0, 1, 2));
  expect(contentsOf(emptied, "A19:B19")).toEqual(["=$B$2+#REF! =SUM(B2:B2)"]);
  // An entry in row 3, right below the blank row, makes the table and the sum grow. The single
  // reference to $B$2 stays where it is.
  expect(contentsOf(edit(emptied, type("B3", "9")), "A19:B19")).toEqual(["=$B$2+#REF! =SUM(B2:B3)"]);
});

test("formulas in rows of a table read these again once all of them are back, though another user has undone a text there", async () => {
  const start = edit(await openList(true), type("D2", "=B2*2"), type("D3", "=B3*2"));
  const users = [type("B3", "8"), (context: InstructionContext) => deleteRows(context, 0, 1, 2)].map((operate) => ({
    user: startAlone(start),
    operate,
  }));
  const [anna, boris] = users.map(({ user }) => user) as [SharingUser, SharingUser];
  for (const { user, operate } of users) {
    user.edit(runOperation(user.model, operate)!.cmd.bundle);
    user.sendTo([user === anna ? boris : anna]);
  }
  // The text is undone while its row is deleted. When the rows return after that, the cost must be
  // the old 7 and not 8, and the formulas in column D must read their own rows again.
  for (const { user } of users) {
    user.replay("undo");
    user.sendTo([user === anna ? boris : anna]);
  }
  expect(contentsOf(boris.model, "B2:D3")).toEqual(["5 . =B2*2", "7 . =B3*2"]);
});

test("undo of rows that two users have typed below a table at once says no more each time", async () => {
  const start = await openList(true);
  const users = [userOf(start), userOf(start)];
  const write = (user: number, cell: string, text: string) =>
    users[user]!.edit(runOperation(users[user]!.model, type(cell, text))!.cmd.bundle);
  const sizes: number[] = [];
  const meet = () => {
    // Both sizes are noted before either user sends, so what one receives from the other can't
    // change the numbers of this meeting.
    sizes.push(...users.map(({ unsentSize }) => unsentSize));
    for (const [user, sender] of users.entries()) sender.sendTo([users[1 - user]!]);
  };
  for (let round = 0; round < 2; round++) {
    for (const [cell, text] of Object.entries({ A4: "Fun", B4: "350", A5: "Home", B5: "450" })) write(1, cell, text);
    for (const [cell, text] of Object.entries({ A4: "Eat", B4: "250" })) write(0, cell, text);
    meet();
    // User 0 has two entries to take back and user 1 has four. After the six steps the table is as
    // it was, so the second round repeats the first one on a longer past and shows whether the
    // changes grow with it.
    for (const user of [0, 0, 1, 1, 1, 1]) {
      users[user]!.replay("undo");
      meet();
    }
  }
  expect(Math.max(...sizes)).toBeLessThan(5000);
  expect(users.map(({ model }) => listIn(model))).toEqual([listIn(start), listIn(start)]);
});

const insertRow: Operation = (context) => insertRows(context, 0, 2);

// Both lists of a case have the same length, since the users take turns and the number of steps
// comes from the first list alone.
test.each<[string, Operation[], Operation[]]>([
  [
    "insert and delete rows of a table",
    [insertRow, type("A3", "Gym"), type("B3", "5"), insertRow, type("A3", "Bus")],
    [insertRow, type("A3", "Taxi"), type("B3", "7"), (context) => deleteRows(context, 0, 3), type("A4", "Car")],
  ],
  [
    "insert and delete columns of a table",
    [
      (context) => insertColumns(context, 0, 1),
      type("B1", "New"),
      type("B2", "4"),
      (context) => deleteColumns(context, 0, 2),
    ],
    [
      (context) => insertColumns(context, 0, 2),
      type("C1", "Old"),
      (context) => deleteColumns(context, 0, 0),
      type("A2", "5"),
    ],
  ],
  [
    "move each other's cells and rows",
    [cut("A2:B3", "F2"), type("F2", "Gym"), (context) => moveLines(context, at("3:3"), 1)],
    [cut("B2:C4", "F5"), type("B2", "Taxi"), (context) => moveLines(context, at("2:2"), 4)],
  ],
])("undo and redo say no more each time when two users %s", async (_, ...edits) => {
  const start = await openTotals();
  const users = edits.map(() => userOf(start));
  let size = 0;
  const inTurn = (act: (user: SharingUser, at: number) => void) => {
    for (const [at, user] of users.entries()) {
      act(user, at);
      // Has to be read before sendTo, as it measures what is still to be sent. The largest value
      // of a round is kept.
      size = Math.max(size, user.unsentSize);
      user.sendTo([users[1 - at]!]);
    }
  };
  for (const step of edits[0]!.keys())
    inTurn((user, at) => user.edit(runOperation(user.model, edits[at]![step]!)!.cmd.bundle));
  // Four rounds that each undo everything and redo it. The fourth is compared with the second and
  // may exceed it by less than a fifth, so a size of 1000 allows anything under 1200, while steady
  // growth from round to round fails. The first round is left out of the comparison.
  const sizes = Array.from({ length: 4 }, () => {
    size = 0;
    for (const way of ["undo", "redo"] as const) for (const _ of edits[0]!) inTurn((user) => user.replay(way));
    return size;
  });
  expect(sizes[3]).toBeLessThan(1.2 * sizes[1]!);
});

const deleteRow: Operation = (context) => deleteRows(context, 0, 2);
const sortDown =
  (range: string): Operation =>
  (context) =>
    sortRows(context, { area: at(range), column: 1, order: { descending: true } });

// The lists show the rows behind the first data row, once after each replayed step. In "undo a
// sorting" the rows were sorted to Taxi, Food, Rent and a blank one was inserted in row 3. The
// first undo can't remove that row because of Gym, which gives "Gym ., Food 7, Rent 5"; the second
// one still swaps Rent and Taxi around it.
test.each<["undo" | "redo", string, Operation[], ...lists: string[]]>([
  ["undo", "a deletion", [(context) => deleteRows(context, 0, 3), insertRow], "Gym ., Food 7", "Gym ., Food 7, Taxi 9"],
  ["undo", "a sorting", [sortDown("A2:B4"), insertRow], "Gym ., Food 7, Rent 5", "Gym ., Food 7, Taxi 9"],
  ["redo", "a deletion", [deleteRow, deleteRow], "Gym 7, Taxi 9", "Gym 7"],
  ["redo", "a sorting", [deleteRow, sortDown("A2:B3")], "Gym 7, Taxi 9", "Gym 7, Rent 5"],
])("%s goes on to %s in a table while another user's entry keeps a row there", async (way, _, own, ...lists) => {
  const start = edit(await openList(true), ...typeRows(4, "Taxi 9"));
  const [user, other] = [userOf(start), userOf(start)];
  for (const operate of own) user.edit(runOperation(user.model, operate)!.cmd.bundle);
  // For redo everything is undone before it is sent, so the other user types over Food in row 3 of
  // the original rows. That makes "Gym 7", a row that the redone deletion has to spare.
  if (way === "redo") for (const _ of own) user.replay("undo");
  user.sendTo([other]);
  other.edit(runOperation(other.model, type("A3", "Gym"))!.cmd.bundle);
  other.sendTo([user]);
  const seen = own.map(() => {
    user.replay(way);
    user.sendTo([other]);
    expect(listIn(other.model)).toBe(listIn(user.model));
    // Cuts the text after the first data row. What is left begins with row 3, the one with the
    // other user's entry.
    return listIn(user.model).replace(/.*?Cost, \w+ \w+, /, "");
  });
  expect(seen).toEqual(lists);
});

test("a sum that somebody is still typing has the rows that others add to the table meanwhile", async () => {
  const model = await openList(true);
  const { bundle } = runOperation(model, type("A4", "Taxi"))!.cmd;
  const others = reasonOf(model, { bundle }).bundle;
  const after = edit(model, type("A4", "Taxi"));
  // The position is sheet, row and column, counted from zero, so by default the formula stands in
  // E6, outside the table.
  const follow = (formula: string, row = 5) => withGrownTables(formula, [0, row, 4], after, others);
  // A range that ends in the table's last row grows with it, even without its closing parenthesis.
  // One that ends earlier, a single cell, or a range in a column beside the table stays as typed.
  expect(["SUM(B2:B3)", "SUM(B1:B3", "SUM(B2:B2)+B3", "SUM(D2:D3)"].map((text) => follow(text))).toEqual([
    "SUM(B2:B4)",
    "SUM(B1:B4",
    "SUM(B2:B2)+B3",
    "SUM(D2:D3)",
  ]);
  // A running total ends in its own row.
  expect([1, 2].map((row) => follow("SUM(B2:B3)", row))).toEqual(["SUM(B2:B4)", "SUM(B2:B3)"]);
});

test.each([
  ["above the totals", 3],
  ["below the header", 1],
])("a sum has the row that another user inserts %s of its table while it is typed or entered", async (_, row) => {
  const start = await openTotals();
  const insert: Operation = (context) => insertRows(context, 0, row);
  const inserted = runOperation(start, insert)!;
  const others = reasonOf(start, inserted.cmd).bundle;
  // After an insertion below the header the old data lies in B3:B4, so the range has to grow
  // upwards to take in row 2. After one above the totals it is still B2:B3 and has to grow
  // downwards. Both end as B2:B4. The position is F10, where a formula from F9 has moved.
  expect(withGrownTables(row === 1 ? "SUM(B3:B4)" : "SUM(B2:B3)", [0, 9, 5], inserted.model, others)).toBe(
    "SUM(B2:B4)",
  );
  for (const first of [0, 1]) {
    const users = [type("F9", "=SUM(B2:B3)"), insert].map((operate) => {
      const user = userOf(start);
      user.edit(runOperation(start, operate)!.cmd.bundle);
      return user;
    });
    // Looks in two rows, since the sum moves from F9 to F10 with the inserted row and back again
    // with the undo.
    const sums = () => users.map(({ model }) => contentsOf(model, "F9:F10").find((text) => text !== "."));
    for (const user of [first, 1 - first]) users[user]!.sendTo([users[1 - user]!]);
    expect(sums()).toEqual(["=SUM(B2:B4)", "=SUM(B2:B4)"]);
    users[1]!.replay("undo");
    users[1]!.sendTo([users[0]!]);
    expect(sums()).toEqual(["=SUM(B2:B3)", "=SUM(B2:B3)"]);
  }
});
