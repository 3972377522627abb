/*
 * Checks what undo and redo leave of a workbook that two users change in turn. Each change is
 * applied to the model as it stands and committed to a `SharedWorkbook` under user 0 or 1, and
 * `replay` then undoes or redoes for one of them. Tables with pairs of edits fix the outcome for
 * cells, sorted rows, sheets, list items, notes and formats. Further down, one cell is compared
 * with a simple model of it in many orders of acts, and random edits from fixed seeds look for
 * texts that are lost or left over. Two tests hand steps to `applyKept` directly.
 */
import { applyBundle, type EditInstruction, SheetOp } from "@zorvy/instructions";
import { type CellTexts, cellTextsOf, pathOf, sharedIn, storeOf, workbookOf } from "@zorvy/instructions/testing";
import { cellText, ShiftAxis, WHOLE_SHEET } from "@zorvy/ranges";
import { unwrap } from "@zorvy/utils";
import { Dice } from "@zorvy/utils/testing";
import { CellKind, type SpreadsheetModel } from "@zorvy/workbook";
import { expect, test } from "vitest";
import { SharedWorkbook } from "../testing/SharedWorkbook.ts";
import { applyKept } from "./applyKept.ts";
import { keep } from "./namedItems.ts";

const { X, Y } = ShiftAxis;
const LINKS = ["worksheet", 0, "hyperlinks", "hyperlink"];

/**
 * Cells of the range that `cells` doesn't mention are emptied: `write("A1:B3", {})` clears all
 * six.
 */
const write = (range: string, cells: CellTexts, sheet = 0): EditInstruction => ({
  t: SheetOp.UpdateCells,
  path: pathOf(range, sheet),
  rows: storeOf(cells),
});
/**
 * With the default Y, what stands below the range moves down, so "A1" shifts only column A, while
 * "2:2" shifts whole rows. X moves what stands to the right.
 */
const insert = (range: string, md = Y): EditInstruction => ({ t: SheetOp.InsertCells, path: pathOf(range), md });
const remove = (range: string, md = Y): EditInstruction => ({ t: SheetOp.DeleteCells, path: pathOf(range), md });
const rename = (sheet: number, v: string): EditInstruction => ({
  t: SheetOp.UpdateElement,
  path: ["workbook", "sheets", "sheet", sheet],
  prop: "name",
  v,
});

/** The workbook once the user has undone a change that another user's has followed. */
function undoneBehind(
  model: SpreadsheetModel,
  own: EditInstruction | readonly EditInstruction[],
  remote: EditInstruction,
): SpreadsheetModel {
  const shared = new SharedWorkbook(model);
  // The index in the pair is the user: 0 makes `own`, 1 makes `remote`. Each bundle is applied to
  // what the one before has left, so the places in `remote` count in the workbook after `own`.
  // Once `own` has deleted the second of three sheets, for instance, index 1 in `remote` means the
  // former third.
  for (const [user, steps] of [own, remote].entries())
    shared.commit(user, unwrap(applyBundle(shared.model, { bundle: [steps].flat() })));
  shared.replay(0, "undo");
  return shared.model;
}

