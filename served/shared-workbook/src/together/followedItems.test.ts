/*
 * Checks edits of two users that meet in a note or a defined name. Both edits are run on one
 * starting model; `makeBehind` then makes the user's own edit again behind the other's, given the
 * other's command as a reason and the model it led to.
 */
import { applyBundle, SheetOp } from "@zorvy/instructions";
import { ShiftAxis } from "@zorvy/ranges";
import { addDefinedName, buildClipboardRange, setNote, updateDefinedName } from "@zorvy/sheet-operations";
import { at, cellAt, openSheet, runOperation } from "@zorvy/sheet-operations/testing";
import { unwrap } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { expect, test } from "vitest";
import { UnconfirmedEdit } from "../history/UnconfirmedEdit.ts";
import { reasonOf } from "../rebasing/Reason.ts";

test("a note that moves to cells which another user shifts meanwhile takes its box along", async () => {
  const { model } = runOperation(await openSheet(), (context) => setNote(context, cellAt("C2"), "Why?"))!;
  const own = runOperation(model, (c) => buildClipboardRange(c, at("B2:C3"), at("F6"), { cut: true }))!;
  // The path reads sheet, top row, left column, bottom row, right column from 0, so D6 and D7 are
  // inserted and push those rows right. The cut brings C2 to G6 and the shift takes it on to H6,
  // hence row 5 and column 7 for the box.
  const shift = { t: SheetOp.InsertCells, path: [0, 5, 3, 6, 3], md: ShiftAxis.X } as const;
  const other = unwrap(applyBundle(model, { bundle: [shift] }));
  const { applied } = new UnconfirmedEdit(model, own).makeBehind([reasonOf(model, other.cmd)], other.model);
  const { comments, legacyDrawing } = applied!.model.worksheet[0]!;
  expect(comments.commentList.comment.map(({ ref }) => ref)).toEqual(["H6"]);
  const boxes = legacyDrawing.vml.shapes.map(({ clientData }) => [clientData!.row!.v_, clientData!.column!.v_]);
  expect(boxes).toEqual([[5, 7]]);
});

test("two users don't give a sheet the same name twice", async () => {
  const model = await openSheet("", {
    workbook: `<definedNames><definedName name="Rate">1</definedName></definedNames>`,
  });
  const namesOf = ({ workbook }: SpreadsheetModel) =>
    workbook.definedNames.definedName.map(({ name, localSheetId = "", v_ }) => `${localSheetId}${name}=${v_}`);
  const add = runOperation(model, (context) => addDefinedName(context, { name: "rate", sheetIndex: 0, ref: "3" }))!;
  const move = runOperation(model, (context) => updateDefinedName(context, { name: "Rate" }, { sheetIndex: 0 }))!;
  // The names differ only in case. Whichever edit comes second has to leave the names as the first
  // made them, so neither order may end with both on the sheet.
  for (const [own, other] of [
    [add, move],
    [move, add],
  ] as const) {
    const { applied } = new UnconfirmedEdit(model, own).makeBehind([reasonOf(model, other.cmd)], other.model);
    expect(namesOf(applied!.model)).toEqual(namesOf(other.model));
  }
});
