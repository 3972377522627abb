/*
 * Checks what becomes of one user's edit when another user's edit turns out to have come first.
 * Most tests apply both edits separately to the same starting workbook, wrap the own one in an
 * UnconfirmedEdit, and give makeBehind the reasons for the other bundle along with the workbook
 * that this bundle led to; both arguments must describe the same edits. The assertions then read
 * cells, formulas, names or filters from the resulting model. Where several edits follow each
 * other, the reasons that makeBehind returns, not the ones it was given, go on to the next step.
 */
import { applyBundle, type EditInstruction, SheetOp } from "@zorvy/instructions";
import { type CellTexts, cellTextsOf, pathOf, storeOf, throughJson, workbookOf } from "@zorvy/instructions/testing";
import { ShiftAxis } from "@zorvy/ranges";
import { unwrap } from "@zorvy/utils";
import { type ModelPath, valueAt } from "@zorvy/workbook";
import { expect, test } from "vitest";
import { followCell } from "../rebasing/followCell.ts";
import { type Reason, reasonOf } from "../rebasing/Reason.ts";
import { SharingUser } from "../testing/SharingUser.ts";
import { UnconfirmedEdit } from "./UnconfirmedEdit.ts";
import { WorkbookEdit } from "./WorkbookEdit.ts";

/**
 * Each value equals its row number at the start, so a result such as A2: 1 shows at once which row
 * a value came from.
 */
const CELLS = { A1: 1, A2: 2, A3: 3 };
/**
 * The range and the listed cells are separate, so a write can cover A1:A3 and list just A2. What
 * is in `more` is spread last and adds flags such as sparse, sideEffect or cutOptions.
 */
const write = (range: string, cells: CellTexts, more?: object): EditInstruction => ({
  t: SheetOp.UpdateCells,
  path: pathOf(range),
  rows: storeOf(cells),
  ...more,
});
const insertRow: EditInstruction = { t: SheetOp.InsertCells, path: pathOf("1:1"), md: ShiftAxis.Y };
/**
 * Repeats the values of CELLS on purpose: against the starting workbook just the style differs, so
 * another user's 9 in A1 has to survive this write although it says "1" there.
 */
const colour = write("A1:A3", {
  A1: { s: 1, v: { v_: "1" } },
  A2: { s: 1, v: { v_: "2" } },
  A3: { s: 1, v: { v_: "3" } },
});
/**
 * Swaps the first and third rows and leaves the second alone. The values alone would look like
 * typing; movedRows is what lets a 5 written to A1 end up in A3.
 */
const sort = write(
  "A1:A3",
  { A1: 3, A2: 2, A3: 1 },
  {
    movedRows: [
      [0, 2],
      [2, 0],
    ],
  },
);

// Each row gives the own edit, the other user's edit, the cells expected afterwards and the styles
// of A1 to A3, one character per row with a dot for none. Colouring behind an inserted row gives
// ".11": the new first row is plain, and the old first two rows now stand second and third.
test.each<[string, EditInstruction, EditInstruction, CellTexts, string]>([
  ["a value goes with its sorted row", write("A1", { A1: 5 }), sort, { A1: 3, A2: 2, A3: 5 }, "..."],
  ["a sorting takes the other's value along", sort, write("A1", { A1: 9 }), { A1: 3, A2: 2, A3: 9 }, "..."],
  ["a value wins", write("A1", { A1: 5 }), write("A1", { A1: 9 }), { ...CELLS, A1: 5 }, "..."],
  ["a value keeps the other's format", write("A1", { A1: 5 }), colour, { ...CELLS, A1: 5 }, "111"],
  ["a format keeps the other's value", colour, write("A1", { A1: 9 }), { ...CELLS, A1: 9 }, "111"],
  ["a format follows inserted rows", colour, insertRow, { A2: 1, A3: 2, A4: 3 }, ".11"],
  ["a formula follows inserted rows", write("B3", { B3: "=A1" }), insertRow, { A2: 1, A3: 2, A4: 3, B4: "=A2" }, "..."],
  ["a result yields", write("A1", { A1: 5 }, { sideEffect: true }), write("A1", { A1: 9 }), { ...CELLS, A1: 9 }, "..."],
  [
    "a cut that leaves its cells writes what it says",
    write("A2:A3", { A2: 1, A3: 2 }, { cutOptions: { srcPath: pathOf("A1:A2"), dstPath: pathOf("A2:A3") } }),
    write("B1", { B1: 9 }),
    { A1: 1, A2: 1, A3: 2, B1: 9 },
    "...",
  ],
  [
    "a listed value keeps the other's format",
    write("A1:A3", { A2: 5 }, { sparse: true }),
    colour,
    { ...CELLS, A2: 5 },
    "111",
  ],
])("behind another user's edit, %s", (_, own, remote, cells, styles) => {
  // The style number 1 in `colour` is an index into this list, so the entry has to exist before
  // either edit is applied. Putting it into the shared starting workbook keeps it out of both
  // bundles.
  const format: EditInstruction = {
    t: SheetOp.InsertElement,
    path: ["styleSheet", "cellXfs", "xf", 1],
    content: { applyFont: true },
  };
  const before = unwrap(applyBundle(workbookOf({ Data: { cells: CELLS } }), { bundle: [format] })).model;
  const edit = new UnconfirmedEdit(before, unwrap(applyBundle(before, { bundle: [own] })));
  const theirs = { bundle: throughJson([remote]) };
  const { applied } = edit.makeBehind([reasonOf(before, theirs)], unwrap(applyBundle(before, theirs)).model);
  const { model, cmd } = applied!;
  const { sheetData } = model.worksheet[0]!;
  expect(cellTextsOf(model)).toEqual(cells);
  // Looks at the first three rows of column A and no further, so a row pushed down to the fourth
  // place doesn't show up in the string.
  expect([0, 1, 2].map((row) => sheetData.styleAt(row, 0) ?? ".").join("")).toBe(styles);
  // For a new edit the constructor notes on the steps it keeps which cells differ from the
  // workbook before. That note serves rebasing and must not get into the command that is applied.
  expect(JSON.stringify(cmd)).not.toContain('"changes"');
});