// The expected cells are those after both edits and the undo. In the last case, `own` pushes
// column A down by one, and `remote` then pushes A1:B1 two columns to the right. The cell that was
// inserted is now in C1, while those that it had pushed down are still in column A. No single
// deletion closes that gap, so the undo changes nothing: 1, 2 and 3 stay in A2:A4, and the formula
// stays in D1.
test.each<[string, EditInstruction, EditInstruction, CellTexts]>([
  [
    "leaves what the other has typed",
    write("A1:B3", {}),
    write("A2", { A2: 9 }),
    { A1: 1, A2: 9, A3: 3, B1: "=A1", B2: "=A2" },
  ],
  ["goes round inserted rows", write("A1:B3", {}), insert("2:2"), { A1: 1, A3: 2, A4: 3, B1: "=A1", B3: "=A3" }],
  ["loses only the deleted cells", write("A1:B3", {}), remove("A1"), { A1: 2, A2: 3, B1: "=#REF!", B2: "=A1" }],
  ["brings a row back below an insertion", remove("2:2"), insert("1:1"), { A2: 1, A3: 2, A4: 3, B2: "=A2", B3: "=A3" }],
  [
    "brings a row back across new columns",
    remove("2:2"),
    insert("A:B", X),
    { C1: 1, C2: 2, C3: 3, D1: "=C1", D2: "=C2" },
  ],
  [
    "keeps a row that the other has typed into",
    insert("1:1"),
    write("C1", { C1: 9 }),
    { C1: 9, A2: 1, A3: 2, A4: 3, B2: "=A2", B3: "=A3" },
  ],
  [
    "doesn't delete a neighbour of a row that is gone",
    insert("1:1"),
    remove("1:1"),
    { A1: 1, A2: 2, A3: 3, B1: "=A1", B2: "=A2" },
  ],
  ["is given up where it is torn", insert("A1"), insert("A1:B1", X), { D1: "=A2", A2: 1, A3: 2, A4: 3, B2: "=A3" }],
])("undo of cells %s", (_, own, remote, cells) => {
  const model = workbookOf({ Data: { cells: { A1: 1, A2: 2, A3: 3, ...sharedIn("B1:B2", "A1") } } });
  expect(cellTextsOf(undoneBehind(model, own, remote))).toEqual(cells);
});

/**
 * Each pair in `movedRows` is the old and the new row, counted from zero within the range: the row
 * with 3 goes from 0 to 2, the one with 1 from 1 to 0, and the one with 2 from 2 to 1. `rows` has
 * to agree with that, as it holds the cells in their new order.
 */
const sort: EditInstruction = {
  t: SheetOp.UpdateCells,
  path: pathOf("A1:B3"),
  rows: storeOf({ A1: 1, B1: 10, A2: 2, B2: 20, A3: 3, B3: 30 }),
  movedRows: [
    [0, 2],
    [1, 0],
    [2, 1],
  ],
};

// Undoing a sort has to move rows back rather than write the old cells again. In the first case,
// 11 is typed beside 1 while that is in row 1, and must go to row 2 with it; old cells would bring
// back 10. The last case is the reverse: the row that was edited as B2 is the first after sorting,
// and an undo at B2 would replace the 20 there.
test.each<[string, EditInstruction, EditInstruction, CellTexts]>([
  [
    "a sorting takes along what the other has typed",
    sort,
    write("B1", { B1: 11 }),
    { A1: 3, B1: 30, A2: 1, B2: 11, A3: 2, B3: 20 },
  ],
  ["a sorting goes round an inserted row", sort, insert("2:2"), { A1: 3, B1: 30, A3: 1, B3: 10, A4: 2, B4: 20 }],
  ["a sorting does without a row that is gone", sort, remove("1:1"), { A1: 3, B1: 30, A2: 2, B2: 20 }],
  ["a value finds its sorted row", write("B2", { B2: 11 }), sort, { A1: 1, B1: 10, A2: 2, B2: 20, A3: 3, B3: 30 }],
])("undo of %s", (_, own, remote, cells) => {
  const model = workbookOf({ Data: { cells: { A1: 3, B1: 30, A2: 1, B2: 10, A3: 2, B3: 20 } } });
  expect(cellTextsOf(undoneBehind(model, own, remote))).toEqual(cells);
});

