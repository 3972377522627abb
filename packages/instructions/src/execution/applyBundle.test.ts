/*
 * Runs instructions through `applyBundle`, mostly by way of `applyAndCheck`, and compares the
 * resulting workbook with short texts: refs joined by spaces, spans such as `2-3:9`, or cells by
 * address. Ranges are written as in a sheet, while paths, `numberAt` and `formulaAt` count rows
 * and columns from 0. Several tests start from a model that their group shares, which works only
 * because applying a bundle leaves the given workbook as it was. Failures are tested separately,
 * by calling `applyBundle` directly and looking at its error.
 */
import { ShiftAxis } from "@zorvy/ranges";
import { unwrap } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { describe, expect, test } from "vitest";
import type { EditInstruction } from "../instruction/EditInstruction.ts";
import { SheetOp } from "../instruction/SheetOp.ts";
import {
  applyAndCheck,
  cellStoreOf,
  cellTextsOf,
  rangePathOf,
  roundTripJson,
  sharedFormulaCells,
  workbookOf,
} from "../testing/workbookOf.ts";
import { applyBundle } from "./applyBundle.ts";

const { X, Y } = ShiftAxis;
/**
 * Leads to the list of links in the first sheet. An index is appended to address one link; without
 * it, the list itself is the target and `prop` is the index.
 */
const LINKS = ["worksheet", 0, "hyperlinks", "hyperlink"];
/**
 * The cell in the last row of the grid is needed by the failure cases below: inserting a row would
 * push it over the edge, so the insertion is refused. The three refs differ, so that a joined text
 * shows which links are left and in which order.
 */
const linked = () =>
  workbookOf({
    Data: { cells: { A1048576: 1 }, hyperlinks: { hyperlink: [{ ref: "A1" }, { ref: "A2" }, { ref: "A3" }] } },
  });
const refsOf = (list: readonly { ref?: string }[]) => list.map(({ ref }) => ref).join(" ");
const columnsOf = (model: SpreadsheetModel) => model.worksheet[0]!.cols.col;

// The instruction names are written out here instead of being taken from `SheetOp`, so a constant
// whose value changes makes this fail. Stored bundles depend on these names, on the property names
// and on the layout of the paths.
test("a bundle that was stored by an earlier version can be applied", () => {
  const stored = `[
    {"t":"ue","path":["worksheet",0,"hyperlinks","hyperlink",0],"prop":"ref","v":"B1"},
    {"t":"ie","path":["worksheet",0,"hyperlinks","hyperlink",0],"content":{"ref":"C1"}},
    {"t":"de","path":["worksheet",0,"hyperlinks","hyperlink",2]},
    {"t":"me","path":["worksheet",0,"hyperlinks","hyperlink",0],"newPath":["worksheet",0,"hyperlinks","hyperlink",2]},
    {"t":"uc","path":[0,4,0,4,0],"rows":[{"r":5,"c":[{"r":"A5","v":{"v_":"7"}}]}]},
    {"t":"dc","path":[0,0,-1,1,-1],"md":"Y"},
    {"t":"ac","path":[0,0,-1,0,-1],"md":"Y"},
    {"t":"ucolp","path":[0,-1,0,-1,0],"props":[["width",9]]},
    {"t":"urowp","path":[0,3,-1,3,-1],"props":[["ht",30]]},
    {"t":"aw","path":[1],"name":"New"},
    {"t":"uwid","path":[1],"newId":0},
    {"t":"dw","path":[0]}]`;
  const model = applyAndCheck(linked(), ...JSON.parse(stored));
  const { hyperlinks, sheetData, cols } = model.worksheet[0]!;
  // The links go from A1 A2 A3 to B1 A2 A3, then C1 B1 A2 A3 by the insertion, C1 B1 A3 by the
  // deletion, and B1 A3 C1 by the move.
  expect([refsOf(hyperlinks.hyperlink), cols.col[0]!.width, sheetData.rowProperties(3)?.ht]).toEqual([
    "B1 A3 C1",
    9,
    30,
  ]);
  // The 7 is written to A5, goes up to A3 when two rows are deleted, and down to A4 when one is
  // inserted, which is row 3 counted from 0. The added sheet is moved to the front and then
  // deleted, so the first sheet is `Data` again.
  expect([model.worksheet.length, sheetData.numberAt(3, 0)]).toEqual([1, 7]);
});

