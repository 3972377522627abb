/*
 * Checks what is told of an edit that was refused: the thing, the act, and the place or name. The
 * first table has no steps of other users in between, so the edit alone decides. The second keeps
 * one typed cell and varies what others have done since, which decides its place and the cause.
 * Both match only the properties that a case lists, so further ones in a summary go unnoticed.
 */
import { type EditInstruction, SheetOp } from "@zorvy/instructions";
import { workbookOf } from "@zorvy/instructions/testing";
import { type Range, ShiftAxis } from "@zorvy/ranges";
import { expect, test } from "vitest";
import { summarizeEdit } from "./summarizeEdit.ts";

/**
 * Rows and columns count from 0 and -1 leaves a side open, so this is the whole fourth row.
 */
const ROW: Range = [3, -1, 3, -1];
/**
 * This sort takes row 0 to row 3, so a deletion of row 3 after it is traced back to row 0.
 */
const sorting: EditInstruction = { t: SheetOp.UpdateCells, path: [0, 0, 0, 6, 2], rows: [], movedRows: [[0, 3]] };
const insertion: EditInstruction = { t: SheetOp.InsertCells, path: [0, ...ROW], md: ShiftAxis.Y };
const deletion: EditInstruction = { ...insertion, t: SheetOp.DeleteCells };
/**
 * With byFilter added, the same step is told as a change of the filter instead of the cells.
 */
const hidden = { t: SheetOp.UpdateRows, path: [0, ...ROW], props: [["hidden", true]] } as const;
/**
 * Without a value the property is taken away, which is told as deleted for a filter.
 */
const setSheet = (prop: string, v?: unknown): EditInstruction => ({
  t: SheetOp.UpdateElement,
  path: ["worksheet", 0],
  prop,
  v,
});
const unnamed: EditInstruction = { t: SheetOp.DeleteElement, path: ["workbook", "definedNames", "definedName", 0] };
const CONDITIONS = ["worksheet", 0, "tableParts", "tablePart", 0, "table", "autoFilter", "filterColumn", 0];
const merge: EditInstruction = {
  t: SheetOp.InsertElement,
  path: ["worksheet", 0, "mergeCells", "mergeCell", 0],
  content: { ref: "A1:B2" },
};

// With undo, added and deleted change places, while sorted has no opposite and stays. Where a
// blank row is inserted at 1 first, the deleted row 3 is traced back over it to row 2.
test.each<[string, "new" | "undo" | "redo", EditInstruction[], object]>([
  [
    "a deleted row that goes back to its place first",
    "redo",
    [sorting, deletion],
    { act: "deleted", range: [0, 0, -1, 0, -1] },
  ],
  [
    "an inserted row that goes back to its place first",
    "undo",
    [sorting, deletion],
    { act: "added", range: [0, 0, -1, 0, -1] },
  ],
  [
    "all rows of a table that were deleted, but for a blank one",
    "new",
    [{ ...insertion, path: [0, 1, -1, 1, -1] }, deletion],
    { act: "deleted", range: [0, 2, -1, 2, -1] },
  ],
  [
    "all rows of a table that come back",
    "undo",
    [{ ...insertion, path: [0, 2, -1, 3, -1] }, deletion],
    { act: "deleted", range: [0, 2, -1, 3, -1] },
  ],
  [
    "rows that were deleted without those that a filter hides between them",
    "new",
    [deletion, { ...deletion, path: [0, 1, -1, 1, -1] }],
    { act: "deleted", range: [0, 1, -1, 3, -1] },
  ],
  ["sorted rows", "undo", [sorting], { thing: "cells", act: "sorted" }],
  [
    "a filter that was taken away with its name",
    "new",
    [setSheet("autoFilter"), unnamed],
    { thing: "filter", act: "deleted" },
  ],
  [
    "what a table's filter was to let through",
    "new",
    [{ t: SheetOp.InsertElement, path: CONDITIONS, content: { colId: 1 } }],
    { thing: "filter", act: "changed" },
  ],
  ["a filter that was asked again", "undo", [{ ...hidden, byFilter: true }], { thing: "filter", act: "changed" }],
  ["rows that the user has hidden", "redo", [hidden], { thing: "cells", act: "changed", range: [0, ...ROW] }],
  ["merged cells", "new", [merge], { thing: "cells", act: "merged", range: [0, 0, 0, 1, 1] }],
  [
    "a sheet's own settings",
    "new",
    [setSheet("sheetProtection", {})],
    { thing: "sheet", act: "changed", name: "Plan" },
  ],
])("says of %s what was refused", (_, way, steps, summary) => {
  const edit = { way, steps, names: ["Plan"], since: [] };
  expect(summarizeEdit(edit, workbookOf({ Plan: {} }))).toMatchObject(summary);
});

test.each<[string, EditInstruction, object]>([
  ["moved it up", { ...deletion, path: [0, 0, -1, 0, -1] }, { range: [0, 2, 1, 2, 1] }],
  ["deleted it", deletion, { range: undefined, cause: "deleted" }],
  ["written there", { t: SheetOp.UpdateCells, path: [0, 0, 0, 4, 4], rows: [] }, { cause: "replaced" }],
  ["merged it", merge, { cause: "merged" }],
])(
  "names a cell where it is, if it is anywhere, and why it isn't changed, once others have %s",
  (what, step, expected) => {
    // This is B4. It moves to row 2 when row 0 is deleted, and has no place left when row 3 is.
    const typed: EditInstruction = { t: SheetOp.UpdateCells, path: [0, 3, 1, 3, 1], rows: [] };
    const edit = { way: "new", steps: [typed], names: ["Plan"], since: [step] } as const;
    // The cause is read from the merges in the workbook, not from the step alone. A1:B4 covers B4
    // without starting there. The title of the case picks it, so both have to change together.
    const mergeCells = { mergeCell: what === "merged it" ? [{ ref: "A1:B4" }] : [] };
    expect(summarizeEdit(edit, workbookOf({ Plan: { mergeCells } }))).toMatchObject(expected);
  },
);
