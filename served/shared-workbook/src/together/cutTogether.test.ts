/*
 * Tests what becomes of cells that one user cuts or moves while another one types, deletes,
 * comments or cuts around them, at the same moment or later. Edits are made with runOperation and
 * go into a SharedWorkbook, or to two SharingUser objects that hear of each other only when they
 * send. They are then undone and redone in various orders, and the contents are compared with
 * those of a workbook that was edited directly. An edit belongs to the model on which it was made:
 * commitAtOnce takes two edits of one model, while commit takes an edit of the current one.
 */
import { formulaTextAt } from "@zorvy/instructions";
import { rangeOf, ShiftAxis } from "@zorvy/ranges";
import {
  addCommentFromAuthor,
  addDefinedName,
  buildClipboardRange,
  cellFormatAt,
  deleteCells,
  deleteColumns,
  deleteRows,
  deleteSheet,
  type InstructionContext,
  insertColumns,
  insertPicture,
  insertRows,
  mergeSelections,
  moveLines,
  removeDrawing,
  removeHyperlinksInPath,
  saveValidation,
  setCellValues,
  setFont,
  setHyperlink,
  setNote,
  unmergeCells,
  updateDataValidation,
  updateDefinedName,
  validationsOf,
} from "@zorvy/sheet-operations";
import {
  addConditionalFormatting,
  at,
  type CellValue,
  cellAt,
  contentsOf,
  DOT,
  differenceOf,
  edit,
  findFaults,
  generatedWorkbooks,
  mapCells,
  openSheet,
  pasteComment,
  readComments,
  runOperation,
  testHost,
  updateConditionalFormatting,
} from "@zorvy/sheet-operations/testing";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { openWorkbook } from "@zorvy/workbook/testing";
import { expect, test } from "vitest";
import type { DoAgain } from "../history/cutInTime.ts";
import { doAgain } from "../mending/doAgain.ts";
import { SharedWorkbook } from "../testing/SharedWorkbook.ts";
import { SharingUser } from "../testing/SharingUser.ts";

/**
 * The result is ignored, so a case may return an array just to run several calls in one operation.
 */
type Operation = (context: InstructionContext) => unknown;

/**
 * The sheet index applies to the source only: it replaces the first element of the path, while the
 * target stays on the sheet that at gives. The target names the first cell alone, so A2:A3 cut to
 * C2 fills C2:C3.
 */
const cut =
  (from: string, to: string, sheet = 0): Operation =>
  (context) =>
    buildClipboardRange(context, [sheet, ...at(from).slice(1)] as never, at(to), { cut: true });
/** Puts them on the other sheet. */
const cutAway =
  (from: string): Operation =>
  (context) =>
    buildClipboardRange(context, at(from), [1, 2, 0, 2, 0], { cut: true });
/**
 * A path is the sheet, the row and the column, counted from 0; the sheet that cellAt gives is
 * replaced by the one asked for.
 */
const type =
  (cell: string, value: CellValue, sheet = 0): Operation =>
  (context) =>
    setCellValues(context, [{ path: [sheet, ...cellAt(cell).slice(1)] as never, value }]);
/**
 * Takes the lines out and puts them before the given index as it was counted beforehand: row 4
 * moved before 1 becomes the second row.
 */
const move =
  (lines: string, before: number): Operation =>
  (context) =>
    moveLines(context, at(lines), before);

/**
 * Ties doAgain to the test host, for the tests whose shared workbook or users are given a way to
 * carry out steps anew.
 */
const again: DoAgain = (model, steps) => doAgain(model, testHost, steps);

/**
 * Yields undefined for the cells of a sheet that doesn't exist, so that a workbook can still be
 * compared after its second sheet has been deleted.
 */
const numbersOn = ({ worksheet }: SpreadsheetModel, sheet: number) =>
  mapCells("A1:E5", ([, row, col]) => worksheet[sheet]?.sheetData.numberAt(row, col));

/**
 * One string for each row as contentsOf writes it, with a dot for an empty cell. Column B shows
 * where its formulas point, which reveals whether references have followed the cells.
 */
const START = ["1 =A1 .", "2 =A2 .", "3 =A3 .", "4 =A4 ."];

/**
 * Rows 1 to 4 hold their own number in A and a formula that reads it in B. The second sheet has
 * just a 7 in A1.
 */
async function openNumbers() {
  const rows = [1, 2, 3, 4].map(
    (row) => `<row r="${row}"><c><v>${row}</v></c><c><f>A${row}</f><v>${row}</v></c></row>`,
  );
  return openSheet(rows.join(""), { sheets: { Other: "<sheetData><row><c><v>7</v></c></row></sheetData>" } });
}

// The expected rows are the same whoever comes first. In the first case A2:A3 goes to C2 while 9
// is typed into A2: the 9 ends up in C2, and B2 reads =C2. With a formula, the reference to a cut
// cell is changed as well, so =A1+A3 arrives as =A1+C3.
test.each<[string, Operation, Operation, string[]]>([
  ["types into a cut cell", cut("A2:A3", "C2"), type("A2", 9), ["1 =A1 .", ". =C2 9", ". =C3 3", "4 =A4 ."]],
  [
    "writes a formula that reads another cut cell",
    cut("A2:A3", "C2"),
    type("A2", { formula: "=A1+A3" }),
    ["1 =A1 .", ". =C2 =A1+C3", ". =C3 3", "4 =A4 ."],
  ],
  [
    "writes a formula on the sheet that they leave",
    cut("A1:A2", "C1", 1),
    type("A1", { formula: "=A2+A3" }, 1),
    ["1 =A1 =C2+Other!A3", ...START.slice(1)],
  ],
  [
    "inserts a row above them and types",
    cut("A2:A3", "C3"),
    (context) => [insertRows(context, 0, 0), type("A3", 9)(context)],
    [". . .", "1 =A2 .", ". =C4 .", ". =C5 9"],
  ],
  [
    "inserts a row on the sheet that they leave, and types there",
    cut("A1", "C1", 1),
    (context) => [insertRows(context, 1, 0), type("A2", 9, 1)(context)],
    ["1 =A1 9", ...START.slice(1)],
  ],
  [
    "inserts rows into columns that are cut whole, which reach the end of the sheet",
    cut("A:A", "C1"),
    (context) => [insertRows(context, 0, 1), insertRows(context, 0, 1), type("A4", 9)(context)],
    [". =C1 1", ". . .", ". . .", ". =C4 9"],
  ],
  ["types into a moved row", move("4:4", 1), type("A4", 9), ["1 =A1 .", "9 =A2 .", "2 =A3 .", "3 =A4 ."]],
  ["types into a moved column", move("A:A", 3), type("A2", 9), ["=C1 . 1", "=C2 . 9", "=C3 . 3", "=C4 . 4"]],
])("nothing is lost when a user moves cells and another one %s", async (_, own, other, expected) => {
  const model = await openNumbers();
  // Both operations run on the same untouched model, so neither user knows of the other's edit.
  const edits = [own, other].map((operate) => runOperation(model, operate)!);
  for (const first of [0, 1]) {
    for (const undone of [0, 1]) {
      const shared = new SharedWorkbook(model);
      shared.commitAtOnce(first, edits[first]!, edits[1 - first]!);
      expect(contentsOf(shared.model, "A1:C4")).toEqual(expected);
      // Each order of undoing must lead back to the start, also when the cut is taken back while
      // the other's change still stands.
      for (const user of [undone, 1 - undone]) shared.replay(user, "undo");
      expect(contentsOf(shared.model, "A1:C4")).toEqual(START);
    }
  }
});