// `remote` is made while B is gone, so its instructions can't adjust the formula in B, which has
// to catch up when the sheet returns. Its place is found by its neighbours: once A has moved
// behind C, B comes back in front of C. The new name "Q 1" has a space and therefore needs quotes
// in the formula.
test.each<[EditInstruction, string, string]>([
  [rename(0, "Q 1"), "Q 1,B,C", "='Q 1'!A2"],
  [insert("1:1"), "A,B,C", "=A!A3"],
  [{ t: SheetOp.DeleteWorksheet, path: [0] }, "B,C", "=#REF!"],
  [{ t: SheetOp.MoveWorksheet, path: [0], newId: 1 }, "B,C,A", "=A!A2"],
  [
    {
      t: SheetOp.UpdateCells,
      path: pathOf("D4"),
      rows: [],
      cutOptions: { srcPath: pathOf("A2"), dstPath: pathOf("D4") },
    },
    "A,B,C",
    "=A!D4",
  ],
])("a sheet comes back with formulas that have followed %j", (remote, names, formula) => {
  const model = undoneBehind(
    workbookOf({ A: {}, B: { cells: { A1: "=A!A2" } }, C: {} }),
    { t: SheetOp.DeleteWorksheet, path: [1] },
    remote,
  );
  // B may return at another index, so it is looked up by its name.
  const sheets = model.workbook.sheets.sheet.map(({ name }) => name);
  expect([sheets.join(), cellTextsOf(model, sheets.indexOf("B")).A1]).toEqual([names, formula]);
});

// List items are known by their index, which the other user's edit may shift. In the fifth case,
// the first link moves to the end, which gives A2 A3 A1. Then index 0, now A2, is deleted, and
// undo brings A1 back to the front of A3. In the case before, both have changed the same `ref`,
// and the later C1 stays.
test.each<[EditInstruction, EditInstruction, string]>([
  [
    { t: SheetOp.InsertElement, path: [...LINKS, 1], content: { ref: "B1" } },
    { t: SheetOp.DeleteElement, path: [...LINKS, 1] },
    "A1 A2 A3",
  ],
  [
    { t: SheetOp.UpdateElement, path: LINKS, prop: "2", v: { ref: "B1" } },
    { t: SheetOp.UpdateElement, path: LINKS, prop: "0" },
    "A2 A3",
  ],
  [
    { t: SheetOp.UpdateElement, path: [...LINKS, 0], prop: "ref", v: "B1" },
    { t: SheetOp.MoveElement, path: [...LINKS, 0], newPath: [...LINKS, 2] },
    "A2 A3 A1",
  ],
  [
    { t: SheetOp.UpdateElement, path: [...LINKS, 0], prop: "ref", v: "B1" },
    { t: SheetOp.UpdateElement, path: [...LINKS, 0], prop: "ref", v: "C1" },
    "C1 A2 A3",
  ],
  [
    { t: SheetOp.MoveElement, path: [...LINKS, 0], newPath: [...LINKS, 2] },
    { t: SheetOp.DeleteElement, path: [...LINKS, 0] },
    "A1 A3",
  ],
  [{ t: SheetOp.DeleteElement, path: [...LINKS, 2] }, insert("3:4"), "A1 A2 A5"],
  [{ t: SheetOp.DeleteElement, path: [...LINKS, 2] }, { t: SheetOp.AddWorksheet, path: [0], name: "New" }, "A1 A2 A3"],
])("undo of %j behind %j", (own, remote, refs) => {
  const model = workbookOf({ Data: { hyperlinks: { hyperlink: [{ ref: "A1" }, { ref: "A2" }, { ref: "A3" }] } } });
  // The last case adds a sheet in front, after which the links are on the second one. `at(-1)`
  // finds them in either case.
  const { hyperlinks } = undoneBehind(model, own, remote).worksheet.at(-1)!;
  expect(hyperlinks.hyperlink.map(({ ref }) => ref).join(" ")).toBe(refs);
});

// The insertion has moved the 1 from A3 to A4 before the link is added. A link on A4 goes back to
// A3 with its cell. A link on A2 is in the new row itself, so undo leaves that row there and the 1
// stays in A4.
test.each([
  ["A1", "A1", { A3: 1 }],
  ["A4", "A3", { A3: 1 }],
  ["A2", "A2", { A4: 1 }],
])("undo of a row leaves the other's link in %s on its cell", (ref, refAfter, cells) => {
  const link: EditInstruction = { t: SheetOp.InsertElement, path: [...LINKS, 0], content: { ref } };
  const model = undoneBehind(workbookOf({ Data: { cells: { A3: 1 } } }), insert("2:2"), link);
  expect([model.worksheet[0]!.hyperlinks.hyperlink[0]!.ref, cellTextsOf(model)]).toEqual([refAfter, cells]);
});

