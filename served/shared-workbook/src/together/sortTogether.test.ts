/*
 * Checks that rows stay whole when one user sorts them while another one types, cuts, inserts,
 * deletes, filters or comments. The tests with fixed steps compare the outcome with known rows or
 * with the same operations run one after another. The random ones only demand what must hold after
 * any step, such as that no number is missing. Edits meet in a SharedWorkbook for one common
 * state, between SharingUser objects where it matters who has heard of what, or directly in
 * UnconfirmedEdit. The common thread is that an edit belongs to its row and has to follow it, also
 * through undo and redo.
 */
import { ShiftAxis } from "@zorvy/ranges";
import {
  addCommentFromAuthor,
  addSheet,
  applyFilterColumn,
  buildClipboardRange,
  clearAutoFilter,
  clearContents,
  clearFilterConditions,
  createAutoFilter,
  deleteColumns,
  deleteRows,
  deleteSheet,
  findSortArea,
  type InstructionContext,
  insertCells,
  insertRows,
  setHyperlink,
  setNote,
  setRowsColumnsVisibility,
  sortRows,
  writeCellText,
} from "@zorvy/sheet-operations";
import {
  at,
  cellAt,
  contentsOf,
  edit,
  findFaults,
  openSheet,
  runOperation,
  testHost,
} from "@zorvy/sheet-operations/testing";
import { Dice } from "@zorvy/utils/testing";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { expect, test } from "vitest";
import { UnconfirmedEdit } from "../history/UnconfirmedEdit.ts";
import { filterAgain } from "../mending/filterAgain.ts";
import { type Reason, reasonOf } from "../rebasing/Reason.ts";
import { SharedWorkbook } from "../testing/SharedWorkbook.ts";
import { SharingUser } from "../testing/SharingUser.ts";

type Operation = (context: InstructionContext) => unknown;

const write =
  (cell: string, text: string): Operation =>
  (context) =>
    writeCellText(context, cellAt(cell), text);
/**
 * The area is found around the cell when the operation runs, so it takes in what has been typed
 * beside the list by then. The cell also names the column to sort by.
 */
const sort =
  (cell: string, descending = false): Operation =>
  (context) => {
    const { area, place } = findSortArea(context.model, at(cell), cellAt(cell))!;
    return sortRows(context, { area, place, column: cellAt(cell)[2], order: { descending } });
  };
/**
 * Takes the row number that is seen in the sheet, while the model counts from 0.
 */
const hide =
  (row: number): Operation =>
  (context) =>
    setRowsColumnsVisibility(context, 0, "rows", [row - 1, row - 1], true);

const NAMES = ["Name", "Sum"];
/**
 * The letters and the numbers rise together, so sorting by either column upwards gives a 1, b 2, c
 * 3, d 4. A row whose cells were torn apart is easy to spot.
 */
const ROWS = [NAMES, ["d", "4"], ["b", "2"], ["a", "1"], ["c", "3"]]
  .map((row) => `<row>${row.map((text) => `<c t="${+text ? "n" : "str"}"><v>${text}</v></c>`).join("")}</row>`)
  .join("");
const COLUMNS = NAMES.map((name, at) => `<tableColumn id="${at + 1}" name="${name}"/>`).join("");
const TABLE = `<table id="1" name="T" displayName="T" ref="A1:B5"><autoFilter ref="A1:B5"/><tableColumns>${COLUMNS}</tableColumns></table>`;

/**
 * The same rows in three settings. The keys become part of the test names.
 */
const open: Readonly<Record<string, () => Promise<SpreadsheetModel>>> = {
  "a range": () => openSheet(ROWS),
  "a filter": async () => edit(await openSheet(ROWS), (context) => createAutoFilter(context, at("A1:B5"))),
  "a table": () =>
    openSheet(ROWS, {
      after: `<tableParts><tablePart r:id="rId1"/></tableParts>`,
      parts: {
        "xl/tables/table1.xml": { content: TABLE, type: "table", from: "xl/worksheets/sheet1.xml", id: "rId1" },
      },
    }),
};

/** Two users who run operations in turn. */
function share(model: SpreadsheetModel) {
  // The filter callback runs after changes from either user, so hidden rows can be brought in line
  // with the new order.
  const shared = new SharedWorkbook(model, undefined, (...change) => filterAgain(testHost, ...change));
  return {
    shared,
    run(user: number, operation: Operation) {
      // Runs on the common state, so this user knows everything before it. Edits made blindly go
      // through commitAtOnce instead.
      const applied = runOperation(shared.model, operation);
      if (applied) shared.commit(user, applied);
    },
    /** Those in sight. */
    get rows() {
      const { sheetData } = shared.model.worksheet[0]!;
      // The first of these rows has index 1 in the sheet, hence the shift by one.
      const rows = contentsOf(shared.model, "A2:B7").filter((_, at) => !sheetData.rowProperties(at + 1)?.hidden);
      // Blank rows end up as ".." and are dropped, unless one stands first. A row with a name
      // alone keeps its dot, as in "e.".
      return rows.join(", ").replaceAll(" ", "").replaceAll(",..", "");
    },
  };
}

// The last two texts are the rows with the sorting and without it. The 9 typed into B2 belongs to
// the row of a, so it moves to B4 when the sorting is undone. When the other user sorts as well,
// his order stands in both, because the undo of the earlier one mustn't disturb it.
test.each(
  Object.keys(open).flatMap((kind) =>
    (
      [
        ["types", write("B2", "9"), "a9,b2,c3,d4", "d4,b2,a9,c3"],
        ["writes a formula", write("B2", "=A2"), "a=A2,b2,c3,d4", "d4,b2,a=A4,c3"],
        ["adds a row", write("A6", "e"), "a1,b2,c3,d4,e.", "d4,b2,a1,c3,e."],
        ["inserts a row", (context) => insertRows(context, 0, 2), "a1,b2,c3,d4", "d4,b2,a1,c3"],
        ["inserts cells", (context) => insertCells(context, at("A3:B3"), ShiftAxis.Y), "a1,b2,c3,d4", "d4,b2,a1,c3"],
        ["sorts, too", sort("B2", true), "d4,c3,b2,a1", "d4,c3,b2,a1"],
        ["hides a row", hide(2), "b2,c3,d4", "d4,b2,c3"],
      ] satisfies [string, Operation, string, string][]
    ).map((theirs) => [kind, ...theirs] as const),
  ),
)("a sorting of %s can be undone and redone when another user %s", async (kind, _, theirs, sorted, unsorted) => {
  const users = share(await open[kind]!());
  // The other user acts on the sorted rows, so his cells have to be traced back to other rows when
  // the sorting is taken back.
  users.run(0, sort("A2"));
  users.run(1, theirs);
  const seen = ["undo", "redo", "undo"].map((way) => {
    users.shared.replay(0, way as "undo");
    return users.rows;
  });
  expect(seen).toEqual([unsorted, sorted, unsorted]);
});