// The third entry is done after the cut, in terms of the new place. The fourth is what the same
// changes would be without the cut: typing into C2 becomes typing into A2. Where a row is inserted
// below the cells, the sums and the name are written out as A1:A4 again, as they must keep to the
// four cut cells.
test.each<[string, Operation, Operation[], Operation[]]>([
  [
    "writes into them and inserts a row among them",
    cut("A1:A5", "C1"),
    [type("C2", 9), (context) => insertRows(context, 0, 2)],
    [type("A2", 9), (context) => insertRows(context, 0, 2)],
  ],
  [
    "inserts a row below them, and their sum grows",
    cut("A1:A4", "C1"),
    [(context) => insertRows(context, 0, 4)],
    [
      (context) => insertRows(context, 0, 4),
      type("A6", { formula: "=SUM(A1:A4)" }),
      type("E1", { formula: "=SUM(A1:A4)" }),
      (context) => updateDefinedName(context, { name: "Numbers" }, { ref: "Data!$A$1:$A$4" }),
    ],
  ],
  [
    "deletes a row of them and writes into another one",
    cut("A1:A5", "C1"),
    [(context) => deleteRows(context, 0, 2), type("C2", 9)],
    [(context) => deleteRows(context, 0, 2), type("A2", 9)],
  ],
  [
    "changes the sum among them and inserts a row there",
    cut("A1:A5", "C11"),
    [type("C15", { formula: "=SUM(C11:C14)*2" }), (context) => insertRows(context, 0, 12)],
    [type("A5", { formula: "=SUM(A1:A4)*2" })],
  ],
  ["inserts a row among them on another sheet", cutAway("A1:A5"), [(context) => insertRows(context, 1, 4)], []],
])("what reads cut cells goes back with them when another user %s", async (_, own, theirs, expected) => {
  // Gives the cut cells three readers: a sum right below them, which some cases cut along, a sum
  // in E1 that stays, and a defined name.
  const model = edit(
    await openNumbers(),
    type("A5", { formula: "=SUM(A1:A4)" }),
    type("E1", { formula: "=SUM(A1:A4)" }),
    (context) => addDefinedName(context, { name: "Numbers", ref: "Data!$A$1:$A$4" }),
  );
  const shared = new SharedWorkbook(model, again);
  shared.commit(0, runOperation(model, own)!);
  // Each operation runs on the model left by the one before, so a row inserted by the other user
  // already shifts what he does next.
  for (const operate of theirs) shared.commit(1, runOperation(shared.model, operate)!);
  const look = ({ worksheet, workbook }: SpreadsheetModel) => [worksheet[0]!.sheetData, workbook.definedNames];
  const [moved, back] = [shared.model, edit(model, ...expected)].map(look);
  // The second undo shows that redo has left the cut in a state from which it can be taken back
  // once more.
  for (const way of ["undo", "redo", "undo"] as const) {
    shared.replay(0, way);
    expect(differenceOf(look(shared.model), way === "undo" ? back : moved)).toBeUndefined();
  }
});

// A1 goes to H11, seven columns to the right and ten rows down, so the cell I12 is the old B2.
// That is where the 9 has to be after the undo.
test("a moved table still says what its totals are, and goes back with what another user has written into it", async () => {
  const budget = await openWorkbook(generatedWorkbooks["generated-budget.xlsx"]!());
  const columnsIn = ({ worksheet }: SpreadsheetModel) => worksheet[0]!.tableParts.tablePart[0]!.table!.tableColumns;
  const shared = new SharedWorkbook(budget, again);
  shared.commit(0, runOperation(budget, cut("A1:D5", "H11"))!);
  // The columns of the table carry what its totals are, and moving must not change them.
  expect(differenceOf(columnsIn(shared.model), columnsIn(budget))).toBeUndefined();
  shared.commit(1, runOperation(shared.model, type("I12", 9))!);
  shared.replay(0, "undo");
  expect(differenceOf(shared.model.worksheet, edit(budget, type("B2", 9)).worksheet)).toBeUndefined();
});

// The acts are words in the order in which they happen. In the first case the 9 has been taken
// back before the redo, so 2 is moved; in the second it was typed between undo and redo, so 9 is
// moved. A redo that replayed stored values would fail one of them.
test.each([
  ["typed into them and taken that back", "type cut undo-cut undo-type redo-cut", ". =C2 2"],
  ["typed into them since", "cut undo-cut type redo-cut", ". =C2 9"],
])("a cut that is redone takes its cells as they are where another user has %s", async (_, acts, row) => {
  const shared = new SharedWorkbook(await openNumbers());
  const operations = { cut: cut("A2:A3", "C2"), type: type("A2", 9) };
  for (const act of acts.split(" ")) {
    // Reversing puts the operation first in both forms: "undo-cut" gives cut and undo, while plain
    // "cut" leaves the way undefined and so means a new edit.
    const [what, way] = act.split("-").reverse() as [keyof typeof operations, "undo" | "redo" | undefined];
    const user = what === "cut" ? 0 : 1;
    if (way) shared.replay(user, way);
    else shared.commit(user, runOperation(shared.model, operations[what])!);
  }
  expect(contentsOf(shared.model, "A1:C4")).toEqual([START[0], row, ". =C3 3", START[3]]);
  // Where the typing has been taken back already, user 1 has nothing to undo and his turn changes
  // nothing.
  for (const user of [0, 1]) shared.replay(user, "undo");
  expect(contentsOf(shared.model, "A1:C4")).toEqual(START);
});

// Row 4 moves up to second place while rows 3 and 4 are deleted. The deletion follows the row to
// its new place in either order, so just rows 1 and 2 are left.
test("a row is gone that one user moves and another one deletes with its neighbour", async () => {
  const model = await openNumbers();
  const edits = [move("4:4", 1), (context: InstructionContext) => deleteRows(context, 0, 2, 3)].map(
    (operate) => runOperation(model, operate)!,
  );
  for (const first of [0, 1]) {
    const shared = new SharedWorkbook(model);
    shared.commitAtOnce(first, edits[first]!, edits[1 - first]!);
    expect(contentsOf(shared.model, "A1:C4")).toEqual(["1 =A1 .", "2 =A2 .", ". . .", ". . ."]);
    // The deletion is taken back first, which brings the moved row back to its new place before
    // the move itself is undone.
    for (const user of [1, 0]) shared.replay(user, "undo");
    expect(contentsOf(shared.model, "A1:C4")).toEqual(START);
  }
});

// A2:B2 lies across the columns and A3:A4 across the rows, so both shapes are carried along by
// either kind of move.
test.each([
  ["rows", "2:4", 5],
  ["columns", "A:B", 3],
])("merged ranges go and come back with moved %s though another user has typed since", async (_, lines, before) => {
  const start = edit(await openNumbers(), mergeAt("A2:B2"), mergeAt("A3:A4"));
  const shared = new SharedWorkbook(start);
  shared.commit(0, runOperation(start, move(lines, before))!);
  // Taken before the other user types; his number in E1 must not show in what is said of the
  // cells, so the same lists are expected after redo.
  const moved = saidIn(shared.model);
  shared.commit(1, runOperation(shared.model, type("E1", 9))!);
  for (const way of ["undo", "redo", "undo"] as const) {
    shared.replay(0, way);
    expect(saidIn(shared.model)).toEqual(way === "redo" ? moved : saidIn(start));
  }
});

// The note is written to A4 and the row goes to second place, so it belongs to A2. Undoing the
// move brings it to A4, and undoing the note leaves none, which gives an empty text.
test("a note stays with its row when another user moves that, and takes it back", async () => {
  const model = await openSheet(`<row r="4"><c><v>4</v></c></row>`);
  const edits = [move("4:4", 1), (context: InstructionContext) => setNote(context, cellAt("A4"), "Why?")].map(
    (operate) => runOperation(model, operate)!,
  );
  for (const first of [0, 1]) {
    const shared = new SharedWorkbook(model);
    const note = () => shared.model.worksheet[0]!.comments.commentList.comment.map(({ ref }) => ref).join();
    shared.commitAtOnce(first, edits[first]!, edits[1 - first]!);
    const places = [note()];
    for (const user of [0, 1]) {
      shared.replay(user, "undo");
      places.push(note());
    }
    expect(places).toEqual(["A2", "A4", ""]);
  }
});

/**
 * The cut that many tests share: A2 goes to C2 and A3 to C3.
 */
const CUT = cut("A2:A3", "C2");

/**
 * Source and target overlap in A3, which is both a cell that leaves and the place where A2
 * arrives.
 */
const CUT_NEAR = cut("A2:A3", "A3");

