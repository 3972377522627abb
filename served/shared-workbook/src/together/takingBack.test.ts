/*
 * Checks that undoing a deletion restores what was deleted together with what another user did
 * there meanwhile. One table holds deletions and one holds edits, and all of them reach cell C6 of
 * the first sheet, so any pair of them meets. An operation is run on a model, and its result is
 * committed to a SharedWorkbook for user 0 or 1, either at once with another result from the same
 * model or after it. Replay then undoes or redoes the next step of that user alone. Where whole
 * models are compared, contentOf first removes differences that don't count.
 */
import { ShiftAxis } from "@zorvy/ranges";
import {
  addCommentFromAuthor,
  addSheet,
  deleteCells,
  deleteColumns,
  deleteRows,
  deleteSheet,
  type InstructionContext,
  mergeSelections,
  saveValidation,
  setCellValues,
  setColumnWidth,
  setFont,
  setHyperlink,
  setNote,
  setRowHeight,
} from "@zorvy/sheet-operations";
import { at, cellAt, edit, openSheet, runOperation } from "@zorvy/sheet-operations/testing";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { expect, test } from "vitest";
import { SharedWorkbook } from "../testing/SharedWorkbook.ts";

type Operation = (context: InstructionContext) => unknown;

/**
 * Indices count from 0, so column 2 is C, row 5 is the sheet's row 6, and columns 1 to 3 are B to
 * D. Each entry takes C6 away; a new one has to do so too, or it no longer meets the edits below.
 */
const deletions: Readonly<Record<string, Operation>> = {
  "a column": (context) => deleteColumns(context, 0, 2),
  "several columns": (context) => deleteColumns(context, 0, 1, 3),
  "a row": (context) => deleteRows(context, 0, 5),
  "cells, and moves others up": (context) => deleteCells(context, at("C5:C6"), ShiftAxis.Y),
  "cells, and moves others left": (context) => deleteCells(context, at("C5:C6"), ShiftAxis.X),
  "the sheet": (context) => deleteSheet(context, 0),
};
/**
 * Each edit changes C6, its row or its column. The first one also adds formulas that read C6, one
 * in F2 and one on the second sheet, so references from other places have to recover as well.
 */
const edits: Readonly<Record<string, Operation>> = {
  "types a number and formulas": (context) =>
    setCellValues(context, [
      { path: cellAt("C6"), value: 131 },
      { path: cellAt("F2"), value: { formula: "=SUM(C2:C6)" } },
      { path: [1, 0, 0], value: { formula: "=Data!C6" } },
    ]),
  "types a text": (context) => setCellValues(context, [{ path: cellAt("C6"), value: "Total" }]),
  "makes a cell bold": (context) => setFont(context, [at("C6")], { b: true }),
  "merges cells": (context) => mergeSelections(context, 0, [[5, 2, 5, 3]]),
  "sets sizes": (context) => {
    // Both sizes are set in one operation and so are undone as one step: the width lies on column
    // C, which a column deletion removes, and the height on row 6, which a row deletion removes.
    setColumnWidth(context, 0, [2, 2], 30);
    setRowHeight(context, 0, [5, 5], 40);
  },
  "adds a note": (context) => setNote(context, cellAt("C6"), "Why?"),
};

/** With texts and formats in place of their numbers, and without blank cells. */
function contentOf(model: SpreadsheetModel): unknown {
  // The round trip through JSON gives plain data that can be reshaped here without touching the
  // model.
  const { worksheet, workbook, sst, styleSheet } = JSON.parse(JSON.stringify(model));
  const texts = sst.si;
  // The reviver sees inner values before outer ones, so cells have their texts and formats by the
  // time their list is filtered. Indices can't be compared, since two models with equal content
  // may number their texts and formats differently.
  return JSON.parse(JSON.stringify({ workbook, worksheet }), (key, value) => {
    if (value?.t === "s" && value.v) return { ...value, v: texts[value.v.v_] };
    if (key === "s" || key === "style") return styleSheet.cellXfs.xf[value];
    // A cell with a single property, such as its address, counts as blank. An undo may leave one
    // where the start had none, and that must not count as a difference.
    return key === "c" ? value.filter((cell: object) => Object.keys(cell).length > 1) : value;
  });
}