const cut =
  (from: string, to: string, sheet = 0): Operation =>
  (context) =>
    buildClipboardRange(context, at(from), [sheet, ...at(to).slice(1)] as never, { cut: true });

/**
 * Each formula in column C reads its own row, and the sum lies outside the list. They show whether
 * references follow the cells that are cut or sorted.
 */
const openWithFormulas = async () =>
  edit(
    await openSheet(ROWS, { sheets: { Other: "<sheetData/>" } }),
    ...[2, 3, 4, 5].map((row) => write(`C${row}`, `=B${row}`)),
    write("B7", "=SUM(B1:B6)"),
  );

// Each case has the same cut twice, before and after sorting. The row of d is row 2 at first and
// row 5 once it is sorted, so B2 there and B5 here are the same cell.
test.each<[string, Operation, Operation]>([
  ["a whole row", cut("A2:C2", "A9"), cut("A5:C5", "A9")],
  ["a cell", cut("B2", "E2"), cut("B5", "E2")],
  ["a cell to another sheet", cut("B2", "E2", 1), cut("B5", "E2", 1)],
  ["a cell to another row of the list", cut("B2", "B4"), cut("B5", "B2")],
])(
  "each value is there once, and read by its own row, when one user sorts and another one cuts %s",
  async (...cuts) => {
    const [, unsortedCut, sortedCut] = cuts;
    const start = await openWithFormulas();
    // Expected contents come from running the operations in turn for a single user, without any
    // sharing.
    const contents = (...operations: Operation[]) => contentsOf(edit(start, ...operations), "A1:E9");
    // Three ways to the same end: both edits at once with either one first, or a cut by somebody
    // who already sees the sorted rows.
    for (const first of ["sorts", "cuts", "has sorted"]) {
      const { shared, run } = share(start);
      const look = () => contentsOf(shared.model, "A1:E9");
      if (first === "has sorted") [sort("A2"), sortedCut].forEach((operate, user) => run(user, operate));
      else {
        const edits = [sort("A2"), unsortedCut].map((operate) => runOperation(start, operate)!);
        const user = first === "sorts" ? 0 : 1;
        shared.commitAtOnce(user, edits[user]!, edits[1 - user]!);
      }
      // The cut has to take the cells of d wherever they are by now, so the result is that of
      // sorting first and cutting in the sorted list.
      expect(look(), first).toEqual(contents(sort("A2"), sortedCut));
      for (const way of ["undo", "redo", "undo"] as const) {
        shared.replay(0, way);
        // Without the sorting, the cut has to look as if it had been made in the original rows.
        expect(look(), first).toEqual(way === "undo" ? contents(unsortedCut) : contents(sort("A2"), sortedCut));
      }
      shared.replay(1, "undo");
      expect(look(), first).toEqual(contents());
    }
    // The cells come back to their row, wherever that has been sorted to since.
    const { shared, run } = share(start);
    run(1, unsortedCut);
    // The area is given outright, so it is A2:C5 also where the cut has emptied cells of the list.
    run(0, (context) => sortRows(context, { area: at("A2:C5"), column: 0, order: { descending: false } }));
    // The cut is undone first, while the rows are still sorted, so d's cells have to return to row
    // 5 and not to row 2 from which they were taken.
    for (const [user, expected] of [
      [1, contents(sort("A2"))],
      [0, contents()],
    ] as const) {
      shared.replay(user, "undo");
      expect(contentsOf(shared.model, "A1:E9")).toEqual(expected);
    }
  },
);

test("rows that somebody has just sorted apart stay where they are when another user cuts them together", async () => {
  const start = await openWithFormulas();
  const users = [new SharingUser(start), new SharingUser(start)] as const;
  // The cut wants the rows of d and b, which are neighbours at first. Sorting sends d to row 5 and
  // leaves b in row 3, so there is no longer one block to cut.
  [sort("A2"), cut("A2:C3", "A9")].forEach((operate, at) => users[at]!.edit(runOperation(start, operate)!.cmd.bundle));
  for (const at of [0, 1]) users[at]!.sendTo([users[1 - at]!]);
  for (const { model } of users)
    expect(contentsOf(model, "A1:C10")).toEqual(contentsOf(edit(start, sort("A2")), "A1:C10"));
  // The cut is refused as a whole, rather than taking c along or only one of the rows.
  expect(users.map(({ isRefused }) => isRefused)).toEqual([false, true]);
});

test.each([
  ["sorts", "deletes a row", 0],
  ["deletes a row", "sorts", 1],
])("undo finds the row that was typed into before one user %s while another one %s", async (_, __, first) => {
  const original = await openSheet(ROWS);
  // With each typed row and each deleted one there are 16 pairs, including those where the row
  // typed into is the one that goes.
  for (const typed of [2, 3, 4, 5])
    for (const deleted of [1, 2, 3, 4]) {
      const { shared, run } = share(original);
      run(0, write(`A${typed}`, "x"));
      const edits = [sort("A2"), (context: InstructionContext) => deleteRows(context, 0, deleted)];
      // Both edits are made after the typing, from the same state.
      const [own, other] = edits.map((operate) => runOperation(shared.model, operate)!);
      if (first === 0) shared.commitAtOnce(0, own!, other!);
      else shared.commitAtOnce(1, other!, own!);
      // The deletion goes first, then the sorting, then the typing. The last undo has to find its
      // row after it has been moved, and perhaps removed, and brought back.
      for (const user of [1, 0, 0]) shared.replay(user, "undo");
      expect(contentsOf(shared.model, "A1:B6"), `A${typed}, row ${deleted + 1}`).toEqual(contentsOf(original, "A1:B6"));
    }
});