describe("elements", () => {
  // Without `v`, an update removes what `prop` names, be it an item of a list or a whole part of
  // the sheet, whose list then reads as empty. With `merge`, the other attributes stay, so the
  // second link keeps its ref A2. Content may be JSON text, and an index may be a string. The new
  // index of a move is the position in the finished list: moving 0 to 2 gives A2 A3 A1.
  test.each<[EditInstruction, string]>([
    [{ t: SheetOp.UpdateElement, path: [...LINKS, 1], prop: "ref", v: "B2" }, "A1 B2 A3"],
    [{ t: SheetOp.UpdateElement, path: LINKS, prop: "1" }, "A1 A3"],
    [{ t: SheetOp.UpdateElement, path: LINKS, prop: "1", v: { display: "x" }, merge: true }, "A1 A2 A3"],
    [{ t: SheetOp.UpdateElement, path: ["worksheet", 0], prop: "hyperlinks" }, ""],
    [
      { t: SheetOp.UpdateElement, path: ["worksheet", 0], prop: "sheetPr", v: { codeName: "x" }, merge: true },
      "A1 A2 A3",
    ],
    [{ t: SheetOp.InsertElement, path: [...LINKS, 1], content: '{"ref":"C1"}' }, "A1 C1 A2 A3"],
    [{ t: SheetOp.DeleteElement, path: [...LINKS, "0"] }, "A2 A3"],
    [{ t: SheetOp.MoveElement, path: [...LINKS, 0], newPath: [...LINKS, 2] }, "A2 A3 A1"],
  ])("are changed by %j", (instruction, refs) => {
    expect(refsOf(applyAndCheck(linked(), instruction).worksheet[0]!.hyperlinks.hyperlink)).toBe(refs);
  });

  // The copy is made between two writes to A1 of the first sheet. It must hold the 1 of that
  // moment, and not the 2 that the same bundle writes to its source afterwards.
  test("are stored in an instruction as they were when it ran, even if a later one changes them", () => {
    const model = applyAndCheck(
      workbookOf({ Data: {} }),
      { t: SheetOp.UpdateCells, path: rangePathOf("A1"), rows: cellStoreOf({ A1: 1 }) },
      { t: SheetOp.AddWorksheet, path: [1], name: "Copy", copyIndex: 0 },
      { t: SheetOp.UpdateCells, path: rangePathOf("A1"), rows: cellStoreOf({ A1: 2 }) },
    );
    expect([cellTextsOf(model), cellTextsOf(model, 1)]).toEqual([{ A1: 2 }, { A1: 1 }]);
  });

  test("that were appended to the shared strings are only removed by undo if they are unused and last", () => {
    // The content starts with a brace but isn't valid JSON. For shared strings it is kept as text,
    // whereas the links above are read from such content.
    const append = (index: number): EditInstruction => ({
      t: SheetOp.InsertElement,
      path: ["sst", "si", index],
      content: `{${index}`,
    });
    const { model, rollback } = unwrap(applyBundle(linked(), { bundle: [append(0)] }));
    // The cell type `s` means that the value is an index into the shared strings, here the one
    // that was just appended.
    const use: EditInstruction = {
      t: SheetOp.UpdateCells,
      path: rangePathOf("A1"),
      rows: [{ r: 1, c: [{ t: "s", v: { v_: "0" } }] }],
    };
    // The same rollback runs after three different histories. With nothing in between, the string
    // goes away. If a cell refers to it, or another string follows it, it stays, because cells
    // find strings by index and a removal would leave them with a wrong one.
    const undone = [[], [use], [append(1)]].map((since) => [
      ...applyAndCheck(model, ...since, ...rollback.bundle).sst.si,
    ]);
    expect(undone).toEqual([[], ["{0"], ["{0", "{1"]]);
  });
});