/** What one user types, and what that means without the cut that the other has made before: of A2:A3 to C2, if no other. */
const TYPED: Readonly<Record<string, readonly [typed: Operation, meant?: Operation, cut?: Operation]>> = {
  "a number into a cut cell": [type("A2", 9)],
  "a formula into a cut cell": [type("A2", { formula: "=A1+A3" })],
  "a number where they go": [type("C2", 9), type("A2", 9)],
  "a formula that reads them": [type("C4", { formula: "=A2*2" })],
  "a formula that reads where they go": [type("C4", { formula: "=C2*2" }), type("C4", { formula: "=A2*2" })],
  "a number into a cell that goes to its neighbour": [type("A2", 9), type("A2", 9), CUT_NEAR],
  "a number where they were and go": [type("A3", 9), type("A2", 9), CUT_NEAR],
  "a formula where they were and go": [type("A3", { formula: "=B1" }), type("A2", { formula: "=B1" }), CUT_NEAR],
};

// "Just" means that both edits are made on the same model and committed at once; without it the
// second user sees what the first has done.
test.each(
  Object.keys(TYPED).flatMap((what) => ["before", "just before", "just after", "after"].map((when) => [what, when])),
)("who types %s %s another user cuts them has that in every order of undo and redo", async (what, when) => {
  const start = await openNumbers();
  const [typed, meant = typed, move = CUT] = TYPED[what!]!;
  const contents = (model: SpreadsheetModel) => contentsOf(model, "A1:C4");
  const after = (...operations: Operation[]) =>
    operations.reduce((model, operate) => runOperation(model, operate)!.model, start);
  const begin = () => {
    const shared = new SharedWorkbook(start);
    // The edits are functions so that each is made only when needed: one after the other on the
    // model that has grown, or both on the starting one for commitAtOnce.
    const edits = [move, typed].map((operate) => () => runOperation(shared.model, operate)!);
    const first = when!.endsWith("before") ? 1 : 0;
    if (when!.startsWith("just")) shared.commitAtOnce(first, edits[first]!(), edits[1 - first]!());
    else for (const user of [first, 1 - first]) shared.commit(user, edits[user]!());
    return shared;
  };
  // Only who types after the cut speaks of the new place. If the cut is then taken back, his 9 in
  // C2 has to be found in A2.
  const alone = when === "after" ? meant : typed;
  // What was typed where the cells had been goes along once they are cut again.
  const both = [begin().model, after(alone, move)].map(contents);
  const [onlyCut, onlyTyped, none] = [after(move), after(alone), start].map((model) => [contents(model)]);
  // The four bits of the number say whose turn it is in each of the four steps. Series 5, binary
  // 0101 read from the right, is user 1, 0, 1, 0; the sixteen numbers cover all orders.
  for (let series = 0; series < 16; series++) {
    const shared = begin();
    const isDone = [true, true];
    for (let step = 0; step < 4; step++) {
      const user = (series >> step) & 1;
      const before = contents(shared.model);
      shared.replay(user, isDone[user] ? "undo" : "redo");
      // A refusal must leave the contents alone. The series ends there, as isDone would no longer
      // tell what has been done.
      if (shared.refused.length) {
        expect(contents(shared.model)).toEqual(before);
        break;
      }
      isDone[user] = !isDone[user];
      // Two outcomes are allowed while both edits stand, and just one in each of the other states.
      const expected = isDone[0] ? (isDone[1] ? both : onlyCut) : isDone[1] ? onlyTyped : none;
      expect(expected).toContainEqual(contents(shared.model));
    }
  }
});

// The last list names the users in the order in which they undo. In the first case user 1 clears
// D3 before user 0 takes his cut back into it, and then user 0 takes back the 11 he had typed
// there.
test.each<[string, (readonly [user: number, operate: Operation])[], number[]]>([
  [
    "typed where they had been, and taken that back",
    [
      [0, type("D3", 11)],
      [0, cut("D3", "A3")],
      [1, type("D3", 12)],
    ],
    [1, 0, 0],
  ],
  [
    "deleted a blank row of their new place",
    [
      [0, cut("A1:A6", "A3", 1)],
      [1, (context) => deleteRows(context, 1, 7)],
    ],
    [0],
  ],
])("cut cells are back once their user undoes that, where others have %s", async (_, edits, undoing) => {
  const model = await openNumbers();
  const shared = new SharedWorkbook(model);
  for (const [user, operate] of edits) shared.commit(user, runOperation(shared.model, operate)!);
  for (const user of undoing) shared.replay(user, "undo");
  expect(numbersOn(shared.model, 0)).toEqual(numbersOn(model, 0));
});

// The later cut has no effect at all, not even while the first one is undone. Its user may still
// undo and redo it, which changes nothing either.
test.each<[string, Operation, Operation]>([
  ["the same cells", cut("A2:A3", "C2"), cut("A2:A3", "D1")],
  ["some of the same cells", cut("A2:A3", "C2"), cut("A3:A4", "D1")],
  ["some of the same cells, the one to another sheet", cutAway("A2:A3"), cut("A1:A4", "D1")],
  ["cells to the same place", cut("A2", "C2"), cut("A3:A4", "C1")],
  ["cells to where the other's were", cut("A2", "C2"), cut("A4", "A2")],
  ["cells of a row that the other moves", cut("A2:A3", "C2"), move("3:3", 0)],
])("of two users who cut %s at the same moment, only the first does, and takes it back", async (_, ...operations) => {
  const start = await openNumbers();
  const edits = operations.map((operate) => runOperation(start, operate)!);
  for (const first of [0, 1]) {
    for (let series = 0; series < 16; series++) {
      const shared = new SharedWorkbook(start);
      shared.commitAtOnce(first, edits[first]!, edits[1 - first]!);
      const isDone = [true, true];
      for (let step = 0; step < 4; step++) {
        const user = (series >> step) & 1;
        shared.replay(user, isDone[user] ? "undo" : "redo");
        isDone[user] = !isDone[user];
        // Depends on the first user alone: his cut as it would be without the other, or the start.
        const expected = isDone[first] ? edits[first]!.model : start;
        for (const sheet of [0, 1]) expect(numbersOn(shared.model, sheet)).toEqual(numbersOn(expected, sheet));
        // Column B has formulas, so its text shows that references have followed the first cut and
        // not the second.
        expect(contentsOf(shared.model, "B1:B4")).toEqual(contentsOf(expected, "B1:B4"));
      }
    }
  }
});

// User 0 cuts, and user 1 then changes the cells, their new place or their old one in a way that
// leaves no clear way back. The undo of the cut is refused until that change has been undone.
test.each<[string, (readonly [user: number, operate: Operation])[]]>([
  [
    "cut some of them",
    [
      [0, cut("A2:A3", "C2")],
      [1, cut("C3:C4", "D1")],
    ],
  ],
  [
    "cut some of them that had been cut before",
    [
      [0, cut("A2:A4", "C2")],
      [0, cut("C2:C3", "D2")],
      [1, cut("D2", "E2")],
    ],
  ],
  [
    "cut their old place",
    [
      [0, cut("A2:A3", "C2")],
      [1, cut("A1:A2", "D1")],
    ],
  ],
  [
    "cut some of them to another sheet",
    [
      [0, cut("A2:A3", "C2")],
      [1, cutAway("C2")],
    ],
  ],
  [
    "put others on them",
    [
      [0, cut("A2:A3", "C2")],
      [1, cut("A4", "C3")],
    ],
  ],
  [
    "deleted a row of their new place",
    [
      [0, cut("A2:A3", "C4")],
      [1, (context) => deleteRows(context, 0, 4)],
    ],
  ],
  [
    "deleted a column of their new place",
    [
      [0, cut("A2:B3", "D2")],
      [1, (context) => deleteColumns(context, 0, 3)],
    ],
  ],
  [
    "deleted the column and the row where they are",
    [
      [0, cut("A1", "C2")],
      [1, (context) => deleteColumns(context, 0, 2)],
      [1, (context) => deleteRows(context, 0, 1)],
    ],
  ],
  [
    "deleted one of them, and moved others there",
    [
      [0, cut("A2:A3", "C2")],
      [1, (context) => deleteCells(context, at("C2"), ShiftAxis.Y)],
    ],
  ],
  [
    "deleted the sheet where they are",
    [
      [0, cutAway("A2:A3")],
      [1, (context) => deleteSheet(context, 1)],
    ],
  ],
  [
    "deleted one of them where their whole row has gone",
    [
      [0, move("2:2", 4)],
      [1, (context) => deleteCells(context, at("A4"), ShiftAxis.X)],
    ],
  ],
  [
    "typed into their old place",
    [
      [0, cut("A2:A3", "C2")],
      [1, type("A3", 9)],
    ],
  ],
  [
    "written a formula into their old place",
    [
      [0, cut("A2:A3", "C2")],
      [1, type("A3", { formula: "=A1" })],
    ],
  ],
])("cut cells come back only if others have taken back before that they have %s", async (_, edits) => {
  const start = await openNumbers();
  const look = (model: SpreadsheetModel) => [...contentsOf(model, "A1:E5"), ...numbersOn(model, 1)];
  // First the undo of the cut comes while the other's change stands, then both undo in the order
  // that works.
  for (const isTooEarly of [true, false]) {
    const shared = new SharedWorkbook(start);
    for (const [user, operate] of edits) shared.commit(user, runOperation(shared.model, operate)!);
    const both = look(shared.model);
    if (isTooEarly) {
      shared.replay(0, "undo");
      expect(look(shared.model)).toEqual(both);
      expect(shared.refused).toHaveLength(1);
      // A refused undo has not happened, so there is nothing that could be redone.
      expect(shared.replay(0, "redo")).toBe(false);
    }
    // The loops run until a user has nothing left to undo, since some cases give one user several
    // edits. User 1 goes first because his changes lie in the way.
    for (const user of [1, 0]) while (shared.replay(user, "undo"));
    if (!isTooEarly) expect(look(shared.model)).toEqual(look(start));
  }
});