test("a text stays in its row while its user and another one, who has deleted that, undo, redo and undo", async () => {
  const original = await openSheet(ROWS);
  const orders = [
    [0, 1],
    [1, 0],
  ];
  // Either user may be first in each of the three rounds, which makes eight series.
  for (const undone of orders)
    for (const redone of orders)
      for (const again of orders) {
        const { shared, run } = share(original);
        run(0, write("A3", "x"));
        run(1, (context) => deleteRows(context, 0, 2));
        for (const user of undone) shared.replay(user, "undo");
        for (const user of redone) shared.replay(user, "redo");
        for (const user of again) shared.replay(user, "undo");
        // The x may stand in for b, as this is about the place of the row and not about which of
        // the two texts it shows.
        const rows = contentsOf(shared.model, "A2:B5").join(", ").replace("x", "b");
        expect(rows, `${undone}, ${redone}, ${again}`).toBe("d 4, b 2, a 1, c 3");
      }
});

/** Rows of a number, another one to sort by, and what users say of the first. */
const NUMBERED = [1, 6, 4, 2, 7, 5, 3]
  .map((number, at) => `<row><c><v>${number}</v></c><c><v>${(at * 3) % 7}</v></c></row>`)
  .join("");

/** Throws unless all rows are there, each with what was said of it. */
function assertWhole(model: SpreadsheetModel, when: string): void {
  // Rows without a number were inserted as blank ones and don't matter here.
  const rows = contentsOf(model, "A1:C40")
    .map((row) => row.split(" "))
    .filter(([number]) => number !== ".");
  const numbers = rows.map(([number]) => number).sort();
  const isWhole = rows.every(([number, , text]) => text === "." || text === `No.${number}`);
  // The sorted digits show a missing row as well as a doubled one. The third column may only speak
  // of the number beside it.
  if (numbers.join("") !== "1234567" || !isWhole) throw new Error(`${when}: ${rows.join(" ")}`);
}

function anyEdit({ worksheet }: SpreadsheetModel, dice: Dice): Operation {
  const { sheetData } = worksheet[0]!;
  const last = sheetData.usedArea![2];
  const row = dice.below(last + 1);
  const number = sheetData.numberAt(row, 0);
  // Inserts above a row with a number but deletes only one without, so none of the seven rows can
  // vanish rightly. Any that is missing was lost by the sharing.
  if (dice.oneIn(3)) return (context) => (number ? insertRows : deleteRows)(context, 0, row);
  // Where the row has a number, a third of the edits shift, a third write and a third sort: 2/3
  // are left after the line above, and half of them write. A blank row gets no text.
  if (number && dice.oneIn(2)) return write(`C${row + 1}`, `No.${number}`);
  // Sorting may begin at the picked row instead of the first one, so that two sortings overlap
  // only in part.
  const [top, column, descending] = [dice.oneIn(2) ? 0 : row, dice.below(2), dice.oneIn(2)];
  // The area covers all three columns, so the text has to move with its number.
  return (context) => sortRows(context, { area: [0, top, 0, last, 2], column, order: { descending } });
}

test("no row is lost or torn while two users sort, write, undo and redo", async () => {
  const model = await openSheet(NUMBERED);
  for (let seed = 0; seed < 50; seed++) {
    const dice = new Dice(seed);
    const { shared, run } = share(model);
    for (let step = 0; step < 20; step++) {
      const kind = dice.below(4);
      if (kind < 2) shared.replay(dice.below(2), dice.pick(["undo", "undo", "redo"]));
      else if (kind === 2) run(dice.below(2), anyEdit(shared.model, dice));
      else {
        // Both are made from the same state, which is what makes them clash. A pair is dropped if
        // one of the two changes nothing.
        const [first, later] = [0, 1].map(() => runOperation(shared.model, anyEdit(shared.model, dice)));
        if (first && later) shared.commitAtOnce(dice.below(2), first, later);
      }
      assertWhole(shared.model, `seed ${seed}, step ${step}`);
    }
  }
});

test("no row is lost or torn where two users have sorted and written at the same time", async () => {
  const original = await openSheet(NUMBERED);
  for (let seed = 0; seed < 50; seed++) {
    const dice = new Dice(seed);
    // From here on, model is the state with the other user's edits in it, and own is what this
    // user sees without them.
    let [model, own] = [original, original];
    let reasons: readonly Reason[] = [];
    for (let step = 0; step < 3; step++) {
      const applied = runOperation(model, anyEdit(model, dice));
      // The reason is taken from the state before the edit, so it has to be made before model
      // moves on.
      if (applied) reasons = [...reasons, reasonOf(model, applied.cmd)];
      model = applied?.model ?? model;
    }
    for (let step = 0; step < 3; step++) {
      const applied = runOperation(own, anyEdit(own, dice));
      if (!applied) continue;
      // Places the own edit behind everything that the other user did. It also gives back the
      // reasons as they look after this edit, which the next one needs, since that is made on top
      // of this one.
      const made = new UnconfirmedEdit(own, applied).makeBehind(reasons, model);
      // If nothing could be applied, the common state stays as it is, while the own one and the
      // reasons go on.
      [own, model, reasons] = [applied.model, made.applied?.model ?? model, made.reasons];
      assertWhole(model, `seed ${seed}, step ${step}`);
    }
  }
});

