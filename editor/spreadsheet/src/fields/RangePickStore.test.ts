// @vitest-environment happy-dom
import { type EditInstruction, SheetOp } from "@zorvy/instructions";
import { ShiftAxis } from "@zorvy/ranges";
import { addDefinedName } from "@zorvy/sheet-operations";
import { service } from "@zorvy/signals";
import { openWorkbook } from "@zorvy/workbook/testing";
import { afterEach, expect, it } from "vitest";
import { commandManager } from "../editing/CommandManager.ts";
import { receiveRemoteEdit } from "../testing/receiveRemoteEdit.ts";
import { rangePickStore } from "./RangePickStore.ts";

// Types text into a range field, lets an edit of another user arrive and checks what the text has
// become.
afterEach(() => service.destroy());

const insertRow: EditInstruction = { t: SheetOp.InsertCells, path: [0, 0, -1, 0, -1], md: ShiftAxis.Y };

// The new first row moves B2:B5 to B3:B6 but leaves the other sheet alone, and deleting row 9
// (index 8) drops C9. "Rates" and the unfinished "B2:" stay as typed, because the store only
// rewrites text that equals its own formatting of the parsed ranges.
it.each<[string, EditInstruction, string]>([
  ["B2:B5; Other!A1", insertRow, "B3:B6; Other!A1"],
  ["Other!A1", { t: SheetOp.AddWorksheet, path: [0], name: "New" }, "Other!A1"],
  ["B2:B5; C9", { ...insertRow, t: SheetOp.DeleteCells, path: [0, 8, -1, 8, -1] }, "B2:B5"],
  ["Rates", insertRow, "Rates"],
  ["B2:", insertRow, "B2:"],
])("adjusts the text %j to an edit of another user", async (typed, theirs, after) => {
  commandManager.load(await openWorkbook({ sheets: { Data: "<sheetData/>", Other: "<sheetData/>" } }));
  commandManager.change({ skipAddToUndoManager: true }, (context) =>
    addDefinedName(context, { name: "Rates", ref: "Data!$B$2:$B$5" }),
  );
  rangePickStore.begin({ apply() {} }, "");
  rangePickStore.type(typed);
  receiveRemoteEdit(theirs);
  expect(rangePickStore.text).toBe(after);
});