// Value and format of a cell are undone separately, although an instruction writes both at once.
// In the first case, the other user writes the same 5 with style 1, so only the style is his
// change: the value goes back to 3, and the style stays. In the others, the style is the one that
// `own` has set already, so it goes, but his 9 stays.
test.each<[string, EditInstruction, EditInstruction, number | undefined, number | undefined]>([
  ["a value leaves the other's format", write("A1", { A1: 5 }), write("A1", { A1: { s: 1, v: { v_: "5" } } }), 3, 1],
  [
    "a format leaves the other's value",
    write("A1", { A1: { s: 1, v: { v_: "3" } } }),
    write("A1", { A1: { s: 1, v: { v_: "9" } } }),
    9,
    undefined,
  ],
  [
    "both leaves the other's value",
    write("A1", { A1: { s: 1, v: { v_: "5" } } }),
    write("A1", { A1: { s: 1, v: { v_: "9" } } }),
    9,
    undefined,
  ],
])("undo of %s", (_, own, remote, value, style) => {
  const { sheetData } = undoneBehind(workbookOf({ Data: { cells: { A1: 3 } } }), own, remote).worksheet[0]!;
  expect([sheetData.numberAt(0, 0), sheetData.styleAt(0, 0)]).toEqual([value, style]);
});

/**
 * Row 1 goes in front of row 4 in three steps: insert a row, fill it, delete the old one. The
 * deletion takes the new row from 4 to 3, which is why the formula is expected to say A3. B5
 * itself goes down one row and up again.
 */
const skipped = { skipFormulasTransform: true };
const rowMove = { srcPath: pathOf("1:1"), dstPath: pathOf("4:4") };

test.each<[string, EditInstruction[], string]>([
  [
    "cut its cell",
    [
      write("A1", {}),
      { ...write("C3", { C3: 1 }), cutOptions: { srcPath: pathOf("A1"), dstPath: pathOf("C3") } } as EditInstruction,
    ],
    "=C3",
  ],
  [
    "moved its row",
    [
      { t: SheetOp.InsertCells, path: pathOf("4:4"), md: Y, options: skipped },
      write("4:4", { A4: 1 }),
      { t: SheetOp.DeleteCells, path: pathOf("1:1"), md: Y, options: { ...skipped, rowsColumnsMoveData: rowMove } },
    ],
    "=A3",
  ],
])("undo brings a formula back to where it was when another user has %s, and taken that back", (_, bundle, moved) => {
  const shared = new SharedWorkbook(workbookOf({ Data: { cells: { A1: 1, B5: "=A1" } } }));
  for (const [user, steps] of [[write("B5", {})], bundle].entries())
    shared.commit(user, unwrap(applyBundle(shared.model, { bundle: steps })));
  // User 0 has cleared B5 before the other user's move, so the formula isn't there to follow it.
  // Each round toggles the move, brings the formula back and reads it. The redo at the end clears
  // B5 again, so that the next round starts alike.
  const formulas = (["undo", "redo", "undo"] as const).map((way) => {
    shared.replay(1, way);
    shared.replay(0, "undo");
    const { B5 } = cellTextsOf(shared.model);
    shared.replay(0, "redo");
    return B5;
  });
  expect(formulas).toEqual(["=A1", moved, "=A1"]);
});