// What is written about a cell is no part of its contents, so the two never stand in each other's
// way, and no undo may be lost on that account.
test.each<[string, Operation]>([
  ["writes a note on", (context) => setNote(context, cellAt("A2"), "Why?")],
  ["answers the note of", (context) => addCommentFromAuthor(context, cellAt("A3"), "So.")],
  ["deletes the note of", (context) => setNote(context, cellAt("A3"), "")],
])("cut cells go and come back once where another user %s one, in every order of undo and redo", async (_, comment) => {
  const start = edit(await openNumbers(), (context) => setNote(context, cellAt("A3"), "How?"));
  const edits = [CUT, comment].map((operate) => runOperation(start, operate)!);
  const contents = [start, edits[0]!.model].map((model) => contentsOf(model, "A1:C4"));
  for (const first of [0, 1]) {
    // Five steps, one bit for each, give 32 orders.
    for (let series = 0; series < 32; series++) {
      const shared = new SharedWorkbook(start);
      shared.commitAtOnce(first, edits[first]!, edits[1 - first]!);
      const isDone = [true, true];
      for (let step = 0; step < 5; step++) {
        const user = (series >> step) & 1;
        shared.replay(user, isDone[user] ? "undo" : "redo");
        isDone[user] = !isDone[user];
        // The index depends on the cut alone: 0 for the start, 1 for the moved cells. Whether the
        // note's change is done must make no difference here.
        expect(contentsOf(shared.model, "A1:C4")).toEqual(contents[Number(isDone[0])]);
      }
    }
  }
});

// The row is inserted before index 1, so the four cells in C1:C4 then lie in C1 and C3:C5. The 8
// typed into C5 therefore belongs to the old A4, which without the cut would be found in A5.
test("a row that somebody inserts among cut cells takes nothing from them, nor from what he types there", async () => {
  const start = await openNumbers();
  const [early, insertion] = [type("A3", 9), (context: InstructionContext) => insertRows(context, 0, 1)];
  const move = cut("A1:A4", "C1");
  const contents = (...operations: Operation[]) => contentsOf(edit(start, ...operations), "A1:C5");
  // What is left when one user has taken back everything: the cut alone at index 0, and the three
  // edits of user 1 at index 1.
  const alone = [contents(move), contents(early, insertion, type("A5", 8))];
  // Without a first user the insertion comes after the cut and knows of it; otherwise both are
  // made at the same moment, in either order of arrival.
  for (const first of [undefined, 0, 1]) {
    for (const undone of [0, 1]) {
      const shared = new SharedWorkbook(start, again);
      const run = (operate: Operation) => runOperation(shared.model, operate)!;
      shared.commit(1, run(early));
      if (first === undefined)
        for (const [user, operate] of [move, insertion].entries()) shared.commit(user, run(operate));
      else {
        const edits = [move, insertion].map(run);
        shared.commitAtOnce(first, edits[first]!, edits[1 - first]!);
      }
      shared.commit(1, run(type("C5", 8)));
      // Once the first user has undone all of his edits, those of the other one remain; after the
      // second the workbook is as it was at the start.
      for (const [user, expected] of [
        [undone, alone[1 - undone]],
        [1 - undone, contents()],
      ] as const) {
        // User 1 has up to three edits to take back, so undo is repeated until nothing is left.
        while (shared.replay(user, "undo"));
        expect(contentsOf(shared.model, "A1:C5")).toEqual(expected);
      }
    }
  }
});

/**
 * Lies on A2, the first of the two cells that are cut.
 */
const link =
  (target: string): Operation =>
  (context) =>
    setHyperlink(context, at("A2"), { target });
/**
 * The default range is just what the tests cut; a wider one also lies on cells that stay, so it
 * has to be divided.
 */
const allow =
  (value: string[], range = "A2:A3"): Operation =>
  (context) =>
    saveValidation(context, { id: "", sheetIndex: 0, paths: [at(range)], type: "list", value });
/**
 * Applies to A2 alone. Tests that need a rule across the edge of the cut cells replace its ranges.
 */
const RULE = { ranges: [rangeOf(at("A2"))], rule: { type: "cellIs", formulaList: [{ v_: "1" }] } };
const BOX = { colOffset: 0, rowOffset: 0, width: 9, height: 9 };
/**
 * Row index 1 and column index 0 put the picture on A2, so it belongs to the cells that are cut.
 */
const picture: Operation = (context) => insertPicture(context, 0, DOT, { ...BOX, rowIndex: 1, colIndex: 0 });
const merge: Operation = (context) => mergeSelections(context, 0, [rangeOf(at("A2:A3"))]);

/** What is said of cells, with the places of these. */
function saidIn(model: SpreadsheetModel): string[] {
  // Collects the same lists for each sheet, so that something left behind on the old sheet or
  // missing on the new one shows. A test further down picks notes, threaded comments and links by
  // the positions 0, 1 and 2, so these have to stay in front.
  const lists = model.worksheet.flatMap((worksheet, sheet) => {
    const { comments, threadedComments, hyperlinks, dataValidations, ...others } = worksheet!;
    // Drops what follows an equals sign in an author's name, so that names which differ only there
    // count as equal: "x=1" and "x=2" both become "x".
    const authors = comments.authors.author.map(({ v_ }) => v_.replace(/=.*/, ""));
    return [
      comments.commentList.comment.map(({ ref, authorId, text }) => `${ref} ${authors[authorId!]} ${text!.t!.v_}`),
      threadedComments.threadedComment.map(({ ref }) => ref),
      hyperlinks.hyperlink.map(({ ref, target }) => `${ref} ${target}`),
      dataValidations.dataValidation.map(({ sqref, formula1 }) => `${sqref} ${formula1!.v_}`),
      others.conditionalFormatting.map(({ sqref, ruleList }) => `${sqref} ${ruleList[0]!.operator}`),
      others.mergeCells.mergeCell.map(({ ref }) => ref),
      others.legacyDrawing.vml.shapes.map(({ clientData }) => `${clientData!.row!.v_} ${clientData!.column!.v_}`),
      others.drawing.wsDr?.anchors.map(
        (anchor) => "from" in anchor && `${anchor.from!.row!.v_} ${anchor.from!.col!.v_}`,
      ),
      mapCells("A1:C4", ([, ...cell]) => cellFormatAt(model, [sheet, ...cell]).font.b && "bold"),
    ];
  });
  const names = model.workbook.definedNames.definedName.map(({ v_ }) => v_);
  // Sorted, because the same things may be listed in another order after a cut has been undone. A
  // sheet without a drawing gives undefined, which the default turns into an empty list.
  return [...lists, names].map((list = []) => list.sort().join("; "));
}