// Names that objects inherit, and the `length` of a list, count as not found. Other cases are just
// outside a limit: three links allow the new indexes 0 to 2, B1 isn't in the range A1, and there
// is no second sheet. `DATA` is refused because sheet names are compared without regard to case,
// and `Data` exists.
test.each<[object, string]>([
  [{ t: SheetOp.UpdateElement, path: ["__proto__"], prop: "x", v: 1 }, "not found"],
  [{ t: SheetOp.UpdateElement, path: ["workbook", "constructor", "prototype"], prop: "x", v: 1 }, "not found"],
  [{ t: SheetOp.UpdateElement, path: ["zorvyRichData", "richData"], prop: "__proto__", v: { x: 1 } }, "not found"],
  [{ t: SheetOp.UpdateElement, path: LINKS, prop: "length", v: 0 }, "not found"],
  [{ t: SheetOp.UpdateElement, path: [], prop: "workbook" }, "Cannot convert"],
  [{ t: SheetOp.UpdateElement, path: [...LINKS, 0], prop: "ref", v: 1, merge: true }, "Merge is not possible"],
  [{ t: SheetOp.InsertElement, path: [...LINKS, 9], content: {} }, "Add new element failed"],
  [{ t: SheetOp.InsertElement, path: ["worksheet", 0, "nothing", 0], content: {} }, "parent not found"],
  [{ t: SheetOp.MoveElement, path: [...LINKS, 0], newPath: [...LINKS, 3] }, "newIndex is invalid"],
  [{ t: SheetOp.UpdateCells, path: rangePathOf("A1"), rows: cellStoreOf({ B1: 1 }) }, "Failed to update cells"],
  [{ t: SheetOp.UpdateCells, path: rangePathOf("A1", 1), rows: [] }, "Failed to update cells"],
  [{ t: SheetOp.InsertCells, path: rangePathOf("1:1"), md: Y }, "Failed to add cells"],
  [{ t: SheetOp.DeleteCells, path: rangePathOf("1:1"), md: X }, "Failed to delete cells"],
  [{ t: SheetOp.AddWorksheet, path: [0], name: "Copy", copyIndex: 0 }, "Copy index is invalid"],
  [{ t: SheetOp.AddWorksheet, path: [0], name: "DATA" }, "name is invalid"],
  [{ t: SheetOp.DeleteWorksheet, path: [0] }, "Cannot delete the last worksheet"],
  [{ t: "spe", path: [0] }, "not supported"],
])("%j makes its bundle fail without any changes", (instruction, message) => {
  const model = linked();
  const before = roundTripJson(model);
  // A valid write comes first, so the failure happens when the draft has already changed. The
  // comparison with the JSON from before shows that this write doesn't reach the given model
  // either.
  const bundle = [
    { t: SheetOp.UpdateCells, path: rangePathOf("A1"), rows: cellStoreOf({ A1: 5 }) },
    instruction,
  ] as EditInstruction[];
  expect(applyBundle(model, { bundle })).toMatchObject({ error: { message: expect.stringContaining(message) } });
  expect(roundTripJson(model)).toEqual(before);
});