// Pairs all six deletions with all six edits, which gives 36 cases. A new entry in either table is
// tested against the whole other table.
test.each(Object.keys(deletions).flatMap((deletion) => Object.keys(edits).map((edit) => [deletion, edit] as const)))(
  "who deletes %s, and takes that back, gets it as another user has left it who %s meanwhile",
  async (deletion, edit) => {
    const cells = (row: number) => ["A", "B", "C", "D", "E"].map((col) => `<c r="${col}${row}"><v>${row}</v></c>`);
    const rows = [1, 2, 3, 4, 5, 6, 7].map((row) => `<row r="${row}">${cells(row).join("")}</row>`);
    const model = await openSheet(rows.join(""), { sheets: { Other: "<sheetData/>" } });
    // Both run on the same model, so neither knows of the other. The model that the edit alone
    // gives is what must remain once the deletion is undone.
    const [deleted, edited] = [deletions[deletion]!, edits[edit]!].map((operate) => runOperation(model, operate)!);
    const shared = new SharedWorkbook(model);
    shared.commitAtOnce(0, deleted!, edited!);
    shared.replay(0, "undo");
    expect(contentOf(shared.model)).toEqual(contentOf(edited!.model));
    shared.replay(1, "undo");
    expect(contentOf(shared.model)).toEqual(contentOf(model));
  },
);

test.each<[string, string]>([
  ["a row", "adds a note"],
  ["a column", "types a text"],
])(
  "%s is there once when another user's edit has kept it from being deleted, and both take back theirs",
  async (deletion, edit) => {
    const model = await openSheet(`<row r="6"><c r="C6"><v>6</v></c></row>`);
    const [deleted, edited] = [deletions[deletion]!, edits[edit]!].map((operate) => runOperation(model, operate)!);
    for (const order of [
      [0, 1],
      [1, 0],
    ]) {
      const shared = new SharedWorkbook(model);
      // Here user 0 has the edit and user 1 the deletion. Whichever undo comes first, a second
      // copy of the row or column would show up as an extra cell.
      shared.commitAtOnce(0, edited!, deleted!);
      for (const user of order) shared.replay(user, "undo");
      expect(contentOf(shared.model)).toEqual(contentOf(model));
    }
  },
);

test("a sheet comes back with what another user has put there at the same moment, whatever he has taken back since", async () => {
  const model = await openSheet("", { sheets: { Other: "<sheetData/>" } });
  const [edited, deleted] = [edits["adds a note"]!, deletions["the sheet"]!].map((edit) => runOperation(model, edit)!);
  const shared = new SharedWorkbook(model);
  shared.commitAtOnce(0, edited!, deleted!);
  // This gives user 0 a newer step than his note, so his undo takes back the new sheet and leaves
  // the note. The note then has to return with the sheet that user 1 restores.
  shared.commit(0, runOperation(shared.model, (context) => addSheet(context))!);
  shared.replay(0, "undo");
  shared.replay(1, "undo");
  expect(contentOf(shared.model)).toEqual(contentOf(edited!.model));
});

test.each([0, 1])(
  "a sheet that two users delete at once is back when both have undone that, whatever user %i has taken back since",
  async (user) => {
    const model = await openSheet("", { sheets: { Other: "<sheetData/>" } });
    const [first, second] = [0, 1].map(() => runOperation(model, deletions["the sheet"]!)!);
    const shared = new SharedWorkbook(model);
    shared.commitAtOnce(0, first!, second!);
    shared.commit(user, runOperation(shared.model, (context) => addSheet(context))!);
    // For user 0 the undos are his new sheet, user 1's deletion and his own deletion. The redos
    // run the other way: his deletion, user 1's deletion, his new sheet.
    const order = [user, 1 - user, user];
    for (const way of ["undo", "redo", "undo"] as const) {
      for (const next of way === "undo" ? order : order.toReversed()) shared.replay(next, way);
      if (way === "undo") expect(contentOf(shared.model)).toEqual(contentOf(model));
    }
  },
);