test.each<[string, ShiftAxis, string, string]>([
  ["1:1", ShiftAxis.Y, "#REF!-A1", "=A1-A2"],
  ["2:2", ShiftAxis.Y, "A1-#REF!", "=A1-A2"],
])("formulas are whole again where another user has kept %s from being deleted", (range, md, broken, formula) => {
  const before = workbookOf({ Data: { cells: { A1: 1, A2: 2, A3: "=A1-A2" } } });
  const deletion = unwrap(applyBundle(before, { bundle: [{ t: SheetOp.DeleteCells, path: pathOf(range), md }] }));
  // Deleting either of the first two rows moves the formula from A3 to A2, so one address serves
  // both cases. Without row 1, A1-A2 becomes #REF!-A1, since the old A2 is now A1.
  const result = { A2: { t: "e", f: { v_: broken }, v: { v_: "#REF!" } } } as const;
  // The constructor recognises a calculation by sideEffect on every step, and handles its sparse
  // cell writes as results instead of as something a user typed.
  const results = write("A2", result, { sparse: true, sideEffect: true });
  const calculation = unwrap(applyBundle(deletion.model, { bundle: [results] }));
  // Writes into both rows, so whichever of them a case deletes holds something new from the other
  // user.
  const theirs = { bundle: [write("B1:B2", { B1: 7, B2: 8 })] };
  let { model } = unwrap(applyBundle(before, theirs));
  let reasons: readonly Reason[] = [reasonOf(before, theirs)];
  // The calculation was made on the workbook that the deletion led to, so it has to come second
  // and meet the other edit as the deletion has left it.
  for (const edit of [new UnconfirmedEdit(before, deletion), new UnconfirmedEdit(deletion.model, calculation)]) {
    const made = edit.makeBehind(reasons, model);
    // A refused deletion has no applied model. The workbook then stays as it was, while the
    // returned reasons still tell the calculation that the deletion is gone.
    [model, reasons] = [made.applied?.model ?? model, made.reasons];
  }
  expect(cellTextsOf(model)).toEqual({ A1: 1, A2: 2, A3: formula, B1: 7, B2: 8 });
});

/**
 * A cell of type "s" holds an index into the shared strings, not the text itself. Index 0 means
 * another text as soon as someone inserts a string at the front.
 */
const text = { A1: { t: "s", v: { v_: "0" } } } as const;

// Covers three places where an instruction can carry such an index: the rows of a write, the rows
// of an insertion, and the whole sheet inside rollbackData.
test.each<[string, EditInstruction]>([
  ["typed", write("A1", text)],
  ["inserted", { t: SheetOp.InsertCells, path: pathOf("A1"), md: ShiftAxis.Y, rows: storeOf(text) }],
  [
    "brought back",
    {
      t: SheetOp.AddWorksheet,
      path: [0],
      name: "Old",
      rollbackData: { content: workbookOf({ Old: { cells: text } }).worksheet[0]! },
    },
  ],
])("a text that was %s in a page that is closed stays the same when others add some", (_, step) => {
  const add = (content: string): EditInstruction => ({ t: SheetOp.InsertElement, path: ["sst", "si", 0], content });
  const before = workbookOf({ Data: {} });
  const edit = new UnconfirmedEdit(before, unwrap(applyBundle(before, { bundle: throughJson([add("own"), step]) })));
  // Both bundles insert their string at index 0 and point a cell at 0. An index taken over
  // unchanged would make A1 read "theirs" or B1 read "own".
  const theirs = { bundle: [add("theirs"), write("B1", { B1: text.A1 })] };
  const { applied } = edit.makeBehind([reasonOf(before, theirs)], unwrap(applyBundle(before, theirs)).model);
  expect(cellTextsOf(applied!.model).A1).toBe("own");
});