describe("cells", () => {
  // The row leaves out B1 and has C1 without a value. These are the two cells that sparse and full
  // writes treat differently.
  const rows = [{ r: 1, ht: 30, c: [{ r: "A1", v: { v_: "7" } }, { r: "C1" }, { r: "D1", v: { v_: "8" } }] }];
  const model = workbookOf({
    Data: {
      sheetData: { row: [{ r: 1, hidden: true, c: [{ v: { v_: "1" } }, { v: { v_: "2" } }, { v: { v_: "3" } }, {}] }] },
      mergeCells: { mergeCell: [{ ref: "A5:B5" }, { ref: "A6:B6" }] },
    },
  });

  // A full write replaces the range: B1 disappears and C1 stays as an empty cell, listed as 0. A
  // sparse write leaves B1 at 2 because it isn't mentioned, and clears C1 because it is.
  test.each([
    [false, { A1: 7, C1: 0, D1: 8 }],
    [true, { A1: 7, B1: 2, D1: 8 }],
  ])("are written, sparse: %s", (sparse, cells) => {
    const merges = { mergedCellsToDelete: [{ ref: "A5:B5" }], mergedCellsToInsert: [{ ref: "A1:A2" }] };
    const next = applyAndCheck(model, { t: SheetOp.UpdateCells, path: rangePathOf("1:2"), rows, sparse, ...merges });
    expect(cellTextsOf(next)).toEqual(cells);
    // Row attributes are merged in both modes: `hidden` was there before, and `ht` comes from the
    // instruction.
    expect(next.worksheet[0]!.sheetData.rowProperties(0)).toEqual({ hidden: true, ht: 30 });
    expect(refsOf(next.worksheet[0]!.mergeCells.mergeCell)).toBe("A6:B6 A1:A2");
  });

  // Overwriting the first cell, or emptying B3 by leaving it out of the written range, ends the
  // sharing, and B2 gets a formula of its own. Writing the same member back to B2 leaves the group
  // whole. The formulas read the same in each case.
  test.each([
    ["B1", { B1: 5 }, { B1: 5, B2: "=A2", B3: "=A3" }, false],
    ["B2:B3", { B2: { s: 0, f: { t: "shared", si: 0, v_: "" } } }, { B1: "=A1", B2: "=A2" }, false],
    ["B2", { B2: { s: 0, f: { t: "shared", si: 0, v_: "" } } }, { B1: "=A1", B2: "=A2", B3: "=A3" }, true],
  ])("keep their shared formula after a write to %s", (range, written, cells, staysShared) => {
    const next = applyAndCheck(workbookOf({ Data: { cells: sharedFormulaCells("B1:B3", "A1") } }), {
      t: SheetOp.UpdateCells,
      path: rangePathOf(range),
      rows: cellStoreOf(written),
    });
    expect(cellTextsOf(next)).toEqual(cells);
    expect(next.worksheet[0]!.sheetData.formulaAt(1, 1)!.t === "shared").toBe(staysShared);
  });

  // The insertion pushes A2:B3 one column to the right, while B1 stays. The formula from B2 is now
  // in C2 and refers to B2, where the cell it used has gone.
  test("get their own formulas if they move away from the first cell of a shared one, as other programs need", () => {
    const next = applyAndCheck(workbookOf({ Data: { cells: sharedFormulaCells("B1:B3", "A1") } }), {
      t: SheetOp.InsertCells,
      path: rangePathOf("A2:A3"),
      md: X,
    });
    expect(cellTextsOf(next)).toEqual({ B1: "=A1", C2: "=B2", C3: "=B3" });
    expect(next.worksheet[0]!.sheetData.formulaAt(1, 2)!.t).toBeUndefined();
  });

  // A cut consists of two instructions: one empties the source, and the other writes the target
  // and carries `cutOptions`, which make formulas follow.
  test("are followed by formulas when they are cut to another sheet", () => {
    const [srcPath, dstPath] = [rangePathOf("A1:A2"), rangePathOf("C5:C6", 1)];
    const next = applyAndCheck(
      workbookOf({
        Data: { cells: { A1: 1, A2: "=A1+B1", ...sharedFormulaCells("D1:D3", "A1") } },
        "Q1 plan": { cells: { A1: "=data!$A$1+C5", C6: "=A1" } },
      }),
      { t: SheetOp.UpdateCells, path: srcPath, rows: [] },
      {
        t: SheetOp.UpdateCells,
        path: dstPath,
        rows: cellStoreOf({ C5: 1, C6: "=A1+B1" }),
        cutOptions: { srcPath, dstPath },
      },
    );
    // D1 and D2 referred to the cut cells and now name the other sheet, in quotes because of the
    // space. D3 refers to A3, which wasn't cut.
    expect(cellTextsOf(next)).toEqual({ D1: "='Q1 plan'!C5", D2: "='Q1 plan'!C6", D3: "=A3" });
    // The sheet name `data` is matched in spite of its case, and the dollar signs are kept. In the
    // moved formula, A1 has moved along and becomes C5, but B1 stayed behind and needs the name of
    // its sheet.
    expect(cellTextsOf(next, 1)).toEqual({ A1: "='Q1 plan'!$C$5+C5", C5: 1, C6: "=C5+Data!B1" });
  });
});