test("rows that users delete are gone with what is said of them, whoever else sorts, inserts and deletes at that moment", async () => {
  const comments = [0, 1, 2, 3, 4, 5, 6].map(
    (row): Operation =>
      (context) =>
        setNote(context, [0, row, 0], `No.${context.worksheet(0).sheetData.numberAt(row, 0)}`),
  );
  const original = edit(await openSheet(NUMBERED), ...comments);
  const numbersIn = ({ worksheet }: SpreadsheetModel) => {
    const { comments, sheetData } = worksheet[0]!;
    const rows = Array.from({ length: sheetData.usedArea![2] + 1 }, (_, row) => sheetData.numberAt(row, 0) ?? 0);
    // Pairs the number in the row where a note lies with the text of that note.
    const said = comments.commentList.comment.map(({ ref, text }) => [rows[cellAt(ref!)[1]], JSON.stringify(text)]);
    const numbers = rows.filter(Boolean).sort();
    // There has to be one note for each row with a number and none beside a blank one, so a note
    // that outlives its row fails here.
    expect(said.map(([number]) => number).sort()).toEqual(numbers);
    for (const [number, text] of said) expect(text).toContain(`No.${number}`);
    return numbers;
  };
  for (let seed = 0; seed < 40; seed++) {
    const dice = new Dice(seed);
    const change = (model: SpreadsheetModel) => {
      const { sheetData } = model.worksheet[0]!;
      const last = sheetData.usedArea![2];
      const [row, column, descending] = [dice.below(last + 1), dice.below(2), dice.oneIn(2)];
      // A row with a number is deleted three times out of four, while a blank one only gets a new
      // row above it. Unlike in the tests before, rows may vanish rightly here.
      const shift = sheetData.numberAt(row, 0) && dice.below(4) ? deleteRows : insertRows;
      const isShift = dice.oneIn(3);
      return runOperation(model, (context) =>
        isShift
          ? shift(context, 0, row)
          : sortRows(context, { area: [0, 0, 0, last, 2], column, order: { descending } }),
      );
    };
    let [model, own] = [original, original];
    let reasons: readonly Reason[] = [];
    for (let step = 0; step < 2; step++) {
      const applied = change(model);
      if (applied) reasons = [...reasons, reasonOf(model, applied.cmd)];
      model = applied?.model ?? model;
    }
    // The numbers that the other user has left over, before any edit of this user arrives.
    const left = numbersIn(model);
    for (let step = 0; step < 2; step++) {
      const applied = change(own);
      if (!applied) continue;
      const made = new UnconfirmedEdit(own, applied).makeBehind(reasons, model);
      // Sorting, inserting and deleting have to go through in any combination, so a refusal is a
      // failure as well.
      expect(made.refused, `seed ${seed}`).toBeUndefined();
      [own, model, reasons] = [applied.model, made.applied!.model, made.reasons];
      const kept = numbersIn(own);
      // Just those rows remain that neither has deleted. If one has removed 3 and the other 5,
      // these are 1, 2, 4, 6 and 7.
      expect(numbersIn(model), `seed ${seed}`).toEqual(left.filter((number) => kept.includes(number)));
    }
  }
});

/**
 * Takes the number of a row as it is seen in the sheet, and puts the new one above it.
 */
const insertAt =
  (row: number): Operation =>
  (context) =>
    insertRows(context, 0, row - 1);
const deleteAt =
  (row: number): Operation =>
  (context) =>
    deleteRows(context, 0, row - 1);

/** What a user does, and who is the first to send it. */
type Act = readonly [user: 0 | 1, what: Operation | "undo" | "send"];

// In the first case the sorted row 4 is c, so the x belongs to c, which is row 5 for the other
// user. He deletes d and inserts a row above c, and the x still has to arrive at c. In the second
// one the undo brings d back with the 8 that the other user typed and not with the 9 from before.
test.each<[string, string, Act[]]>([
  [
    "is typed into a row that its user has sorted, while the other one inserts a row and deletes one",
    "a1. b2. c3x",
    [
      [0, sort("A2")],
      [0, write("C4", "x")],
      [1, insertAt(5)],
      [1, deleteAt(2)],
      [1, "send"],
    ],
  ],
  [
    "is undone when the other one has typed into a row that its user was going to delete",
    "d8. a1. c3.",
    [
      [0, write("B2", "9")],
      [0, "send"],
      [0, deleteAt(2)],
      [1, deleteAt(3)],
      [1, write("B2", "8")],
      [1, "send"],
      [0, "undo"],
    ],
  ],
  [
    "is undone when the other one has deleted its row and taken back something else",
    "d4. b2. a1.",
    [
      [1, deleteAt(5)],
      [1, insertAt(4)],
      [0, write("C5", "x")],
      [1, "send"],
      [1, "undo"],
      [1, "send"],
      [0, "undo"],
    ],
  ],
  [
    "is undone when the other one has deleted that row at once, and then has sorted and inserted",
    "a1. c3. b2. d4.",
    [
      [1, write("B3", "9")],
      [0, sort("B2", true)],
      [0, deleteAt(4)],
      [1, "undo"],
      [0, sort("A2")],
      [0, insertAt(4)],
      [1, "send"],
    ],
  ],
])("no row is torn or doubled where a text %s", async (_, expected, acts) => {
  const original = await openSheet(ROWS);
  const users = [new SharingUser(original), new SharingUser(original)] as const;
  for (const [user, what] of acts) {
    if (what === "undo") users[user].replay(what);
    else if (what !== "send") users[user].edit(runOperation(users[user].model, what)!.cmd.bundle);
    else for (const at of [user, 1 - user]) users[at]!.sendTo([users[1 - at]!]);
  }
  const rows = contentsOf(users[0].model, "A2:C9").map((row) => row.replaceAll(" ", ""));
  // Blank rows are left out, so the expected text has just the rows with contents, a dot standing
  // for an empty cell.
  expect(rows.filter((row) => row !== "...").join(" ")).toBe(expected);
});

// The texts show the column after both edits, after the first user's undo and after the second
// one's. In the first case the third text is 5 4 3 1 2, since the cell of 2 was empty when the
// first user sorted downwards and so went last. With a 6 typed there it went first, which gives 2
// 5 4 3 1.
test.each<[string, Operation, string[]]>([
  ["cuts one", cut("A2", "A7"), ["1 . 3 4 5 . 2", "1 2 3 4 5 . .", "5 4 3 1 2 . ."]],
  ["types into one", write("A2", "6"), ["1 6 3 4 5 . .", "1 2 3 4 5 . .", "2 5 4 3 1 . ."]],
  ["inserts one", (context) => insertRows(context, 0, 1), ["1 . 2 3 4 5 .", "1 2 3 4 5 . .", "5 4 2 1 3 . ."]],
  ["deletes one", deleteAt(2), ["1 3 4 5 . . .", "1 2 3 4 5 . .", "5 2 4 3 1 . ."]],
])(
  "rows only get orders that users have given them when one %s and sorts at the moment when another one does, and both undo that",
  async (_, operate, orders) => {
    const start = await openSheet([5, 2, 4, 1, 3].map((value) => `<row><c><v>${value}</v></c></row>`).join(""));
    const users = [new SharingUser(start), new SharingUser(start)] as const;
    const order = (descending: boolean) => (context: InstructionContext) =>
      sortRows(context, { area: at("A1:A5"), column: 0, order: { descending } });
    const run = (user: 0 | 1, operation: Operation) =>
      users[user].edit(runOperation(users[user].model, operation)!.cmd.bundle);
    run(0, operate);
    run(0, order(true));
    // This user sorts the column as it was at the start, without the change that the first one
    // made before his own sorting.
    run(1, order(false));
    const seen: string[] = [];
    const send = () => {
      for (const user of [0, 1]) users[user]!.sendTo([users[1 - user]!]);
      // The second user's view is recorded, and he has heard of everything by then.
      seen.push(contentsOf(users[1].model, "A1:A7").join(" "));
    };
    send();
    // The other user has replaced the order that the first one gives up.
    users[0].replay("undo");
    // After his own undo the second user gets the order that the first one had given, and not the
    // original one. It takes another undo of the first user to come back to 5 2 4 1 3.
    for (const user of [0, 1, 0] as const) {
      users[user].replay("undo");
      send();
    }
    expect(seen).toEqual([...orders, "5 2 4 1 3 . ."]);
  },
);

