/*
 * Checks that an edit can be taken back after another user has changed the same workbook, and that
 * whatever names cells still points to the right ones. Each test opens a workbook, makes edits
 * with runOperation, gives them to a SharedWorkbook under the user numbers 0 and 1, and lets
 * replay undo or redo them. The outcome is compared with a workbook opened afresh in the expected
 * layout, or with the starting model or text. Edits passed to commit are made on the current
 * shared model, those passed to commitAtOnce both on the same earlier one.
 */
import { rangeOf, ShiftAxis } from "@zorvy/ranges";
import {
  deleteCells,
  deleteColumns,
  deleteRows,
  deleteSheet,
  type InstructionContext,
  insertColumns,
  insertRows,
  mergeSelections,
  renameSheet,
  writeCellText,
} from "@zorvy/sheet-operations";
import {
  at,
  cellAt,
  contentsOf,
  differenceOf,
  edit,
  everyPlace,
  type Layout,
  openSheet,
  runOperation,
} from "@zorvy/sheet-operations/testing";
import { openWorkbook } from "@zorvy/workbook/testing";
import { expect, test } from "vitest";
import { summarizeEdit } from "../history/summarizeEdit.ts";
import { SharedWorkbook } from "../testing/SharedWorkbook.ts";

type Operation = (context: InstructionContext) => unknown;

/**
 * Pairs what the other user does with the layout that a fresh workbook must have to look the same.
 * Rows and columns are given as first and last index, counted from 0 and both included: rows 1 to
 * 3 are three rows, hence by [3, 0].
 */
const shift: readonly [Operation, Layout][] = [
  [(context) => insertRows(context, 0, 1, 3), { by: [3, 0] }],
  [(context) => insertColumns(context, 0, 0, 1), { by: [0, 2] }],
  [(context) => deleteRows(context, 0, 0, 1), { by: [-2, 0] }],
  [(context) => renameSheet(context, 0, "Q1's plan"), { name: "Q1's plan" }],
];
const own: Readonly<Record<string, Operation>> = {
  "inserted rows": (context) => insertRows(context, 0, 2, 4),
  "inserted columns": (context) => insertColumns(context, 0, 2),
  "deleted rows": (context) => deleteRows(context, 0, 2, 3),
  "deleted cells": (context) => deleteCells(context, [0, 31, 2, 32, 12], ShiftAxis.Y),
  "a new name": (context) => renameSheet(context, 1, "Beside"),
  "a deleted sheet": (context) => deleteSheet(context, 1),
};

// Crosses each own change with each remote one, which gives 6 × 4 = 24 cases. The layout stands
// before the operation in the tuple because %j prints the second value in the title.
test.each(Object.keys(own).flatMap((name) => shift.map(([remote, layout]) => [name, layout, remote] as const)))(
  "undoing %s behind another user's change leaves every place on its cells: %j",
  async (name, layout, remote) => {
    const shared = new SharedWorkbook(await openWorkbook(everyPlace()));
    // User 0 makes his own change first and user 1 follows on the model that results, so the undo
    // below has to reach behind a later edit.
    for (const [user, operate] of [own[name]!, remote].entries())
      shared.commit(user, runOperation(shared.model, operate)!);
    shared.replay(0, "undo");
    // Just the other user's change may be left, so the expected workbook is built with his layout
    // alone.
    const expected = await openWorkbook(everyPlace(layout));
    expect(differenceOf(shared.model, expected, /^count$/)).toBeUndefined();
  },
);

test("who undoes a sheet's new name is refused once another user has named it, and every place goes on to name it", async () => {
  const shared = new SharedWorkbook(await openWorkbook(everyPlace()));
  for (const [user, name] of ["Plan", "Fact"].entries())
    shared.commit(user, runOperation(shared.model, (context) => renameSheet(context, 0, name))!);
  // The first pass is user 0's undo: the sheet stays "Fact" and the undo is refused. The second is
  // user 1's, which succeeds and gives "Plan". The refused list keeps its one entry, but its
  // summary is made against the current model, so its name changes from "Fact" to "Plan" while
  // newName remains "Data".
  for (const [user, name] of ["Fact", "Plan"].entries()) {
    shared.replay(user, "undo");
    expect(shared.refused.map((edit) => summarizeEdit(edit, shared.model))).toEqual([
      { thing: "sheet", act: "renamed", way: "undo", name, newName: "Data" },
    ]);
    expect(differenceOf(shared.model, await openWorkbook(everyPlace({ name })), /^count$/)).toBeUndefined();
  }
});

test("who can't redo a merging, as another user's text has come up below it, hears which cells it was", async () => {
  const model = await openSheet("");
  // Both edits are made on the same model, so the typing knows nothing of the merging that would
  // cover B17.
  const merging = runOperation(model, (context) => mergeSelections(context, 0, [rangeOf(at("A17:C17"))]))!;
  const typing = runOperation(model, (context) => writeCellText(context, cellAt("B17"), "88"))!;
  const shared = new SharedWorkbook(model);
  shared.commitAtOnce(0, merging, typing);
  shared.replay(0, "undo");
  // Undoing the merge has left 88 standing in B17, and merging A17:C17 again would hide it, so the
  // redo is refused.
  shared.replay(0, "redo");
  expect(shared.refused.map((edit) => summarizeEdit(edit, shared.model))).toEqual([
    { thing: "cells", act: "merged", way: "redo", range: at("A17:C17") },
  ]);
});