test("undo leaves the other's widths and merged ranges", () => {
  const model = workbookOf({ Data: { mergeCells: { mergeCell: [{ ref: "A1:B1" }, { ref: "A2:B2" }] } } });
  const widths = undoneBehind(
    model,
    {
      t: SheetOp.UpdateColumns,
      path: pathOf("A:C"),
      props: [
        ["width", 5],
        ["hidden", true],
      ],
    },
    { t: SheetOp.UpdateColumns, path: pathOf("B:B"), props: [["width", 9]] },
  );
  // Both properties are undone on A and C. On B, `hidden` goes as well, but the width of 9 is the
  // other user's. `min` and `max` count columns from 1, so 2 is B.
  expect(widths.worksheet[0]!.cols.col).toEqual([{ min: 2, max: 2, width: 9 }]);
  // Merged ranges must not overlap. A2:B2 shares B2 with the new B2:C2 and can't return, while
  // A1:B1 can. The order in the list doesn't matter here, hence the sorting.
  const merges = undoneBehind(
    model,
    { t: SheetOp.UpdateCells, path: pathOf("D1"), rows: [], mergedCellsToDelete: [{ ref: "A1:B1" }, { ref: "A2:B2" }] },
    { t: SheetOp.InsertElement, path: ["worksheet", 0, "mergeCells", "mergeCell", 0], content: { ref: "B2:C2" } },
  );
  expect(merges.worksheet[0]!.mergeCells.mergeCell.map(({ ref }) => ref).sort()).toEqual(["A1:B1", "B2:C2"]);
});

// The `content` of a deletion tells which item is meant. C1:D1 is not in the list any more, and
// index 0 now holds A1:B1, which must not be deleted in its place.
test("undo takes away only its own merged range, and goes on where another user already has", () => {
  const model = workbookOf({ Data: { mergeCells: { mergeCell: [{ ref: "A1:B1" }] } } });
  const path = ["worksheet", 0, "mergeCells", "mergeCell", 0];
  const removal: EditInstruction = { t: SheetOp.DeleteElement, path, content: { ref: "C1:D1" } };
  const { worksheet } = unwrap(applyKept(model, [removal], true)).model;
  expect(worksheet[0]!.mergeCells.mergeCell.map(({ ref }) => ref)).toEqual(["A1:B1"]);
});

const SHAPES = ["worksheet", 0, "legacyDrawing", "vml", "shapes"];

const NOTES = ["worksheet", 0, "comments", "commentList", "comment"];
/**
 * A note consists of a shape and a comment in separate lists, so both have to be removed and
 * brought back together.
 */
const noteRemoval = [SHAPES, NOTES].map((list): EditInstruction => ({ t: SheetOp.DeleteElement, path: [...list, 0] }));

// Row 8 and column 5, counted from zero, are the cell F9. Two cells inserted above it make that
// row 10, and the rows in the anchor go from 7 and 11 to 9 and 13. Two cells deleted to its left
// make it column 3, and the anchor's columns go from 6 and 9 to 4 and 7. In the last case, the
// note is at row 1, column 0. Taking back the row alone would put it on A9, where nobody has had
// it, so undo leaves it.
test.each<[EditInstruction | readonly EditInstruction[], EditInstruction, string]>([
  [noteRemoval, remove("B9:E13"), "8 5 6, 15, 7, 2, 9, 15, 11, 2"],
  [noteRemoval, insert("E1:G2"), "10 5 6, 15, 9, 2, 9, 15, 13, 2"],
  [noteRemoval, remove("B9:C9", X), "8 3 4, 15, 7, 2, 7, 15, 11, 2"],
  [noteRemoval, remove("F9"), ""],
  [
    { t: SheetOp.UpdateElement, path: [...SHAPES, 0, "clientData", "row"], prop: "v_", v: 1 },
    { t: SheetOp.UpdateElement, path: [...SHAPES, 0, "clientData", "column"], prop: "v_", v: 0 },
    "1 0 6, 15, 7, 2, 9, 15, 11, 2",
  ],
])("the box of a note stays with its cell after undo of %j behind %j", (own, remote, expected) => {
  const clientData = {
    ObjectType: "Note",
    row: { v_: 8 },
    column: { v_: 5 },
    anchor: { v_: "6, 15, 7, 2, 9, 15, 11, 2" },
  };
  const comments = { commentList: { comment: [{ ref: "F9" }] } };
  const model = workbookOf({ Data: { comments, legacyDrawing: { vml: { shapes: [{ clientData }] } } } });
  const { shapes } = undoneBehind(model, own, remote).worksheet[0]!.legacyDrawing.vml;
  const [data] = shapes.map(({ clientData }) => clientData!);
  expect(data ? `${data.row!.v_} ${data.column!.v_} ${data.anchor!.v_}` : "").toBe(expected);
});