// The second entry is the other user's change, and the third, where there is one, prepares what it
// needs: a link must exist before its address can change.
test.each<[string, Operation, Operation?]>([
  ["a note", (context) => setNote(context, cellAt("A3"), "Why?")],
  [
    "the copy of a note",
    (context) => pasteComment(context, readComments(context, at("A4"))[0]!, cellAt("A3")),
    (context) => setNote(context, cellAt("A4"), "Why?"),
  ],
  ["an answer", (context) => addCommentFromAuthor(context, cellAt("A2"), "So.")],
  ["a link", link("a")],
  ["the new address of a link", link("b"), link("a")],
  ["a list of values", allow(["1", "2"])],
  ["a list of values for more cells", allow(["1", "2"], "A1:A4")],
  [
    "a conditional format of more cells",
    (context) => addConditionalFormatting(context, 0, { ...RULE, ranges: [rangeOf(at("A1:B2"))] }),
  ],
  ["a conditional format", (context) => addConditionalFormatting(context, 0, RULE)],
  [
    "the new condition of a format",
    (context) => {
      const rule = { ...RULE.rule, operator: "lessThan" };
      updateConditionalFormatting(context, 0, { cfIndex: 0, ruleIndex: 0 }, { rule });
    },
    (context) => addConditionalFormatting(context, 0, RULE),
  ],
  ["a font", (context) => setFont(context, [at("A2")], { b: true })],
  ["a merged range", merge],
  ["the end of a merged range", (context) => unmergeCells(context, [at("A2:A3")]), merge],
  ["a comment", (context) => addCommentFromAuthor(context, cellAt("A3"), "So.")],
  ["the new text of a note", (context) => setNote(context, cellAt("A2"), "Why?")],
  ["the end of a note", (context) => setNote(context, cellAt("A2"), "")],
  ["the end of a link", (context) => removeHyperlinksInPath(context, at("A2")), link("a")],
  ["a name", (context) => addDefinedName(context, { name: "Here", ref: "Data!$A$2" })],
  ["a picture", picture],
  ["the end of a picture", (context) => removeDrawing(context, 0, 0), picture],
])("%s goes with the cells that another user has just cut, and comes back with them", async (_, change, before) => {
  // The note on A2 is there in each case, so answering, changing or deleting it needs no
  // preparation.
  const noted = edit(await openNumbers(), (context) => setNote(context, cellAt("A2"), "How?"));
  const start = before ? edit(noted, before) : noted;
  const changed = edit(start, change);
  // Once within the sheet and once to the other one, where notes, rules and the like have to leave
  // one sheet's lists and enter another's.
  for (const move of [CUT, cutAway("A2:A3")]) {
    const edits = [move, change].map((operate) => runOperation(start, operate)!);
    for (const first of [0, 1]) {
      const shared = new SharedWorkbook(start, again);
      shared.commitAtOnce(first, edits[first]!, edits[1 - first]!);
      // The expected model has the change first and the cut second, whichever of them arrived
      // first.
      expect(saidIn(shared.model)).toEqual(saidIn(edit(changed, move)));
      shared.replay(0, "undo");
      // With the cut undone, the change has to lie where its user had made it.
      expect(saidIn(shared.model)).toEqual(saidIn(changed));
      shared.replay(1, "undo");
      expect(saidIn(shared.model)).toEqual(saidIn(start));
    }
  }
});

// The list is kept in the extension part of the sheet and not among its ordinary validations, so
// it is read with validationsOf rather than with saidIn.
test("a list that another program has kept in the sheet's extensions goes with cut cells, too, while somebody changes it", async () => {
  // The list covers A1:A3, of which only A2:A3 is cut, so a part of it must stay and a part must
  // go to the other sheet.
  const after = `<extLst><ext uri="{CCE6A557-97BC-4b89-ADB6-D9C93CAAB3DF}"><x14:dataValidations><x14:dataValidation type="list">
    <x14:formula1><xm:f>Other!C3</xm:f></x14:formula1><xm:sqref>A1:A3</xm:sqref></x14:dataValidation></x14:dataValidations></ext></extLst>`;
  const start = await openSheet("", { after, sheets: { Other: "<sheetData/>" } });
  const change: Operation = (context) =>
    updateDataValidation(context, { id: "0-A1:A3", sheetIndex: 0, value: "Other!C4" });
  // Shows for each list its sheet, its cells and its source, so that a part that kept the old
  // source Other!C3 would be noticed.
  const look = ({ worksheet }: SpreadsheetModel) =>
    worksheet.map((sheet) => validationsOf(sheet!).map(({ node, path }) => [path[0], node.sqref, node.formula1?.v_]));
  const operations = [change, cutAway("A2:A3")];
  const edits = operations.map((operate) => runOperation(start, operate)!);
  for (const first of [0, 1]) {
    for (const undone of [0, 1]) {
      const shared = new SharedWorkbook(start, again);
      shared.commitAtOnce(first, edits[first]!, edits[1 - first]!);
      // Both parts must have the new source, also when the list had been divided by the cut before
      // the change arrived.
      expect(look(shared.model)).toEqual(look(edit(start, ...operations)));
      for (const user of [undone, 1 - undone]) shared.replay(user, "undo");
      expect(look(shared.model)).toEqual(look(start));
    }
  }
});

// The number is the position of the matching list in what saidIn returns for the first sheet.
test.each<[string, (text: string) => Operation, number]>([
  ["note", (text) => (context) => setNote(context, cellAt("A2"), text), 0],
  ["comment", (text) => (context) => addCommentFromAuthor(context, cellAt("A2"), text), 1],
  ["link", link, 2],
])("undo puts cut cells back, and leaves their %s where another user has given the old place one", async (...words) => {
  const [, write, list] = words;
  // The cells start out with a note, comment or link of their own, which the cut takes along to
  // C2. The other user then gives the empty A2 one as well.
  const shared = new SharedWorkbook(edit(await openNumbers(), write("own")));
  for (const [user, operate] of [CUT, write("other")].entries())
    shared.commit(user, runOperation(shared.model, operate)!);
  const both = saidIn(shared.model)[list];
  // Both undo and redo move the cells alone. The two notes, comments or links stay as they were,
  // since A2 can't take back its own without losing the other user's.
  for (const [way, cells] of [
    ["undo", START],
    ["redo", ["1 =A1 .", ". =C2 2", ". =C3 3", "4 =A4 ."]],
  ] as const) {
    shared.replay(0, way);
    expect([saidIn(shared.model)[list], contentsOf(shared.model, "A1:C4")]).toEqual([both, cells]);
  }
});

/**
 * Indexes count from 0, so rows 1 to 2 are rows 2 and 3, the ones that hold A2:A3.
 */
const DELETIONS: [string, Operation][] = [
  ["their sheet", (context) => deleteSheet(context, 0)],
  ["their rows", (context) => deleteRows(context, 0, 1, 2)],
  ["one of their rows", (context) => deleteRows(context, 0, 1)],
  ["their column", (context) => deleteColumns(context, 0, 0)],
];

/**
 * Puts something of each kind on A2 or A3. The formula on the other sheet reads A2, which is cut,
 * and A4, which is not, so its two references have to part.
 */
async function openWithBelongings() {
  return edit(
    await openNumbers(),
    (context) => setNote(context, cellAt("A2"), "Why?"),
    (context) => addCommentFromAuthor(context, cellAt("A3"), "So."),
    link("a"),
    allow(["1", "2"]),
    (context) => addConditionalFormatting(context, 0, RULE),
    (context) => addDefinedName(context, { name: "Here", ref: "Data!$A$2" }),
    type("C1", { formula: "=Data!A2+Data!A4" }, 1),
  );
}

/** What is in cells, and what is said of them. */
const allIn = (model: SpreadsheetModel) => [
  ...saidIn(model),
  ...model.worksheet.flatMap((worksheet) =>
    mapCells(
      "A1:C4",
      ([, ...cell]) => formulaTextAt(worksheet!.sheetData, ...cell) ?? worksheet!.sheetData.numberAt(...cell),
    ),
  ),
];