describe("rows and columns", () => {
  // The two records have the same width but are separate, and must stay so: equal neighbours
  // aren't joined by an ordinary change.
  const model = workbookOf({
    Data: {
      cols: {
        col: [
          { min: 2, max: 6, width: 9 },
          { min: 7, max: 7, width: 9 },
        ],
      },
    },
  });

  // `min` and `max` count from 1. Setting A:C creates a record for column 1, which had none, and
  // cuts 2-6 into 2-3 and 4-6. Records left without attributes disappear. The last case inserts
  // only two cells, not whole columns, so nothing moves.
  test.each<[EditInstruction, string]>([
    [{ t: SheetOp.UpdateColumns, path: rangePathOf("A:C"), props: [["width", 4]] }, "1-1:4 2-3:4 4-6:9 7-7:9"],
    [{ t: SheetOp.UpdateColumns, path: rangePathOf("D:XFD"), props: [["width", null]] }, "2-3:9"],
    [{ t: SheetOp.DeleteCells, path: rangePathOf("C:D"), md: X }, "2-4:9 5-5:9"],
    [{ t: SheetOp.DeleteCells, path: rangePathOf("F:H"), md: X }, "2-5:9"],
    [{ t: SheetOp.InsertCells, path: rangePathOf("C:C"), md: X }, "2-7:9 8-8:9"],
    [{ t: SheetOp.InsertCells, path: rangePathOf("B2:B3"), md: X }, "2-6:9 7-7:9"],
  ])("are changed by %j", (instruction, columns) => {
    expect(
      columnsOf(applyAndCheck(model, instruction))
        .map(({ min, max, width }) => `${min}-${max}:${width}`)
        .join(" "),
    ).toBe(columns);
  });

  // Row 2 keeps its height and ends up as row 4. Rows 3 and 4 are hidden and become 5 and 6, of
  // which 6 is deleted. Attributes of the last row don't prevent an insertion, unlike a cell
  // there. The name `__proto__` leaves no trace in the result.
  test("keep their attributes when they are shifted, and get them back from beyond the edge", () => {
    const next = applyAndCheck(
      applyAndCheck(
        model,
        { t: SheetOp.UpdateRows, path: rangePathOf("2:3"), props: [["ht", 20]] },
        { t: SheetOp.UpdateRows, path: rangePathOf("1048576:1048576"), props: [["ht", 5]] },
      ),
      {
        t: SheetOp.UpdateRows,
        path: rangePathOf("3:4"),
        props: [
          ["ht", null],
          ["hidden", true],
          ["__proto__", 1],
        ],
      },
      { t: SheetOp.InsertCells, path: rangePathOf("1:2"), md: Y },
      { t: SheetOp.DeleteCells, path: rangePathOf("6:6"), md: Y },
    );
    expect(next.worksheet[0]!.sheetData.toJSON().row).toEqual([
      { r: 4, ht: 20, c: [] },
      { r: 5, hidden: true, c: [] },
    ]);
  });
});