test("rows keep the order that a user gives them while another one takes back the former, which both had given them", async () => {
  const start = await openSheet(ROWS);
  const users = [new SharingUser(start), new SharingUser(start)] as const;
  const run = (user: 0 | 1, operation: Operation) =>
    users[user].edit(runOperation(users[user].model, operation)!.cmd.bundle);
  const send = () => [0, 1].forEach((user) => users[user]!.sendTo([users[1 - user]!]));
  // Both give the same order without knowing of each other, so it has two owners.
  for (const user of [0, 1] as const) run(user, sort("A2"));
  send();
  run(0, sort("B2", true));
  // He takes back the old order before he hears that it has been replaced. The rows have to stay
  // as the first user wants them, d c b a.
  users[1].replay("undo");
  send();
  for (const { model } of users) expect(contentsOf(model, "A2:A5")).toEqual(["d", "c", "b", "a"]);
});

test("a row stays hidden whose list has got blank rows and a new order while another user deletes one", async () => {
  const start = await openSheet(ROWS);
  const users = [0, 1].map(
    () => new SharingUser(start, undefined, (...change) => filterAgain(testHost, ...change)),
  ) as [SharingUser, SharingUser];
  const run = (user: SharingUser, operation: Operation) => user.edit(runOperation(user.model, operation)!.cmd.bundle);
  // Puts in two blank rows, the third and the fourth. The list then fills A2:B7, which is the area
  // sorted next.
  run(users[0], (context) => insertRows(context, 0, 2, 3));
  run(users[0], (context) => sortRows(context, { area: at("A2:B7"), column: 0, order: { descending: false } }));
  // After the sorting row 4 is c. The other user deletes row 4 of the original rows, which is a.
  run(users[0], hide(4));
  run(users[1], deleteAt(4));
  users[0].sendTo([users[1]]);
  const { sheetData } = users[1].model.worksheet[0]!;
  const names = contentsOf(users[1].model, "A1:A7");
  // The hidden state has to land on c, although its row number differs between the two users and
  // one row is gone.
  expect(names.filter((_, row) => sheetData.rowProperties(row)?.hidden)).toEqual(["c"]);
});

/** Throws unless just the rows are hidden that the filter doesn't let pass. */
function assertFiltered({ worksheet }: SpreadsheetModel, when: string, names: readonly string[]): void {
  const { autoFilter, sheetData } = worksheet[0]!;
  // Undefined as long as no column has a condition, in which case all rows count as passing.
  const wanted = autoFilter.filterColumn[0]?.filters?.filter.map(({ val }) => val);
  // Relies on names without gaps from row 2 on, because a place in the list is turned straight
  // into a row.
  const seen = names.filter((_, at) => !sheetData.rowProperties(at + 1)?.hidden);
  const passing = names.filter((name) => !wanted || wanted.includes(name));
  // Both lists keep the order of the rows, so they are equal only if just the right rows are
  // hidden.
  if (seen.join("") !== passing.join("")) throw new Error(`${when}: ${seen} instead of ${passing} of ${names}`);
}

test("a filter hides just the rows that don't pass while two users sort, filter, delete, undo and redo", async () => {
  const model = await open["a filter"]!();
  for (let seed = 0; seed < 100; seed++) {
    const dice = new Dice(seed);
    const { shared, run } = share(model);
    const anyChange = (): Operation => {
      // A sixth of the changes delete a row, a sixth clear the conditions, a third sort and a
      // third set a filter.
      const [kind, texts, isDescending] = [dice.below(6), dice.pick(["ab", "bd", "c"]), dice.oneIn(2)];
      // None of the changes inserts a row, so the names stay together below the header, as
      // assertFiltered needs.
      if (kind === 0) return (context) => deleteRows(context, 0, 2);
      if (kind === 1) return (context) => clearFilterConditions(context, { sheet: 0 });
      if (kind < 4) return sort(dice.pick(["A2", "B2"]), isDescending);
      // A set made from a text holds its letters, so "ab" lets a and b pass.
      const matchFilter = { textValues: new Set(texts) };
      return (context) => applyFilterColumn(context, { sheet: 0 }, { column: 0, matchFilter });
    };
    for (let step = 0; step < 12; step++) {
      const kind = dice.below(4);
      if (kind < 2) shared.replay(dice.below(2), dice.pick(["undo", "undo", "redo"]));
      else if (kind === 2) run(dice.below(2), anyChange());
      else {
        const [first, later] = [0, 1].map(() => runOperation(shared.model, anyChange()));
        if (first && later) shared.commitAtOnce(dice.below(2), first, later);
      }
      // Deleted rows leave dots at the end of the range, which aren't names.
      const names = contentsOf(shared.model, "A2:A9").filter((text) => text !== ".");
      assertFiltered(shared.model, `seed ${seed}, step ${step}`, names);
    }
  }
});

test("a filter that one user removes stays away, though another one sorts its rows at that moment", async () => {
  const matchFilter = { textValues: new Set(["a", "b"]) };
  const start = edit(await open["a filter"]!(), (context) =>
    applyFilterColumn(context, { sheet: 0 }, { column: 0, matchFilter }),
  );
  // User 0 sorts and user 1 removes the filter, whichever of the two arrives first.
  const operations: Operation[] = [sort("A2"), (context) => clearAutoFilter(context, { sheet: 0 })];
  const edits = operations.map((operate) => runOperation(start, operate)!);
  for (const first of [0, 1]) {
    const { shared } = share(start);
    const expectFilter = (ref: string | undefined) => {
      expect(shared.model.worksheet[0]!.autoFilter.ref).toBe(ref);
      assertFiltered(shared.model, `${first} first`, contentsOf(shared.model, "A2:A5"));
    };
    shared.commitAtOnce(first, edits[first]!, edits[1 - first]!);
    // The sorting was made while only b and a were in sight, so these two change places, and the
    // hidden d and c stay in rows 2 and 5. That has to hold although the filter is gone.
    expect(contentsOf(shared.model, "A2:A5")).toEqual(["d", "a", "b", "c"]);
    expectFilter(undefined);
    for (const way of ["undo", "redo"] as const) {
      // With the filter its condition comes back too, so the rows of d and c have to be hidden
      // again, and shown once more after redo.
      shared.replay(1, way);
      expectFilter(way === "undo" ? "A1:B5" : undefined);
    }
  }
});