test("undo brings back no name and no validation that the other's has taken the place of", () => {
  const [names, validations] = [
    ["workbook", "definedNames", "definedName"],
    ["worksheet", 0, "dataValidations", "dataValidation"],
  ];
  const model = workbookOf(
    { Data: { dataValidations: { dataValidation: [{ sqref: ["A1:A9"] }] } } },
    { definedNames: { definedName: [{ name: "tax" }, { name: "rate" }] } },
  );
  // With "tax" deleted, index 0 is "rate", which the other user renames to "Tax". Defined names
  // are the same regardless of case, so "tax" can't come back beside it.
  const { workbook } = undoneBehind(
    model,
    { t: SheetOp.DeleteElement, path: [...names, 0] },
    { t: SheetOp.UpdateElement, path: [...names, 0], prop: "name", v: "Tax" },
  );
  expect(workbook.definedNames.definedName.map(({ name }) => name)).toEqual(["Tax"]);
  // Undo would stretch the validation to A1:A9 again, across the new one on A3:B5. It therefore
  // stays on A1.
  const { worksheet } = undoneBehind(
    model,
    { t: SheetOp.UpdateElement, path: [...validations, 0], prop: "sqref", v: ["A1"] },
    { t: SheetOp.InsertElement, path: [...validations, 1], content: { sqref: ["A3:B5"] } },
  );
  expect(worksheet[0]!.dataValidations.dataValidation.map(({ sqref }) => `${sqref}`)).toEqual(["A1", "A3:B5"]);
});

/** Returns what a cell shows wrongly, after two users have done this in turn: type (T), undo (u) and redo (r). */
function findWrongValue(acts: readonly (readonly [user: number, act: string])[]): string | undefined {
  const shared = new SharedWorkbook(workbookOf({ Data: { cells: { A1: 0 } } }));
  const valueNow = () => cellTextsOf(shared.model).A1;
  /** What a user has typed, and what he has seen there before and once he had undone that. */
  const typed: { user: number; value: number; isUndone: boolean; seen: unknown[] }[] = [];
  const redoable: (typeof typed)[] = [[], []];
  // The newest value that isn't undone counts, whoever typed it, and 0 is what the cell held at
  // the start.
  const lastValue = () => typed.findLast(({ isUndone }) => !isUndone)?.value ?? 0;
  for (const [user, act] of acts) {
    if (act === "T") {
      // Numbers go up with each typing, so no two edits share a value and a wrong one shows whose
      // it is.
      const [value, seen] = [typed.length + 1, [valueNow()]];
      shared.commit(user, unwrap(applyBundle(shared.model, { bundle: [write("A1", { A1: value })] })));
      typed.push({ user, value, isUndone: false, seen });
      redoable[user] = [];
      continue;
    }
    const step = act === "u" ? typed.findLast((edit) => edit.user === user && !edit.isUndone) : redoable[user]!.pop();
    // There is nothing to undo or redo, so this order of acts tells nothing new.
    if (!step) return undefined;
    const before = valueNow();
    // This comes before the check below, as `lastValue` must already count the step as done again.
    // Take T of user 0, T and u of user 1, u of user 0, then r of user 1: the redo would show 2 in
    // place of 0. User 1 has only seen 1 there, so his step stays undone and is not kept for
    // another redo.
    step.isUndone = act === "u";
    // Redo replaces no value that another's undo or redo has brought there since.
    if (lastValue() !== before && !step.isUndone && !step.seen.includes(before)) step.isUndone = true;
    else if (step.isUndone) redoable[user]!.push(step);
    shared.replay(user, act === "u" ? "undo" : "redo");
    if (act === "u") step.seen.push(valueNow());
  }
  const [value, expected] = [valueNow(), lastValue()];
  return value === expected ? undefined : `${acts.join(" ")}: ${value} in place of ${expected}`;
}