describe("shifting cells", () => {
  const model = workbookOf({
    Data: {
      cells: {
        A1: 1,
        A2: 2,
        A3: 3,
        ...sharedFormulaCells("B1:B3", "A1*2"),
        ...sharedFormulaCells("C1:C3", "SUM(A$1:A1)", 1),
        D5: { f: { t: "array", ref: "D5:D7", v_: "A1:A3" } },
      },
      mergeCells: { mergeCell: [{ ref: "F1:F2" }, { ref: "G2:H4" }, { ref: "A9:B9" }] },
    },
    Sums: {
      cells: {
        A1: "=SUM( data!A1:A3 ) + A2 + [1]Data!A2 + Data:Sums!A2",
        A2: "=Data!A2",
        A3: { f: { v_: "Data!A2+", validation_: false } },
      },
    },
  });

  // Only references to the sheet `Data` itself change: A2 of the own sheet, of another workbook
  // and of a span of sheets stay. A text that isn't a valid formula is left as it is.
  test("adjusts references, arrays and merged ranges when a row is deleted", () => {
    const next = applyAndCheck(model, { t: SheetOp.DeleteCells, path: rangePathOf("2:2"), md: Y });
    expect(cellTextsOf(next)).toEqual({
      A1: 1,
      A2: 3,
      B1: "=A1*2",
      B2: "=A2*2",
      C1: "=SUM(A$1:A1)",
      C2: "=SUM(A$1:A2)",
      D4: "=A1:A2",
    });
    expect(cellTextsOf(next, 1)).toEqual({
      A1: "=SUM( data!A1:A2 ) + A2 + [1]Data!A2 + Data:Sums!A2",
      A2: "=#REF!",
      A3: "=Data!A2+",
    });
    const { sheetData, mergeCells } = next.worksheet[0]!;
    // The shared formula shrinks to two rows as one of its cells is deleted. The array lies below
    // the deleted row, so it moves up but keeps its three rows.
    expect([sheetData.formulaAt(0, 1)!.ref, sheetData.formulaAt(3, 3)!.ref]).toEqual(["B1:B2", "D4:D6"]);
    // F1:F2 would be left with a single cell and is dropped.
    expect(refsOf(mergeCells.mergeCell)).toBe("G2:H3 A8:B8");
  });

  // Only column A moves down. B1 still refers to A1 but B2 now to A3, so one shared text can't
  // describe both. The merged range A9:B9 would lose its left half to the next row, and is
  // removed.
  test("splits a shared formula whose references would differ, and a merged range that would be torn", () => {
    const next = applyAndCheck(model, { t: SheetOp.InsertCells, path: rangePathOf("A2"), md: Y });
    expect(cellTextsOf(next)).toMatchObject({ A4: 3, B1: "=A1*2", B2: "=A3*2", C3: "=SUM(A$1:A4)", D5: "=A1:A4" });
    expect(refsOf(next.worksheet[0]!.mergeCells.mergeCell)).toBe("F1:F2 G2:H4");
  });

  test("keeps the link from the cells of an array to its first cell", () => {
    const spilt = (value: string) => ({ v: { v_: value }, spillRoot: "B2" });
    const cells = { B2: { f: { t: "array", ref: "B2:B4", v_: "A1:A3" } }, B3: spilt("1"), B4: spilt("2") };
    const { sheetData } = applyAndCheck(workbookOf({ Data: { cells } }), {
      t: SheetOp.InsertCells,
      path: rangePathOf("1:1"),
      md: Y,
    }).worksheet[0]!;
    expect([2, 3, 4].map((row) => sheetData.cell(row, 1)!.spillRoot)).toEqual([undefined, "B3", "B3"]);
  });

  // Moving row 3 to the top is an insertion, a write and a deletion. The first skips the
  // adjustment, and the last adjusts for the whole move: row 3 becomes 1, 1 becomes 2 and 2
  // becomes 3. So `=A1+A3` ends as `=A2+A1`. Adjusting at each step would lose the references to
  // the deleted row.
  test("adjusts formulas once, at the end of moving a row", () => {
    const options = { skipFormulasTransform: true };
    const next = applyAndCheck(
      workbookOf({ Data: { cells: { A1: 1, A2: "=A1+A3", A3: "=A2" } } }),
      { t: SheetOp.InsertCells, path: rangePathOf("1:1"), md: Y, options },
      { t: SheetOp.UpdateCells, path: rangePathOf("1:1"), rows: cellStoreOf({ A1: "=A2" }) },
      {
        t: SheetOp.DeleteCells,
        path: rangePathOf("4:4"),
        md: Y,
        options: { ...options, rowsColumnsMoveData: { srcPath: rangePathOf("3:3"), dstPath: rangePathOf("1:1") } },
      },
    );
    expect(cellTextsOf(next)).toEqual({ A1: "=A3", A2: 1, A3: "=A2+A1" });
  });
});