test.each(DELETIONS)(
  "cells that a user cuts to another sheet stay whole when somebody deletes %s at that moment",
  async (_, deletion) => {
    const start = await openWithBelongings();
    const operations = [cutAway("A2:A3"), deletion];
    const edits = operations.map((operate) => runOperation(start, operate)!);
    // The cut comes first in the expected workbook: the cells have already left when the deletion
    // strikes, so they survive it.
    const both = allIn(edit(start, ...operations));
    for (const first of [0, 1]) {
      for (const isTooEarly of [false, true]) {
        const shared = new SharedWorkbook(start, again);
        shared.commitAtOnce(first, edits[first]!, edits[1 - first]!);
        expect(allIn(shared.model)).toEqual(both);
        // They can't go back to a place that is gone, until it is there again.
        if (isTooEarly) shared.replay(0, "undo");
        expect(allIn(shared.model)).toEqual(both);
        // With the deletion gone the cut alone remains. After a refused attempt the same undo must
        // still be there to be tried again in the next step.
        shared.replay(1, "undo");
        expect(allIn(shared.model)).toEqual(allIn(edits[0]!.model));
        shared.replay(0, "undo");
        expect(allIn(shared.model)).toEqual(allIn(start));
      }
      // The same once more with two users who have their own models and exchange edits only
      // afterwards.
      const users = [new SharingUser(start, again), new SharingUser(start, again)];
      // Each of them first types into D1 or D2 of the other sheet, so that he has more than one
      // edit to send. These cells lie outside A1:C4 and don't show in the comparison. Inside the
      // loop at is the user's number, not the imported helper.
      for (const [at, user] of users.entries())
        for (const operate of [type(`D${at + 1}`, 9, 1), operations[at]!])
          user.edit(runOperation(user.model, operate)!.cmd.bundle);
      for (const at of [first, 1 - first]) users[at]!.sendTo([users[1 - at]!]);
      for (const user of users) expect(allIn(user.model)).toEqual(both);
    }
  },
);

// The state is a number of two bits: 1 for the cut, 2 for the deletion. It is at the same time the
// index into the expected contents, so 3 means that both stand.
test.each<[string, Operation]>([["the other sheet", (context) => deleteSheet(context, 1)], ...DELETIONS])(
  "a cut is undone and redone whole or not at all where somebody has deleted %s since, whenever that is taken back",
  async (what, deletion) => {
    const start = await openWithBelongings();
    for (const move of [CUT, cutAway("A2:A3")]) {
      const expected = [[], [move], [deletion], [move, deletion]].map((done) => allIn(edit(start, ...done)));
      const isAway = move !== CUT;
      // Cells that are still there can't go where there is no place for them.
      const uncut = isAway || what === "their column" ? 3 : 2;
      // The step before which the deletion is taken back; until then user 0 undoes and redoes
      // against it.
      for (const undone of [0, 1, 2, 3]) {
        const shared = new SharedWorkbook(start, again);
        for (const [user, operate] of [move, deletion].entries())
          shared.commit(user, runOperation(shared.model, operate)!);
        let state = 3;
        for (let step = 0; step < 4; step++) {
          if (step === undone) {
            shared.replay(1, "undo");
            // Takes the deletion's bit out and leaves the cut as it is, so 3 becomes 1 and 2
            // becomes 0.
            state -= 2;
          }
          const isCut = step % 2 > 0;
          // There is nothing to redo where undo was refused.
          if (shared.replay(0, isCut ? "redo" : "undo")) state = step >= undone ? Number(isCut) : isCut ? 3 : uncut;
          expect(allIn(shared.model)).toEqual(expected[state]);
        }
      }
      const users = [new SharingUser(start, again), new SharingUser(start, again)] as const;
      const send = () => [1, 0].forEach((at) => void users[at]!.sendTo([users[1 - at]!]));
      users[0].edit(runOperation(start, move)!.cmd.bundle);
      send();
      // User 0 undoes without sending, and user 1 deletes while he still sees the cells cut, so
      // the undo meets a deletion that it didn't know of.
      users[0].replay("undo");
      users[1].edit(runOperation(users[1].model, deletion)!.cmd.bundle);
      // User 1 sends first, so the deletion comes before the undo of the cut. Once he has taken it
      // back, the state loses its 2: from 3 to 1 if the undo was refused, from 2 to 0 if not.
      for (const contents of [expected[uncut], expected[uncut - 2]]) {
        send();
        for (const { model } of users) expect(allIn(model)).toEqual(contents);
        users[1].replay("undo");
      }
    }
  },
);

/**
 * Cuts the cells in A and B of one row to the other sheet. The row numbers are those that a user
 * sees, so one is subtracted for the path.
 */
const cutRow =
  (row: number, to = 3): Operation =>
  (context) =>
    buildClipboardRange(context, at(`A${row}:B${row}`), [1, to - 1, 0, to - 1, 1], { cut: true });

// The last entry is the same cut as it has to be made after the other user's change: with a row
// inserted above, row 2 has become row 3. Three rows inserted on the other sheet move the target
// from row 3 to row 6.
test.each<[string, Operation, Operation]>([
  ["inserts a row above them", (context) => insertRows(context, 0, 0), cutRow(3)],
  ["inserts a column before them", (context) => insertColumns(context, 0, 0), cutAway("B2:C2")],
  ["deletes a row above them", (context) => deleteRows(context, 0, 0), cutRow(1)],
  ["inserts rows where they go", (context) => insertRows(context, 1, 0, 2), cutRow(2, 6)],
])("cells go to another sheet and back with all that is theirs when somebody %s", async (_, other, cutThen) => {
  // Adds a list and a rule that reach beyond row 2, so that the cut takes a piece out of each and
  // the undo has to close the gap.
  const start = edit(await openWithBelongings(), allow(["3"], "B1:B4"), (context) =>
    addConditionalFormatting(context, 0, { ...RULE, ranges: [rangeOf(at("A1:B4"))] }),
  );
  const operations = [cutRow(2), other];
  const edits = operations.map((operate) => runOperation(start, operate)!);
  // The index is made of bits again: 1 for the cut, 2 for the other user's change.
  const expected = [[], [cutRow(2)], [other], [other, cutThen]].map((done) => allIn(edit(start, ...done)));
  // "Before" and "after" say when the other change arrives if both are made at the same moment;
  // "since" means that it is made with the cut already known.
  for (const when of ["before", "after", "since"]) {
    // Each digit is the user whose turn it is. Each user comes twice, once to undo and once to
    // redo, so a run such as 0101 goes from 3 through 2, 0 and 1 back to 3.
    for (const users of ["0011", "0101", "1010", "1100"]) {
      const shared = new SharedWorkbook(start, again);
      if (when === "since")
        for (const [user, operate] of operations.entries()) shared.commit(user, runOperation(shared.model, operate)!);
      else if (when === "after") shared.commitAtOnce(0, edits[0]!, edits[1]!);
      else shared.commitAtOnce(1, edits[1]!, edits[0]!);
      let done = 3;
      expect(allIn(shared.model)).toEqual(expected[done]);
      for (const user of [...users].map(Number)) {
        // The user's bit tells whether his edit stands at the moment, and so whether his turn is
        // an undo or a redo.
        shared.replay(user, done & (1 << user) ? "undo" : "redo");
        done ^= 1 << user;
        expect(allIn(shared.model)).toEqual(expected[done]);
      }
    }
  }
});

// Here the cut is already undone when the deletion comes, so the cells are deleted with their
// place, and a redo would have nothing whole to move.
test.each(DELETIONS)(
  "who has undone a cut can't redo it where somebody has deleted %s since, until that is taken back",
  async (_, deletion) => {
    const start = await openWithBelongings();
    const away = cutAway("A2:A3");
    for (const isTooEarly of [true, false]) {
      const shared = new SharedWorkbook(start, again);
      shared.commit(0, runOperation(start, away)!);
      shared.replay(0, "undo");
      shared.commit(1, runOperation(shared.model, deletion)!);
      if (isTooEarly) shared.replay(0, "redo");
      expect(allIn(shared.model)).toEqual(allIn(edit(start, deletion)));
      // One refusal if the redo was tried too early, none otherwise.
      expect(shared.refused).toHaveLength(Number(isTooEarly));
      shared.replay(1, "undo");
      expect(allIn(shared.model)).toEqual(allIn(start));
      // Succeeds in both runs, so the refused attempt has not used up the redo.
      shared.replay(0, "redo");
      expect(allIn(shared.model)).toEqual(allIn(edit(start, away)));
    }
  },
);