// The first of the others' edits changes where the item belongs, the second changes one of its
// properties. The deletion thus meets an item that differs from the one it was made for.
test.each<[string, ModelPath, EditInstruction, string, unknown]>([
  [
    "name",
    ["workbook", "definedNames", "definedName"],
    { t: SheetOp.AddWorksheet, path: [0], name: "New" },
    "comment",
    "new",
  ],
  ["note", ["worksheet", 0, "comments", "commentList", "comment"], insertRow, "shapeId", 5],
])("a %s that others have kept from being deleted isn't there twice after undo", (_, list, move, prop, v) => {
  const before = workbookOf(
    { Data: { comments: { commentList: { comment: [{ ref: "A1" }] } } } },
    { definedNames: { definedName: [{ name: "Rate", localSheetId: 0, v_: "1" }] } },
  );
  const deletion = unwrap(applyBundle(before, { bundle: [{ t: SheetOp.DeleteElement, path: [...list, 0] }] }));
  const step = new WorkbookEdit(before, deletion);
  let model = before;
  // Each reason is taken from the workbook just before its own instruction, so `model` has to move
  // on only after reasonOf has read it.
  const others = [move, { t: SheetOp.UpdateElement, path: [...list, 0], prop, v } as const].map((instruction) => {
    const reason = reasonOf(model, { bundle: [instruction] });
    model = unwrap(applyBundle(model, { bundle: [instruction] })).model;
    return reason;
  });
  const { applied, reasons } = new UnconfirmedEdit(before, deletion).makeBehind(others, model);
  // The undo step learns of the others' edits as they are behind the deletion. Given the original
  // reasons, it would not hear that the item was kept, and could insert a second one.
  for (const reason of reasons) step.transformBy(reason);
  expect(valueAt(unwrap(step.takeBack(applied!.model)).model, list)).toHaveLength(1);
});

// B is deleted at index 1. The sheet added in front makes that place 2, and taking this sheet back
// makes it 1 again, so undo has to follow both shifts to put B between A and C.
test("a sheet comes back to its place when another user has taken back one that was added before the deletion was sent", () => {
  const model = workbookOf({ A: {}, B: {}, C: {} });
  const [own, other] = [new SharingUser(model), new SharingUser(model)];
  own.edit([{ t: SheetOp.DeleteWorksheet, path: [1] }]);
  other.edit([insertRow]);
  other.replay("undo");
  other.replay("redo");
  other.edit([{ t: SheetOp.AddWorksheet, path: [0], name: "New" }]);
  other.sendTo([own]);
  own.sendTo([other]);
  other.replay("undo");
  other.sendTo([own]);
  own.replay("undo");
  expect(own.model.workbook.sheets.sheet.map(({ name }) => name)).toEqual(["A", "B", "C"]);
});

// The note and the thread are tied by the value "t", the uid of the one and the id of the other.
// The thread is inserted with A1 as its own ref, so it has to be changed too when the note goes to
// B2.
test("a note that another user has moved takes along the thread that is made of it", () => {
  const before = workbookOf({ Data: { comments: { commentList: { comment: [{ ref: "A1" }] } } } });
  const note = ["worksheet", 0, "comments", "commentList", "comment", 0];
  const thread = ["worksheet", 0, "threadedComments", "threadedComment", 0];
  const bundle: EditInstruction[] = [
    { t: SheetOp.InsertElement, path: thread, content: { id: "t", ref: "A1" } },
    { t: SheetOp.UpdateElement, path: note, prop: "uid", v: "t" },
  ];
  const theirs = { bundle: [{ t: SheetOp.UpdateElement, path: note, prop: "ref", v: "B2" } as const] };
  const edit = new UnconfirmedEdit(before, unwrap(applyBundle(before, { bundle })));
  const { applied } = edit.makeBehind([reasonOf(before, theirs)], unwrap(applyBundle(before, theirs)).model);
  expect(valueAt(applied!.model, [...thread, "ref"])).toBe("B2");
});

// Relative references move with the row from 1 to 3 while $B$1 stays. The unclosed SUM stands for
// a formula still being typed, which has to be followed although it is incomplete.
test.each([
  ["", ""],
  ["B1*$B$1", "B3*$B$1"],
  ["SUM(B1", "SUM(B3"],
])("a cell editor with %j goes with its sorted row", (formula, after) => {
  const reason = reasonOf(workbookOf({ Data: { cells: CELLS } }), { bundle: throughJson([sort]) });
  expect(followCell({ cell: [0, 0, 0], formula }, [reason])).toEqual({ cell: [0, 2, 0], formula: after });
});