const deletesRows =
  (first: number, last: number): Operation =>
  (context) =>
    deleteRows(context, 0, first, last);
const deletesColumns =
  (first: number, last: number): Operation =>
  (context) =>
    deleteColumns(context, 0, first, last);
type By = Layout["by"];

// Each operation carries its own shift, and the last entry is the shift of both together. Rows
// deleted by both count once: rows 0 to 1 and 1 to 3 make four, not five. Rows inserted among
// deleted ones survive: -3 + 2 = -1.
test.each<[string, readonly [Operation, By], readonly [Operation, By], By]>([
  ["delete some of the same rows", [deletesRows(0, 1), [-2, 0]], [deletesRows(1, 3), [-3, 0]], [-4, 0]],
  ["delete rows, and more around them", [deletesRows(1, 2), [-2, 0]], [deletesRows(0, 3), [-4, 0]], [-4, 0]],
  ["delete some of the same columns", [deletesColumns(0, 1), [0, -2]], [deletesColumns(1, 2), [0, -2]], [0, -3]],
  [
    "delete rows, and insert some among them",
    [deletesRows(0, 2), [-3, 0]],
    [(context) => insertRows(context, 0, 1, 2), [2, 0]],
    [-1, 0],
  ],
])("every place is on its cells when two users %s, and when one or both take that back", async (_, one, other, by) => {
  const model = await openWorkbook(everyPlace());
  const edits = [one, other].map(([operate]) => runOperation(model, operate)!);
  const differenceFrom = async (by: By, shared: SharedWorkbook) =>
    differenceOf(shared.model, await openWorkbook(everyPlace({ by })), /^count$/);
  // Runs through both orders of arrival and, for each, both orders of undoing.
  for (const [first, undone] of [
    [0, 0],
    [0, 1],
    [1, 0],
    [1, 1],
  ] as const) {
    const shared = new SharedWorkbook(model);
    shared.commitAtOnce(first, edits[first]!, edits[1 - first]!);
    const differences = [await differenceFrom(by, shared)];
    // After the first undo the shift of the other user's operation alone must be left, and after
    // the second none.
    for (const [user, left] of [
      [undone, [one, other][1 - undone]![1]],
      [1 - undone, [0, 0]],
    ] as const) {
      shared.replay(user, "undo");
      differences.push(await differenceFrom(left, shared));
    }
    expect(differences, `${first} comes first, ${undone} takes his back first`).toEqual([
      undefined,
      undefined,
      undefined,
    ]);
  }
});

/** What has no cells of its own, and may end beside those that it lay over. */
const OVER_CELLS = /^(count|drawing|legacyDrawing|controls|oleObjects|scenarios)$/;

// The second operation counts its lines after the first has been carried out. Its index is the
// lower one in each pair, so it still means the same line as at the start.
test.each<[string, Operation, Operation]>([
  ["first rows", deletesRows(4, 4), deletesRows(0, 0)],
  ["first rows with rules", deletesRows(5, 5), deletesRows(3, 3)],
  ["last rows", deletesRows(8, 8), deletesRows(6, 6)],
  ["last columns", deletesColumns(6, 6), deletesColumns(1, 1)],
])(
  "every place has got its %s back once two users have taken back what they have deleted in turn",
  async (_, ...operations) => {
    const model = await openWorkbook(everyPlace());
    for (const order of [
      [0, 1],
      [1, 0],
    ]) {
      const shared = new SharedWorkbook(model);
      for (const [user, operate] of operations.entries()) shared.commit(user, runOperation(shared.model, operate)!);
      for (const user of order) shared.replay(user, "undo");
      expect(differenceOf(shared.model, model, OVER_CELLS), `${order}`).toBeUndefined();
    }
  },
);

// H9 lies beyond the deleted lines, which go no further than index 4, so the formula's own cell
// survives. Its ranges lose a line at the start, at the end or before them; without column A,
// A2:A5 is gone altogether and has to be named anew by the undo.
test("a formula names the same ranges again once two users have taken back what they have deleted of them", async () => {
  const formula = "=SUM(A2:A5)+A5+A2+SUM(B2:B5)";
  const model = edit(await openSheet(""), (context) => writeCellText(context, cellAt("H9"), formula));
  for (const remove of [deletesRows, deletesColumns])
    for (const one of [0, 1, 4])
      for (const other of [0, 1, 3])
        for (const last of [0, 1]) {
          // The second index applies to what the first deletion has left: after row 0 is gone,
          // index 3 is the old row 5, the end of A2:A5.
          const shared = new SharedWorkbook(model);
          for (const [user, line] of [one, other].entries())
            shared.commit(user, runOperation(shared.model, remove(line, line))!);
          for (const user of [1 - last, last]) shared.replay(user, "undo");
          expect(contentsOf(shared.model, "H9"), `${remove.name} ${one}, ${other}, ${last}`).toEqual([formula]);
        }
});