describe("sheets", () => {
  const model = workbookOf(
    {
      A: {
        sheetPr: { codeName: "First" },
        sheetViews: { sheetView: [{ tabSelected: true }] },
        threadedComments: {
          threadedComment: [
            { id: "{1}", ref: "A1" },
            { id: "{2}", parentId: "{1}" },
          ],
        },
        comments: { authors: { author: [{ v_: "tc={1}" }] }, commentList: { comment: [{ ref: "A1", uid: "{1}" }] } },
      },
      B: { cells: { A1: 1 } },
      C: {},
    },
    {
      sheets: {
        sheet: [
          { name: "A", sheetId: 1 },
          { name: "B", sheetId: 7, state: "hidden" },
          { name: "C", sheetId: 3 },
        ],
      },
      bookViews: { workbookView: [{ firstSheet: 1 }] },
      definedNames: {
        definedName: [
          { name: "b", localSheetId: 1 },
          { name: "c", localSheetId: 2 },
        ],
      },
    },
  );

  // A new sheet gets the highest id plus one, here 8, and a position beyond the end means the end.
  // The active tab follows its sheet; if that is deleted, the next visible one is taken, which is
  // C at index 1 since B is hidden. Names that belong to a sheet follow its index, and go away
  // with it.
  test.each<[EditInstruction, string, number | undefined, number[]]>([
    [{ t: SheetOp.AddWorksheet, path: [10], name: "D" }, "A1 B7 C3 D8", undefined, [1, 2]],
    [{ t: SheetOp.AddWorksheet, path: [0], name: "D" }, "D8 A1 B7 C3", 1, [2, 3]],
    [{ t: SheetOp.DeleteWorksheet, path: [0] }, "B7 C3", 1, [0, 1]],
    [{ t: SheetOp.DeleteWorksheet, path: [1] }, "A1 C3", undefined, [1]],
    [{ t: SheetOp.MoveWorksheet, path: [0], newId: 2 }, "B7 C3 A1", 2, [0, 1]],
  ])("are changed by %j", (instruction, sheets, activeTab, scopes) => {
    const { workbook } = applyAndCheck(model, instruction);
    expect(workbook.sheets.sheet.map(({ name, sheetId }) => `${name}${sheetId}`).join(" ")).toBe(sheets);
    expect(workbook.bookViews!.workbookView[0]!.activeTab).toBe(activeTab);
    expect(workbook.definedNames.definedName.map(({ localSheetId }) => localSheetId)).toEqual(scopes);
  });

  // The id of a thread is repeated in the parent of its reply, the `uid` of the old-style comment
  // and the author `tc=`. All of these must change together, or the copy's comments would no
  // longer belong to each other.
  test("are copied with new comment ids, and without the selection and the name for macros", () => {
    const copy = applyAndCheck(model, { t: SheetOp.AddWorksheet, path: [1], name: "A (2)", copyIndex: 0 })
      .worksheet[1]!;
    const [thread, reply] = copy.threadedComments.threadedComment;
    expect(thread!.id).toMatch(/^\{[0-9A-F-]{36}\}$/);
    expect(reply!.id).not.toBe(thread!.id);
    expect([reply!.parentId, copy.comments.commentList.comment[0]!.uid]).toEqual([thread!.id, thread!.id]);
    expect(copy.comments.authors.author).toEqual([{ v_: `tc=${thread!.id}` }]);
    expect([copy.sheetPr!.codeName, copy.sheetViews.sheetView[0]!.tabSelected]).toEqual([undefined, undefined]);
  });
});