test("a cell shows the last value that nobody has taken back, and redo replaces none that is new to its user, in whatever order two users type, undo and redo", () => {
  const acts = [0, 1].flatMap((user) => ["T", "u", "r"].map((act) => [user, act] as const));
  const wrong: string[] = [];
  // Tries each of the six acts behind each order up to a length of five, 1554 orders in all. Every
  // shorter order is checked on its own, so comparing the value at the end of each is enough.
  const tryBehind = (before: typeof acts) => {
    for (const act of acts) {
      const all = [...before, act];
      wrong.push(...[findWrongValue(all) ?? []].flat());
      if (all.length < 5) tryBehind(all);
    }
  };
  // Undo and redo do nothing before anything is typed, and the two users are interchangeable, so
  // starting with user 0 is enough.
  tryBehind([[0, "T"]]);
  expect(wrong).toEqual([]);
});

/** Types a text that no other step has, in a font of that name, or else changes the cells or the sheets around it. */
function randomBundle(model: SpreadsheetModel, dice: Dice, text: string, onlyTypes: boolean): EditInstruction[] {
  const { sst, styleSheet, worksheet } = model;
  const [sheet, row, col] = [dice.below(worksheet.length), dice.below(6), dice.below(4)];
  // The lengths are the indices that the new font, format and string will get. Both users append
  // to these lists, so a later undo by one can shift the indices that the other's cells rely on.
  const [font, s, string] = [styleSheet.fonts.font.length, styleSheet.cellXfs.xf.length, sst.si.length];
  const [t, bottom, right] = [
    dice.pick([SheetOp.InsertCells, SheetOp.DeleteCells]),
    row + dice.below(2),
    col + dice.below(2),
  ];
  if (onlyTypes || dice.oneIn(2)) {
    const rows = [{ r: row + 1, c: [{ r: cellText(row, col), s, t: "s", v: { v_: `${string}` } }] }];
    return [
      { t: SheetOp.InsertElement, path: ["styleSheet", "fonts", "font", font], content: { name: text } },
      { t: SheetOp.InsertElement, path: ["styleSheet", "cellXfs", "xf", s], content: { fontId: font } },
      { t: SheetOp.InsertElement, path: ["sst", "si", string], content: text },
      { t: SheetOp.UpdateCells, path: [sheet, row, col, row, col], rows, sparse: dice.oneIn(2) },
    ];
  }
  // The last sheet is never deleted, since a workbook needs one. With a single sheet, there is
  // nowhere to move it either, and it is renamed instead.
  const many = worksheet.length > 1;
  return [
    dice.pick<EditInstruction>([
      { t: SheetOp.UpdateCells, path: [sheet, row, col, row + 2, col + 2], rows: [] },
      { t, path: [sheet, row, -1, bottom, -1], md: Y },
      { t, path: [sheet, -1, col, -1, right], md: X },
      { t, path: [sheet, row, col, bottom, right], md: dice.pick([X, Y]) },
      many && dice.oneIn(2)
        ? { t: SheetOp.DeleteWorksheet, path: [sheet] }
        : { t: SheetOp.AddWorksheet, path: [sheet], name: text },
      many ? { t: SheetOp.MoveWorksheet, path: [sheet], newId: dice.below(worksheet.length) } : rename(sheet, text),
    ]),
  ];
}