test.each<[string, Operation]>([
  ["a note", edits["adds a note"]!],
  ["a thread", (context) => addCommentFromAuthor(context, cellAt("C6"), "Why?")],
  ["a link", (context) => setHyperlink(context, at("C6"), { target: "https://example.com" }, undefined)],
])("%s that its author has taken back doesn't come back with cells that another user deletes", async (_, edit) => {
  const model = await openSheet(`<row r="6"><c r="C6"><v>6</v></c></row>`, { sheets: { Other: "<sheetData/>" } });
  for (const deletion of Object.values(deletions)) {
    const shared = new SharedWorkbook(model);
    // The steps follow each other, so the deletion takes the note, thread or link with it. Its
    // author's undo comes while the cell is gone, and the later undo of the deletion must not
    // restore it from what was removed.
    shared.commit(0, runOperation(shared.model, edit)!);
    shared.commit(1, runOperation(shared.model, deletion)!);
    shared.replay(0, "undo");
    shared.replay(1, "undo");
    const { comments, threadedComments, legacyDrawing, hyperlinks } = shared.model.worksheet[0]!;
    // The shapes are checked along with the lists, so a note whose entry is gone but whose box is
    // still drawn fails too.
    const lists = [comments.commentList.comment, threadedComments.threadedComment, hyperlinks.hyperlink];
    expect([...lists, legacyDrawing.vml.shapes].flat()).toEqual([]);
  }
});

// In the added case, indices 4 to 5 and 5 to 6 are rows 5 to 6 and 6 to 7: both users delete row
// 6, and each also deletes one row of his own.
test.each<[string, Operation, Operation]>([
  ...Object.entries(deletions).map(([what, operate]): [string, Operation, Operation] => [what, operate, operate]),
  ["rows, some of them the same", (context) => deleteRows(context, 0, 4, 5), (context) => deleteRows(context, 0, 5, 6)],
])("what two users have deleted, undone and redone is back once both undo it again: %s", async (_, ...operations) => {
  const rows = [5, 6, 7, 8].map((row) => `<row r="${row}"><c r="C${row}"><v>${row}</v></c></row>`);
  const model = await openSheet(rows.join(""), { sheets: { Other: "<sheetData/>" } });
  for (const order of [
    [0, 1],
    [1, 0],
  ]) {
    const shared = new SharedWorkbook(model);
    // Each user undoes his deletion before the next one starts, so both were made on the full
    // sheet. When both are redone, the second finds cells gone that the first has already taken.
    for (const [user, operate] of operations.entries()) {
      shared.commit(user, runOperation(shared.model, operate)!);
      shared.replay(user, "undo");
    }
    for (const user of [0, 1]) shared.replay(user, "redo");
    // Kept as the goal of the last redos, which must lead back here in either order of users.
    const deleted = contentOf(shared.model);
    for (const user of order) shared.replay(user, "undo");
    expect(contentOf(shared.model)).toEqual(contentOf(model));
    for (const user of order) shared.replay(user, "redo");
    expect(contentOf(shared.model)).toEqual(deleted);
  }
});

test("a list has its former cells again after another user has deleted these twice and taken that back", async () => {
  const list = { id: "", sheetIndex: 0, type: "list", value: ["a"], paths: [at("A2:A3")] } as const;
  const model = edit(await openSheet(""), (context) => saveValidation(context, list));
  const shared = new SharedWorkbook(model);
  const cells = () => shared.model.worksheet[0]!.dataValidations.dataValidation.map(({ sqref }) => `${sqref}`);
  // The id holds the sheet and the former cells of the list, so this widens the existing one to
  // A2:A4 instead of adding a second.
  const change: Operation = (context) => saveValidation(context, { ...list, id: "0-A2:A3", paths: [at("A2:A4")] });
  shared.commit(0, runOperation(model, change)!);
  shared.replay(0, "undo");
  shared.commit(1, runOperation(shared.model, (context) => deleteColumns(context, 0, 0))!);
  // The widening is redone while column A is gone. The column then comes back, goes and comes back
  // again, and both ranges have to survive that: the wide one, and the former one that user 0's
  // last undo needs.
  for (const [user, way] of [
    [0, "redo"],
    [1, "undo"],
    [1, "redo"],
    [1, "undo"],
  ] as const)
    shared.replay(user, way);
  expect(cells()).toEqual(["A2:A4"]);
  shared.replay(0, "undo");
  expect(cells()).toEqual(["A2:A3"]);
});