test.each(
  Object.keys(open).flatMap((kind) =>
    (
      [
        ["all rows", (context) => deleteRows(context, 0, 0, 4)],
        ["all rows but the first", (context) => deleteRows(context, 0, 1, 4)],
        ["the column that is sorted by", (context) => deleteColumns(context, 0, 0)],
        ["the sheet", (context) => deleteSheet(context, 0)],
      ] satisfies [string, Operation][]
    ).map((deletion) => [kind, ...deletion] as const),
  ),
)("of %s, %s are gone that one user deletes while another one sorts", async (kind, _, deletion) => {
  // The second sheet is needed for the case that deletes the first one, as a workbook can't be
  // left without any.
  const start = edit(await open[kind]!(), (context) => addSheet(context));
  const edits = [deletion, sort("A2")].map((operate) => runOperation(start, operate)!);
  const contents = (model: SpreadsheetModel) => contentsOf(model, "A1:B5");
  for (const first of [0, 1]) {
    const { shared } = share(start);
    shared.commitAtOnce(first, edits[first]!, edits[1 - first]!);
    // Whoever is first, the result is that of sorting and then deleting, so the sorting can't
    // bring anything back.
    expect(contents(shared.model)).toEqual(contents(edit(start, sort("A2"), deletion)));
    expect([...findFaults(shared.model)]).toEqual([]);
    // The sorting is taken back first, while its rows, its column or its sheet may be missing. It
    // mustn't fail then, nor spoil what the deletion restores.
    for (const user of [1, 0]) shared.replay(user, "undo");
    expect(contents(shared.model)).toEqual(contents(start));
  }
});

// A column that lay between others is inside the sorted area, so its values can be put into their
// rows. One at the edge lies outside of that area, and its undo is refused, because the values
// would come back beside the wrong rows.
test.each([
  ["between others", 1, "3 30 300, 1 10 100, 2 20 200", 0],
  ["in front", 0, "30 300 ., 10 100 ., 20 200 .", 1],
  ["at the end", 2, "3 30 ., 1 10 ., 2 20 .", 1],
])(
  "a deleted column %s comes back with each value in its row, or not at all, once another user has sorted",
  async (_, column, unsorted, refused) => {
    const rows = [3, 1, 2].map((number) =>
      [number, number * 10, number * 100].map((value) => `<c><v>${value}</v></c>`),
    );
    const original = await openSheet(rows.map((cells) => `<row>${cells.join("")}</row>`).join(""));
    const remove: Operation = (context) => deleteColumns(context, 0, column);
    const sortAll: Operation = (context) => {
      // The area is read when the operation runs, so after the deletion it has two columns instead
      // of three.
      const area = context.model.worksheet[0]!.sheetData.usedArea!;
      return sortRows(context, { area: [0, ...area], column: 0, order: { descending: false } });
    };
    // The texts of the rows begin with the digits 1 to 3, so sorting them as text gives the order
    // that the sheet should have.
    const sorted = unsorted.split(", ").sort().join(", ");

    const first = share(original);
    first.run(1, remove);
    first.run(0, sortAll);
    first.shared.replay(1, "undo");
    expect(contentsOf(first.shared.model, "A1:C3").join(", ")).toBe(sorted);
    first.shared.replay(0, "undo");
    // If the undo was refused, the column is still missing here. Otherwise each value is back in
    // its original row.
    expect(contentsOf(first.shared.model, "A1:C3").join(", ")).toBe(unsorted);
    expect(first.shared.refused).toHaveLength(refused);

    // With the sorting first and the deletion second, both can be undone. The sorting is taken
    // back while the column is away, and its values still have to find their old rows.
    const second = share(original);
    second.run(0, sortAll);
    second.run(1, remove);
    for (const user of [0, 1]) second.shared.replay(user, "undo");
    expect([contentsOf(second.shared.model, "A1:C3"), second.shared.refused]).toEqual([
      contentsOf(original, "A1:C3"),
      [],
    ]);
  },
);

test("emptied cells beside a list come back once nobody has sorted it since, and not in other rows", async () => {
  // Each number in column C is that of its row, so a value that came back elsewhere would show.
  const start = edit(await openSheet(ROWS), ...[2, 3, 4, 5].map((row) => write(`C${row}`, `${row}`)));
  for (const isTooEarly of [false, true]) {
    const { shared, run } = share(start);
    run(1, (context) => clearContents(context, [at("C1:C5")]));
    // Column C is empty by now, so the area that is found for the list is A2:B5, and the sorting
    // knows nothing of the cleared cells.
    run(0, sort("A2"));
    const sorted = contentsOf(shared.model, "A1:C5");
    if (isTooEarly) {
      shared.replay(1, "undo");
      // The cells would land beside other rows than before, so the undo has to leave everything
      // alone.
      expect(contentsOf(shared.model, "A1:C5")).toEqual(sorted);
    }
    expect(shared.refused).toHaveLength(Number(isTooEarly));
    shared.replay(0, "undo");
    // The undo that was refused works now that the rows are in their old order, so it must still
    // be there to be tried again.
    shared.replay(1, "undo");
    expect(contentsOf(shared.model, "A1:C5")).toEqual(contentsOf(start, "A1:C5"));
  }
  // Cells that had stayed beside it are no part of it.
  const { shared, run } = share(start);
  run(1, write("C3", "x"));
  run(0, (context) => sortRows(context, { area: at("A2:B5"), column: 0, order: { descending: false } }));
  // The x stood beside the list while that was sorted and so stayed in C3. Its undo has to work
  // there and not follow a row.
  shared.replay(1, "undo");
  expect(contentsOf(shared.model, "C2:C5")).toEqual(contentsOf(start, "C2:C5"));
});