// The cells would go to A3:A4 of the other sheet, and the deleted row with index 3 is the second
// half of that.
test.each<[string, Operation]>([
  ["the sheet", (context) => deleteSheet(context, 1)],
  ["a row", (context) => deleteRows(context, 1, 3)],
])(
  "cells stay where they are, or have a place, when somebody deletes %s to which they are just being cut",
  async (...deletion) => {
    const start = await openWithBelongings();
    const edits = [cutAway("A2:A3"), deletion[1]].map((operate) => runOperation(start, operate)!);
    for (const first of [0, 1]) {
      const shared = new SharedWorkbook(start, again);
      shared.commitAtOnce(first, edits[first]!, edits[1 - first]!);
      // Only the edit that arrives first takes effect: either the cells move and their new place
      // is kept, or the place goes and the cells stay.
      expect(allIn(shared.model)).toEqual(allIn(edits[first]!.model));
      // The user whose edit had no effect undoes first, which must not disturb the other's undo.
      for (const user of [1 - first, first]) shared.replay(user, "undo");
      expect(allIn(shared.model)).toEqual(allIn(start));
    }
  },
);

test.each(DELETIONS)("who deletes %s again leaves cells alone that have been cut away again", async (_, deletion) => {
  const shared = new SharedWorkbook(await openWithBelongings(), again);
  for (const [user, operate] of [cutAway("A2:A3"), deletion].entries())
    shared.commit(user, runOperation(shared.model, operate)!);
  const both = allIn(shared.model);
  // The deletion is redone last. It must take away the old place only, and not the cells that lie
  // on the other sheet.
  for (const way of ["undo", "redo"] as const) for (const user of [0, 1]) shared.replay(user, way);
  expect(allIn(shared.model)).toEqual(both);
});

// The merged range was A2:A3 when it was first cut and is A1:A2 when the cut is redone, as the row
// above is gone. Both undos, in either order, have to bring it back to A2:A3.
test("merged cells that are cut again after another user has deleted a row above are back once both undo that", async () => {
  const start = edit(await openNumbers(), merge);
  for (const undone of [0, 1]) {
    const shared = new SharedWorkbook(start, again);
    shared.commit(0, runOperation(start, cutAway("A2:A3"))!);
    shared.replay(0, "undo");
    shared.commit(1, runOperation(shared.model, (context) => deleteRows(context, 0, 0))!);
    shared.replay(0, "redo");
    for (const user of [undone, 1 - undone]) shared.replay(user, "undo");
    expect(saidIn(shared.model)).toEqual(saidIn(start));
  }
});

// The cut would take the merged A2:B2 to A3:B3, which shares B3 with the other user's B3:C3.
// Merged ranges may not overlap, so it stays in its old place, and the undo has nothing to move
// back.
test("merged ranges stay where they would come to lie on others that somebody has made where their cells go", async () => {
  const start = await openNumbers();
  const merges = (context: InstructionContext) => mergeSelections(context, 0, [at("A2:B2"), at("B3:C3")].map(rangeOf));
  const edits = [cut("A2:B2", "A3"), merges].map((operate) => runOperation(start, operate)!);
  const shared = new SharedWorkbook(start, again);
  const look = () => shared.model.worksheet[0]!.mergeCells.mergeCell.map(({ ref }) => ref);
  // The merging comes first here, so the cut is the edit that has to give way.
  shared.commitAtOnce(1, edits[1]!, edits[0]!);
  expect(look()).toEqual(["A2:B2", "B3:C3"]);
  shared.replay(0, "undo");
  expect(look()).toEqual(["A2:B2", "B3:C3"]);
});

/**
 * Tests above use this within their bodies, which run once the module has loaded. The tables below
 * call it while loading, so it has to be defined before them.
 */
const mergeAt =
  (range: string): Operation =>
  (context) =>
    mergeSelections(context, 0, [rangeOf(at(range))]);
/**
 * The end of the merging of C2:D2, for a case that makes that range first.
 */
const unmerge: Operation = (context) => unmergeCells(context, [at("C2:D2")]);

/** Two users, who hear of each other's edits when both send them, the one of them first. */
function shareApart(model: SpreadsheetModel) {
  // Each user has his own model. What one does through run stays with him until send, which makes
  // it possible to let both act without knowledge of each other.
  const users = [new SharingUser(model, again), new SharingUser(model, again)] as const;
  return {
    users,
    run: (user: 0 | 1, operate: Operation) => users[user].edit(runOperation(users[user].model, operate)!.cmd.bundle),
    send(first: number) {
      // Both send in one call, so afterwards each has heard of the other; the order decides whose
      // edits come first.
      for (const at of [first, 1 - first]) users[at]!.sendTo([users[1 - at]!]);
    },
  };
}

// A3 goes to A4 of the other sheet, which is the path [1, 3, 0]. The note written at the same
// moment follows it there, is deleted, and comes back after user 1 has undone his rule.
test("a note that goes with cut cells has its box again once its deletion and what came with it are taken back", async () => {
  const { users, run, send } = shareApart(await openNumbers());
  run(0, cutAway("A2:A3"));
  run(1, (context) => setNote(context, cellAt("A3"), "Why?"));
  // The rule lies on cells that stay, too, so the others are cut anew.
  run(1, (context) => addConditionalFormatting(context, 0, { ...RULE, ranges: [rangeOf(at("A1:A3"))] }));
  send(0);
  run(0, (context) => setNote(context, [1, 3, 0], ""));
  users[1].replay("undo");
  send(0);
  users[0].replay("undo");
  expect(users[0].model.worksheet[1]!.comments.commentList.comment).toHaveLength(1);
  // The comment alone would not be enough: the check looks for faults in the whole model, such as
  // a note without its box.
  expect([...findFaults(users[0].model)]).toEqual([]);
});

// The cut takes the merged ranges to D4:E4 and D5:E5. Two rows deleted above shift them up to
// D2:E2 and D3:E3. The undo and redo of one deletion must not let them fall onto the same row.
test("merged cells that a user cuts stay apart where another one deletes rows, and does so again after undo", async () => {
  const { users, run, send } = shareApart(await openNumbers());
  for (const range of ["D1:E1", "D2:E2"]) run(0, mergeAt(range));
  send(0);
  run(0, cut("D1:E2", "D4"));
  for (const _ of [1, 2]) run(1, (context) => deleteRows(context, 0, 0));
  users[1].replay("undo");
  users[1].replay("redo");
  send(0);
  for (const { model } of users)
    expect(model.worksheet[0]!.mergeCells.mergeCell.map(({ ref }) => ref)).toEqual(["D2:E2", "D3:E3"]);
});

// In each case undo or redo would write over what the other user has typed, or hide it below a
// merged cell, so the typing has to win.
test.each<["undo" | "redo", string, string, Operation[], Operation]>([
  ["undo", "a cut", "typed into the old place of the cells", [CUT], type("A2", 9)],
  ["redo", "a cut", "typed where the cells go", [CUT], type("C2", 9)],
  ["redo", "a merge", "typed below it", [mergeAt("C2:D2")], type("D2", 9)],
  ["redo", "a merge", "typed where it puts its value", [mergeAt("C3:D3")], type("C3", 9)],
  ["undo", "the end of a merge", "typed below it", [mergeAt("C2:D2"), unmerge], type("D2", 9)],
])("nobody can %s %s after another user has %s, nor at that moment", async (way, _, __, own, other) => {
  // The 8 in D3 is needed where C3:D3 is merged: C3 is empty, so the merge puts the 8 there, just
  // where the other user types.
  const start = edit(await openNumbers(), type("D3", 8));
  const look = (model: SpreadsheetModel) => [...contentsOf(model, "A1:D4"), ...saidIn(model)];
  // First user 0 has heard of the typing when he undoes or redoes, then he hasn't, and the
  // conflict shows only when the edits meet.
  for (const isKnown of [true, false]) {
    const { users, run, send } = shareApart(start);
    for (const operate of own) run(0, operate);
    // A redo needs something undone, so the cut or merge is taken back before the other user acts.
    if (way === "redo") users[0].replay("undo");
    send(0);
    // User 0's model before his undo or redo, with the typing added: the attempt itself must leave
    // no trace.
    const expected = look(edit(users[0].model, other));
    run(1, other);
    if (isKnown) send(1);
    users[0].replay(way);
    send(1);
    for (const { model } of users) expect(look(model)).toEqual(expected);
  }
});

