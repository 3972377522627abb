/*
 * Runs one operation per case on a sample workbook that holds many kinds of references, then
 * checks where they lead. The model is saved and reopened, or saved to part texts, before the
 * checks, so these judge what reaches the file rather than the model in memory. The first group
 * compares the result with a workbook built directly in the layout that the operation should
 * produce. The later tests cover what such a layout doesn't express: cut content, lost cells,
 * deleted sheets and copies.
 */
import { ShiftAxis } from "@zorvy/ranges";
import { openWorkbook, saveAndReopen, savedPartTexts } from "@zorvy/workbook/testing";
import { expect, test } from "vitest";
import { buildClipboardRange } from "../clipboard/buildClipboardRange.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { copySheet } from "../sheets/copySheet.ts";
import { deleteSheet, renameSheet } from "../sheets/sheets.ts";
import { deleteCells, deleteColumns, deleteRows, insertColumns, insertRows } from "../shifts/shiftCells.ts";
import { differenceOf } from "../testing/differenceOf.ts";
import { everyReference, type ReferenceLayout } from "../testing/everyReference.ts";
import { runOperation } from "../testing/runOperation.ts";
import { adjustAfterCut } from "./adjustAfterCut.ts";

type Operation = (context: InstructionContext) => unknown;

/**
 * Opens a new workbook on each call, so no case sees the edits of another.
 */
async function edited(operate: Operation) {
  return runOperation(await openWorkbook(everyReference()), operate)!.model;
}

// `by` is the expected shift in rows and columns. Bounds are zero-based and inclusive: deleting
// rows 0 to 1 gives -2, and the cut from row 4, column 3 to row 1, column 5 gives [-3, 2].
test.each<[string, Operation, ReferenceLayout]>([
  ["inserting rows", (context) => insertRows(context, 0, 1, 3), { by: [3, 0] }],
  ["inserting columns", (context) => insertColumns(context, 0, 0, 1), { by: [0, 2] }],
  ["deleting rows", (context) => deleteRows(context, 0, 0, 1), { by: [-2, 0] }],
  ["deleting columns", (context) => deleteColumns(context, 0, 1), { by: [0, -1] }],
  [
    "deleting cells",
    (context) => deleteCells(context, [0, 1, 2, 2, 12], ShiftAxis.Y),
    { by: [-2, 0], isPartial: true },
  ],
  ["renaming the sheet", (context) => renameSheet(context, 0, "Q1's plan"), { name: "Q1's plan" }],
  [
    "cutting cells to another sheet",
    (context) => adjustAfterCut(context, { srcPath: [0, 4, 3, 29, 9], dstPath: [2, 1, 5, 26, 11] }),
    { by: [-3, 2], isCut: true },
  ],
])("every reference leads to the same cells after %s", async (_, operate, layout) => {
  const [saved, expected] = [await saveAndReopen(await edited(operate)), await openWorkbook(everyReference(layout))];
  expect(differenceOf(saved, expected, layout.isCut ? /^(part_|count|id)$/ : /^count$/)).toBeUndefined();
});

test("cutting a range also moves links, notes and threads", async () => {
  // The same move as in the table above, so D7 (row 6, column 3) ends at F4 (row 3, column 5).
  const cut: Operation = (context) => buildClipboardRange(context, [0, 4, 3, 29, 9], [2, 1, 5, 26, 11], { cut: true });
  const [left, , target] = (await saveAndReopen(await edited(cut))).worksheet;
  expect(target).toMatchObject({
    hyperlinks: { hyperlink: [{ ref: "F4", location: "Target!G5" }] },
    threadedComments: { threadedComment: [{ ref: "H5" }] },
    tableParts: { tablePart: [{ table: { ref: "F17:G21" } }] },
  });
  expect(target!.comments.commentList.comment.map(({ ref }) => ref)).toContain("G4");
  // The source sheet must have lost them, otherwise the cut would have worked like a copy.
  expect(JSON.stringify(left)).not.toMatch(/"Note"|"thread"|"location"/);
});

test("everything that belongs to deleted cells is removed, and references to them become errors", async () => {
  const model = await saveAndReopen(await edited((context) => deleteRows(context, 0, 4, 29)));
  const { drawing, legacyDrawing, controls, oleObjects, scenarios, threadedComments, ...rest } = model.worksheet[0]!;
  // Spreading `rest` over the third sheet compares just the fields that the edited sheet still
  // has. `colBreaks` comes from `rest` on both sides, which leaves it out of the comparison.
  expect(
    differenceOf({ ...model.worksheet[2], ...rest }, { ...model.worksheet[2], colBreaks: rest.colBreaks }, /^part_$/),
  ).toBeUndefined();
  expect(scenarios!.scenario[0]!.inputCells[0]!.deleted).toBe(true);
  // The thread survives, but without a `ref`.
  expect(threadedComments.threadedComment).toEqual([{ id: "thread" }]);
  expect(legacyDrawing.vml.shapes.map(({ clientData }) => clientData?.fmlaLink?.v_)).toEqual(["#REF!"]);
  expect(drawing.wsDr.anchors[0]).toMatchObject({ from: { row: { v_: 4 } }, to: { row: { v_: 9 } } });
  // `[1]Data!` names a sheet of another workbook, so it stays although its sheet name matches.
  expect(model.workbook.definedNames.definedName[0]!.v_).toBe("SUM(#REF!, #REF!)*1.50+[1]Data!$D$6");
  // Title rows 5 to 6 lie within the deleted rows 4 to 29 (zero-based), so that half is dropped
  // and the columns remain.
  expect(model.workbook.definedNames.definedName.find(({ name }) => name === "_xlnm.Print_Titles")!.v_).toBe(
    "Data!$D:$D",
  );
  expect(JSON.stringify(model)).not.toMatch(/pivotCaches|pivotSource/);
});

test("no references to a deleted sheet remain, and its parts are removed", async () => {
  const parts = savedPartTexts(await edited((context) => deleteSheet(context, 0)));
  // The lookbehind lets `[1]Data!` pass, since it doesn't mean the deleted sheet.
  expect(Object.values(parts).join()).not.toMatch(/(?<!\])Data!|Print_Titles|pivot|drawing/);
});

test("the charts and names of a copied sheet refer to the copy", async () => {
  const { worksheet, workbook } = await saveAndReopen(await edited((context) => copySheet(context, 0)));
  const [original, copy] = worksheet.map((sheet) => JSON.stringify(sheet!.drawing.wsDr));
  expect(original).not.toContain("Data (2)");
  expect(copy).toContain("'Data (2)'!$E$6:$E$8");
  expect(copy).not.toMatch(/Data!|pivotSource/);
  // The copy is the second sheet, so names local to it have index 1.
  const names = workbook.definedNames.definedName.filter(({ localSheetId }) => localSheetId === 1);
  expect(names.map(({ v_ }) => v_)).toContain("'Data (2)'!$5:$6,'Data (2)'!$D:$D");
  expect(JSON.stringify(names)).not.toMatch(/(?<!\])Data!/);
});