test.each<[string, EditInstruction, string]>([
  ["moves its cells", insertRow, "=Plan!A3"],
  [
    "names it",
    { t: SheetOp.UpdateElement, path: ["workbook", "sheets", "sheet", 0], prop: "name", v: "Old" },
    "=Old!A2",
  ],
  ["deletes it", { t: SheetOp.DeleteWorksheet, path: [0] }, "=#REF!"],
])("formulas follow a sheet that gets a new name while another user %s", (_, theirs, formula) => {
  const before = workbookOf({ Data: { cells: CELLS }, B: { cells: { B1: "=Data!A2" } } });
  // The formula uses the name Plan one instruction before the sheet gets it, so the reference has
  // to be understood from the bundle as a whole. The path is replaced because `write` gives no
  // sheet index, and this cell is on the second sheet.
  const bundle: EditInstruction[] = [
    { ...write("B1", { B1: "=Plan!A2" }), path: pathOf("B1", 1) } as EditInstruction,
    { t: SheetOp.UpdateElement, path: ["workbook", "sheets", "sheet", 0], prop: "name", v: "Plan" },
  ];
  const edit = new UnconfirmedEdit(before, unwrap(applyBundle(before, { bundle })));
  const model = unwrap(applyBundle(before, { bundle: [theirs] })).model;
  const { applied } = edit.makeBehind([reasonOf(before, { bundle: [theirs] })], model);
  // The sheet with the formula is the last one in each case: index 1 normally, and 0 once the
  // first sheet is deleted.
  expect(cellTextsOf((applied ?? { model }).model, model.worksheet.length - 1).B1).toBe(formula);
});

const FILTER = ["worksheet", 0, "autoFilter"];

test.each<[string, EditInstruction]>([
  ["lets it hide rows", { t: SheetOp.InsertElement, path: [...FILTER, "filterColumn", 0], content: { colId: 0 } }],
  ["sorts by it", { t: SheetOp.UpdateElement, path: FILTER, prop: "sortState", v: { ref: "A2:A9" } }],
])("a filter goes whole or stays whole when one user takes it away and another one %s", (_, change) => {
  const before = workbookOf({ Data: { autoFilter: { ref: "A1:A9", filterColumn: [] } } });
  // An update without a value clears the property, and a filter without a ref is no filter.
  const removal: EditInstruction = { t: SheetOp.UpdateElement, path: FILTER, prop: "ref" };
  // Runs the same pair in both roles. The edit that came first decides: a change keeps the whole
  // filter against a later removal, and a removal leaves neither columns nor sorting behind from a
  // later change.
  const filters = [
    [removal, change],
    [change, removal],
  ].map(([own, theirs]) => {
    const edit = new UnconfirmedEdit(before, unwrap(applyBundle(before, { bundle: [own!] })));
    const { model } = unwrap(applyBundle(before, { bundle: [theirs!] }));
    const { applied } = edit.makeBehind([reasonOf(before, { bundle: [theirs!] })], model);
    const { ref, filterColumn, sortState } = (applied?.model ?? model).worksheet[0]!.autoFilter;
    return [ref, filterColumn.length > 0 || !!sortState?.ref];
  });
  expect(filters).toEqual([
    ["A1:A9", true],
    [undefined, false],
  ]);
});

test("a new filter and its hidden name mean the same cells behind another user's cut", () => {
  const before = workbookOf({ Data: { cells: CELLS } });
  const name = { name: "_xlnm._FilterDatabase", localSheetId: 0, v_: "Data!$A$1:$A$3" };
  const bundle: EditInstruction[] = [
    { t: SheetOp.UpdateElement, path: FILTER, prop: "ref", v: "A1:A3" },
    { t: SheetOp.InsertElement, path: ["workbook", "definedNames", "definedName", 0], content: name },
  ];
  // Moves the last cell of the filtered range away. A reference that followed the cut would no
  // longer end at A3, so comparing both together catches one of them moving without the other.
  const cut = write("A5", { A5: 3 }, { cutOptions: { srcPath: pathOf("A3"), dstPath: pathOf("A5") } });
  const edit = new UnconfirmedEdit(before, unwrap(applyBundle(before, { bundle })));
  const { model } = unwrap(applyBundle(before, { bundle: [cut] }));
  const { workbook, worksheet } = edit.makeBehind([reasonOf(before, { bundle: [cut] })], model).applied!.model;
  expect([worksheet[0]!.autoFilter.ref, workbook.definedNames.definedName[0]!.v_]).toEqual(["A1:A3", "Data!$A$1:$A$3"]);
});