/** Throws unless each text still has its own font. */
function textsOf({ worksheet, sst, styleSheet }: SpreadsheetModel, author: string): string[] {
  const texts: string[] = [];
  for (const { sheetData: cells } of worksheet.filter((sheet) => !!sheet)) {
    cells.walk(WHOLE_SHEET, (row, col) => {
      // For a cell of any other kind, this is `false`, which equals no font name, so such a cell
      // makes the check fail too.
      const text = cells.kindAt(row, col) === CellKind.SharedString && (sst.si.at(cells.numberAt(row, col)) as string);
      const font = styleSheet.fonts.font[styleSheet.cellXfs.xf[cells.styleAt(row, col)!]!.fontId!]!;
      if (font.name !== text) throw new Error(`${text} is in the font ${font.name}`);
      texts.push(text);
    });
  }
  return texts.filter((text) => text.startsWith(author));
}

test("undo takes back only the user's own changes, while both users edit, undo and redo at random", () => {
  for (let seed = 0; seed < 60; seed++) {
    const dice = new Dice(seed);
    const shared = new SharedWorkbook(workbookOf({ A: {}, B: {} }));
    for (let step = 0; step < 60; step++) {
      const user = dice.below(2);
      // Reading the texts also checks their fonts, whatever the step before has done.
      const others = textsOf(shared.model, `${1 - user}`);
      if (dice.oneIn(3)) {
        shared.replay(user, "undo");
        // Undo may bring back texts of the other user that this one had deleted, so there may be
        // more than before, but none may be missing. After redo and new edits this isn't checked,
        // as they may rightly delete the other's cells.
        expect(textsOf(shared.model, `${1 - user}`), `seed ${seed}`).toEqual(expect.arrayContaining(others));
      } else if (dice.oneIn(4)) shared.replay(user, "redo");
      else
        shared.commit(
          user,
          unwrap(applyBundle(shared.model, { bundle: randomBundle(shared.model, dice, `${user}.${step}`, false) })),
        );
    }
  }
});

// User 0 only types, while user 1 may also move, clear or delete. Whatever user 0 has lost is
// therefore the other's doing, and redoing everything has to lead to exactly the same texts in the
// same order.
test("undo finds all that the user has typed, wherever the other has moved it", () => {
  for (let seed = 0; seed < 60; seed++) {
    const dice = new Dice(seed);
    const shared = new SharedWorkbook(workbookOf({ A: {}, B: {} }));
    for (let step = 0; step < 30; step++) {
      const bundle = randomBundle(shared.model, dice, `${step % 2}.${step}`, step % 2 === 0);
      shared.commit(step % 2, unwrap(applyBundle(shared.model, { bundle })));
    }
    const typed = textsOf(shared.model, "");
    // `replay` returns something falsy once nothing is left to undo, which ends the loop.
    while (shared.replay(0, "undo"));
    expect(textsOf(shared.model, "0"), `seed ${seed}`).toEqual([]);
    while (shared.replay(0, "redo"));
    expect(textsOf(shared.model, ""), `seed ${seed}`).toEqual(typed);
  }
});

test("cells keep a format that one step of a redo has dropped, and another needs again", () => {
  const xf: EditInstruction = {
    t: SheetOp.InsertElement,
    path: ["styleSheet", "cellXfs", "xf", 1],
    content: { fontId: 0 },
  };
  const drop: EditInstruction = { t: SheetOp.DeleteElement, path: xf.path, ifUnused: true };
  const styled = { A1: { s: 1, v: { v_: "1" } } };
  const before = workbookOf({ Data: {} });
  const made = unwrap(applyBundle(before, { bundle: [xf, write("A1", styled)] }));
  // After A1 is cleared, nothing uses the format, so `drop` may remove it although the last step
  // needs it again. In the end, A1 has style 1 and the list has two formats: the needed one is
  // neither lost nor there twice.
  const steps = [write("A1", styled), write("A1", {}), drop, xf, write("A1", styled)];
  const { model } = unwrap(
    applyKept(
      before,
      steps.map((step) => keep(step, [made.model])),
      true,
    ),
  );
  expect([model.worksheet[0]!.sheetData.styleAt(0, 0), model.styleSheet.cellXfs.xf.length]).toEqual([1, 2]);
});