test("what one user says of a row goes with it when another one sorts or takes that back", async () => {
  const comment: Operation = (context) => {
    setNote(context, cellAt("A2"), "Why?");
    setHyperlink(context, at("B2"), { target: "https://example.com/" });
  };
  const placesIn = ({ worksheet }: SpreadsheetModel) => {
    const { comments, legacyDrawing, hyperlinks } = worksheet[0]!;
    const [box] = legacyDrawing.vml.shapes;
    // The box of a note keeps its row by itself, counted from 0, and has to agree with the note,
    // as 3 does with A4.
    return [comments.commentList.comment[0]!.ref, box!.clientData!.row!.v_, hyperlinks.hyperlink[0]!.ref];
  };
  const original = await openSheet(ROWS);
  const { shared, run } = share(original);
  run(0, sort("A2"));
  run(1, comment);
  shared.replay(0, "undo");
  // The note was set on row 2 of the sorted list, which is a. Without the sorting a is in row 4,
  // and its link goes there too.
  expect(placesIn(shared.model)).toEqual(["A4", 3, "B4"]);
  shared.replay(0, "redo");
  expect(placesIn(shared.model)).toEqual(["A2", 1, "B2"]);

  const sorted = runOperation(original, sort("A2"))!;
  const edit = new UnconfirmedEdit(original, runOperation(original, comment)!);
  const { applied } = edit.makeBehind([reasonOf(original, sorted.cmd)], sorted.model);
  // Here both happen at once. The note was meant for d in row 2, which the sorting has sent to row
  // 5.
  expect(placesIn(applied!.model)).toEqual(["A5", 4, "B5"]);
});

test("a row is deleted with its comment and its link though another user sorts it at that moment, and both can undo", async () => {
  const said = ["2", "3", "4", "5"].flatMap((row): Operation[] => [
    (context) => setNote(context, cellAt(`B${row}`), row),
    (context) => setHyperlink(context, at(`A${row}`), { target: "https://example.com/", tooltip: row }),
  ]);
  // Each note and each tooltip is the original number of its row, so it can be matched with the
  // name later.
  const original = edit(await openSheet(ROWS), ...said);
  /** What is said of each row, by its name. */
  const saidIn = (model: SpreadsheetModel) => {
    const { comments, legacyDrawing, hyperlinks } = model.worksheet[0]!;
    const nameAt = (row: number) => contentsOf(model, `A${row}`)[0];
    // Joins the name in the row with the text of the note, which gives d2 for the row that was
    // first. The start reads "a4 b3 c5 d2, a b c d, a4 b3 c5 d2".
    const notes = comments.commentList.comment.map(({ ref, text }) => nameAt(+ref!.slice(1)) + text!.t!.v_);
    const boxes = legacyDrawing.vml.shapes.map(({ clientData }) => nameAt(+clientData!.row!.v_! + 1));
    const links = hyperlinks.hyperlink.map(({ ref, tooltip }) => `${nameAt(+ref!.slice(1))}${tooltip}`);
    return [notes, boxes, links].map((list) => list.sort().join(" ")).join(", ");
  };
  const whole = saidIn(original);
  for (const [at, name] of ["d", "b", "a", "c"].entries())
    for (const first of [0, 1]) {
      const { shared } = share(original);
      const edits = [sort("A2"), deleteAt(at + 2)].map((operate) => runOperation(original, operate)!);
      shared.commitAtOnce(first, edits[first]!, edits[1 - first]!);
      expect(contentsOf(shared.model, "A2:A5")).toEqual(["a", "b", "c", "d", "."].filter((other) => other !== name));
      // Strikes the deleted name from the notes, the boxes and the links, and then the blank that
      // is left at the end of a list. For d this gives "a4 b3 c5, a b c, a4 b3 c5".
      expect(saidIn(shared.model)).toBe(
        whole.replaceAll(new RegExp(`\\b${name}\\d?\\b ?`, "g"), "").replace(/ (,|$)/g, "$1"),
      );
      for (const user of [1, 0]) shared.replay(user, "undo");
      expect(contentsOf(shared.model, "A1:B6")).toEqual(contentsOf(original, "A1:B6"));
      expect(saidIn(shared.model)).toBe(whole);
    }
});

test.each<[string, (context: InstructionContext, line: number) => unknown]>([
  ["deleted a row", (context, line) => deleteRows(context, 0, line)],
  ["inserted a row", (context, line) => insertRows(context, 0, line)],
  ["deleted a column", (context) => deleteColumns(context, 0, 1)],
])(
  "each row keeps its comment and its link once one user has sorted and another one %s, and both undo",
  async (_, change) => {
    const operations = ["2", "3", "4", "5"].flatMap((row): Operation[] => [
      write(`C${row}`, "x"),
      (context) => setNote(context, cellAt(`B${row}`), row),
      (context) => setHyperlink(context, at(`B${row}`), { target: "https://example.com/", tooltip: row }),
    ]);
    const original = edit(await openSheet(ROWS), ...operations);
    const placesIn = ({ worksheet }: SpreadsheetModel) => {
      const { comments, legacyDrawing, hyperlinks } = worksheet[0]!;
      const notes = comments.commentList.comment.map(({ ref, text }) => `${ref} ${JSON.stringify(text)}`);
      const boxes = legacyDrawing.vml.shapes.map(({ clientData }) => `${clientData!.row!.v_}`);
      const links = hyperlinks.hyperlink.map(({ ref, tooltip }) => `${ref} ${tooltip}`);
      return [notes, boxes, links].map((list) => list.sort());
    };
    // Counted from 0, so these are rows 2 to 5. The case that deletes a column makes no use of
    // them.
    for (const line of [1, 2, 3, 4]) {
      const { shared, run } = share(original);
      run(0, sort("A2"));
      run(1, (context) => change(context, line));
      // The sorting is undone first, while the other user's row or column is still missing or
      // added. Notes and links that were deleted with it have to return to the original rows
      // afterwards.
      for (const user of [0, 1]) shared.replay(user, "undo");
      expect(contentsOf(shared.model, "A1:B6"), `line ${line}`).toEqual(contentsOf(original, "A1:B6"));
      expect(placesIn(shared.model), `line ${line}`).toEqual(placesIn(original));
    }
  },
);