test.each<[string, Operation, Operation]>([
  ["a cut", CUT, type("C2", 9)],
  ["a merge", mergeAt("C2:D2"), type("D2", 9)],
])("nobody can redo %s over what another user had typed there at the same moment", async (_, own, other) => {
  const start = await openNumbers();
  for (const first of [0, 1]) {
    const { users, run, send } = shareApart(start);
    run(0, own);
    run(1, other);
    send(first);
    for (const way of ["undo", "redo"] as const) {
      users[0].replay(way);
      send(0);
      // The result is the same after undo and after redo: first the cut or merge is gone, then its
      // redo is refused, and the typing is all that remains.
      for (const { model } of users) expect(allIn(model)).toEqual(allIn(edit(start, other)));
      // Only user 0 is told of a refusal, and only for the redo; his undo goes through.
      expect(users.map(({ isRefused }) => isRefused)).toEqual([way === "redo", false]);
    }
  }
});

// User 0 inserts row 5 and cuts A2 into it. As the old place is taken, his cut can't be undone,
// and then the row must not be deleted by the undo of its insertion, or the cells in it would be
// lost.
test.each<[string, Operation]>([
  ["typed into", type("A2", 9)],
  ["cut", cut("A2", "D1")],
])(
  "a row that was inserted for cut cells stays with them where another user has %s their old place",
  async (_, other) => {
    const shared = new SharedWorkbook(await openNumbers(), again);
    for (const [user, operate] of [
      [0, (context: InstructionContext) => insertRows(context, 0, 4)],
      [0, cut("A2", "A5")],
      [1, other],
    ] as const)
      shared.commit(user, runOperation(shared.model, operate)!);
    const contents = contentsOf(shared.model, "A1:D5");
    // Tries all of his undos, the cut first and the insertion after it.
    while (shared.replay(0, "undo"));
    expect(contentsOf(shared.model, "A1:D5")).toEqual(contents);
  },
);

// Both edits are known to both users; then both undo without hearing of each other. The cut's redo
// must move the cells as if the other change had never been made.
test.each<[string, Operation]>([
  ["typed elsewhere", type("E1", 9)],
  ["typed into the cells", type("C2", 9)],
  ["inserted a row above", (context) => insertRows(context, 0, 0)],
  ["deleted a row of the cells", (context) => deleteRows(context, 0, 1)],
])(
  "a cut can be redone as it was after its user and one who has %s since have undone that at once",
  async (_, other) => {
    const start = await openNumbers();
    const [uncut, moved] = [start, edit(start, CUT)].map((model) => contentsOf(model, "A1:E5"));
    for (const first of [0, 1]) {
      const { users, run, send } = shareApart(start);
      for (const [user, operate] of [CUT, other].entries()) {
        run(user as 0 | 1, operate);
        // Sending after each edit makes the second user act on a model that already has the cut.
        send(0);
      }
      for (const user of users) user.replay("undo");
      // The contents are checked before the way is carried out: after both undos the cells are
      // uncut, after the redo moved, and after the next undo uncut again.
      for (const [way, expected] of [
        ["redo", uncut],
        ["undo", moved],
        ["redo", uncut],
      ] as const) {
        send(first);
        for (const { model } of users) expect(contentsOf(model, "A1:E5")).toEqual(expected);
        users[0].replay(way);
      }
    }
  },
);

/**
 * One step of a user: an operation that he runs, or an undo or redo of his own.
 */
type Act = Operation | "undo" | "redo";

/**
 * Shares row 2 with the cut below, so of the two only the one that arrives first can be carried
 * out.
 */
const CUT_ROWS = cut("A1:B2", "D1");
/**
 * Takes A3 to D7 and B3 to E7, which is why the cases speak of D7 when they mean the old A3.
 */
const CUT_BOTH = cut("A2:B3", "D6");
/**
 * Reads the cells in their new place. If the cut doesn't come about, it has to read =A3+B3.
 */
const sum = type("E4", { formula: "=D7+E7" });

// User 1 first does what is in the second entry and both know of it; then user 0 does the third
// and user 1 the fourth at the same moment. User 0 comes first, so the cut, move, undo or redo of
// user 1 has no effect, and his further steps must be turned to where the cells really are: 9
// typed into D7 lands in A3. The text shows A3:E4, with a slash between the rows.
test.each<[string, Act[], Operation, Act[], string]>([
  ["cuts cells and reads them elsewhere", [], CUT_ROWS, [CUT_BOTH, sum], "3 =A3 . . . / 4 =A4 . . =A3+B3"],
  ["cuts cells and types into one of them", [], CUT_ROWS, [CUT_BOTH, type("D7", 9)], "9 =A3 . . . / 4 =A4 . . ."],
  [
    "cuts cells to the next row and types there",
    [],
    CUT_ROWS,
    [cut("A2:B3", "A3"), type("A4", 9)],
    "9 =A3 . . . / 4 =A4 . . .",
  ],
  ["cuts cells and types into the old place", [], CUT_ROWS, [CUT_BOTH, type("A3", 9)], "3 =A3 . . . / 4 =A4 . . ."],
  ["cuts cells and cuts one on", [], CUT_ROWS, [CUT_BOTH, cut("D7", "D9")], "3 =A3 . . . / 4 =A4 . . ."],
  [
    "cuts cells and deletes the old row",
    [],
    CUT_ROWS,
    [CUT_BOTH, (context) => deleteRows(context, 0, 2), type("E3", { formula: "=D6" })],
    "3 =A3 . . . / 4 =A4 . . =A3",
  ],
  ["cuts cells and merges the old place", [], CUT_ROWS, [CUT_BOTH, mergeAt("A2:B3")], "3 =A3 . . . / 4 =A4 . . ."],
  [
    "moves a row and reads it elsewhere",
    [],
    cut("A1:B3", "D5"),
    [move("3:3", 0), type("E4", { formula: "=A1" })],
    ". . . . . / 4 =A4 . . =D7",
  ],
  [
    "takes a cut back and types where the cells were",
    [CUT_BOTH],
    type("A3", 7),
    ["undo", type("D7", 9), type("E4", { formula: "=A3" })],
    "7 . . . . / 4 =A4 . . =D7",
  ],
  [
    "cuts cells again and types into the old place",
    [CUT_BOTH, "undo"],
    type("D7", 7),
    ["redo", type("A3", 9), sum],
    "3 =A3 . . . / 4 =A4 . . =A3+B3",
  ],
])("what a user does who %s fits the cells that stay because of another user", async (_, before, other, own, rows) => {
  const { users, run, send } = shareApart(await openNumbers());
  // The steps are taken by user 1, in order, on his own model, where his cut has worked.
  const act = (step: Act) => (typeof step === "string" ? users[1].replay(step) : run(1, step));
  before.forEach(act);
  send(1);
  run(0, other);
  own.forEach(act);
  // Read before user 0 hears of the other's steps, so the later comparison shows that nothing of
  // them has reached the place of the cut.
  const place = contentsOf(users[0].model, "D6:E7");
  send(0);
  for (const { model } of users) {
    expect(contentsOf(model, "A3:E4").join(" / ")).toBe(rows);
    expect(contentsOf(model, "D6:E7")).toEqual(place);
    // Merging the place that the cells had left must not come about either, as they are still
    // there.
    expect(model.worksheet[0]!.mergeCells.mergeCell).toEqual([]);
  }
});