test.each<[string, Operation]>([
  ["note", (context) => setNote(context, cellAt("A3"), "Why?")],
  ["comment", (context) => addCommentFromAuthor(context, cellAt("A3"), "Why?")],
])("nobody is told that a row with a %s stays when both users delete it, and one has sorted it", async (_, say) => {
  const model = edit(await openSheet(ROWS), say);
  for (const first of [0, 1]) {
    const users = [0, 1].map(() => new SharingUser(model));
    const run = (user: number, operation: Operation) =>
      users[user]!.edit(runOperation(users[user]!.model, operation)!.cmd.bundle);
    run(0, sort("A2"));
    // Row 3 is b for both, with and without the sorting, so they delete the same row.
    for (const user of [0, 1]) run(user, (context) => deleteRows(context, 0, 2));
    users[first]!.sendTo([users[1 - first]!]);
    users[1 - first]!.sendTo([users[first]!]);
    // The second deletion finds its row gone already. That is what its user wanted, so it mustn't
    // count as refused, even though something was said of the row.
    expect(users.map((user) => [contentsOf(user.model, "A1:A5"), user.isRefused])).toEqual(
      users.map(() => [["Name", "a", "c", "d", "."], false]),
    );
  }
});

test("each row keeps its comment once two users have deleted rows that one of them had sorted, and both undo that", async () => {
  const notes = ["2", "3", "4", "5"].map(
    (row): Operation =>
      (context) =>
        setNote(context, cellAt(`B${row}`), row),
  );
  const original = edit(await openSheet(ROWS), ...notes);
  const placesIn = ({ worksheet }: SpreadsheetModel) =>
    worksheet[0]!.comments.commentList.comment.map(({ ref, text }) => `${ref} ${JSON.stringify(text)}`).sort();
  const { shared, run } = share(original);
  run(1, sort("A2"));
  const sorted = placesIn(shared.model);
  // After the sorting row 2 is a. Once that is deleted, row 2 is b, so two different rows with
  // comments are gone.
  run(1, deleteAt(2));
  run(0, deleteAt(2));
  for (const user of [1, 0]) shared.replay(user, "undo");
  // Both rows are back, but in sorted order, as the sorting itself hasn't been undone yet.
  expect(placesIn(shared.model)).toEqual(sorted);
  shared.replay(1, "undo");
  expect(placesIn(shared.model)).toEqual(placesIn(original));
});

test.each<[string, Operation, string]>([
  ["types", write("A3", "9"), "A1+1"],
  ["inserts a row above", (context) => insertRows(context, 0, 0), "A2+1"],
])(
  "a formula that a sorting has moved too far up for its reference has that again once it is undone, though another user %s",
  async (_, theirs, formula) => {
    const rows = [3, 2, 1].map((number) => `<row><c><v>${number}</v></c></row>`).join("");
    const { shared, run } = share(edit(await openSheet(rows), write("B3", "=A1+1")));
    // The row of 1 moves from row 3 to row 1. Its formula reads two rows further up, which would
    // be above the sheet, so the reference is lost and can't be worked out from the sorted cell.
    run(0, (context) => sortRows(context, { area: at("A1:B3"), column: 0, order: { descending: false } }));
    expect(contentsOf(shared.model, "B1")).toEqual(["=#REF!+1"]);
    run(1, theirs);
    for (const way of ["undo", "redo", "undo"] as const) shared.replay(0, way);
    // The formula has to get its old reference back, adjusted to the row that was inserted since,
    // which makes A2 out of A1.
    expect(contentsOf(shared.model, "B1:B4").join(" ")).toContain(`=${formula}`);
  },
);

// The sorting is taken back and made again by its user, and the series differ in when the user who
// deleted a row hears of each step.
test.each([
  "0 edit, 1 edit, 1 undo, 1 redo, 0 send, 1 send, 0 undo",
  "0 edit, 1 edit, 1 undo, 0 send, 1 redo, 1 send, 0 undo",
  "0 edit, 1 edit, 1 undo, 0 send, 0 undo, 1 redo, 1 send",
])("a row that comes back finds its place where another user has sorted again: %s", async (series) => {
  const start = await openSheet(ROWS);
  // User 0 deletes d 4, and user 1 sorts by the numbers.
  const edits: readonly Operation[] = [(context) => deleteRows(context, 0, 1), sort("B2")];
  const users = edits.map(() => new SharingUser(start));
  for (const [at, act] of series.split(", ").map((step) => step.split(" "))) {
    const user = users[Number(at)]!;
    if (act === "edit") user.edit(runOperation(user.model, edits[Number(at)]!)!.cmd.bundle);
    else if (act === "send") user.sendTo(users.filter((other) => other !== user));
    else user.replay(act as "undo" | "redo");
  }
  // The row with 4 has to come back as the last one. Its old place at the top would break the
  // order that holds now.
  expect(contentsOf(users[0]!.model, "B2:B5")).toEqual(["1", "2", "3", "4"]);
});

test.each([1, 2, 4])(
  "row %s of a table comes back to its place where another user takes back two sortings before he hears of it",
  async (row) => {
    for (const first of [0, 1]) {
      const start = await open["a table"]!();
      const users = [0, 1].map(() => new SharingUser(start));
      const send = (user: number) => users[user]!.sendTo([users[1 - user]!]);
      const run = (user: number, operation: Operation) => {
        users[user]!.edit(runOperation(users[user]!.model, operation)!.cmd.bundle);
        send(user);
      };
      const expectRows = (model: SpreadsheetModel) => {
        const rows = contentsOf(model, "A1:B6");
        // Both users have to agree, and neither may have been refused anything.
        expect(users.map((user) => [contentsOf(user.model, "A1:B6"), user.isRefused])).toEqual([
          [rows, false],
          [rows, false],
        ]);
      };
      run(0, sort("A2"));
      run(0, sort("B2", true));
      // The two sortings leave d c b a, so the rows 1, 2 and 4, counted from 0, are d, c and a.
      run(1, (context) => deleteRows(context, 0, row));
      const sorted = users[0]!.model;
      // The first user takes back both sortings and the second one his deletion, without hearing
      // of each other. The row comes back to a list whose order has changed twice.
      for (const user of [0, 0, 1]) users[user]!.replay("undo");
      for (const user of [first, 1 - first]) send(user);
      expectRows(start);
      // The deletion is redone first, on the original order, and has to remove the same row as
      // before. The two sortings then have to do without it.
      for (const user of [1, 0, 0]) {
        users[user]!.replay("redo");
        send(user);
      }
      expectRows(sorted);
    }
  },
);
