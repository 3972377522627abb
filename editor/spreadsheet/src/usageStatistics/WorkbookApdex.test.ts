// @vitest-environment happy-dom

import { apdex } from "@zorvy/editor-shared";
import { FormattedText, type GridRenderer } from "@zorvy/grid";
import { insertRows, setCellValueWithType } from "@zorvy/sheet-operations";
import { event, service } from "@zorvy/signals";
import { afterEach, expect, test } from "vitest";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { workbookOpening } from "../grid/WorkbookOpening.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { openInPage } from "../testing/openInPage.ts";
import { workbookApdex } from "./WorkbookApdex.ts";

afterEach(() => service.destroy());

test("the time until loading, common edits and switching sheets have been painted is measured", async () => {
  // The only cell is J100, so the used range is 100 rows by 10 columns, or 1000 cells. The empty
  // second sheet counts as one more, which gives 1001 and the size "medium".
  const cells = `<sheetData><row r="100"><c r="J100"><v>1</v></c></row></sheetData>`;
  await openInPage({ sheets: { A: cells, B: "<sheetData/>" } });
  const afterRender = event();
  // The renderer has nothing but the event, so the test decides when a paint happens.
  workbookOpening.renderer = { afterRender } as unknown as GridRenderer;
  const reported: string[] = [];
  apdex.reported(({ name, params: { "-apdex-cell-count": count, "-apdex-operation": operation } }) =>
    reported.push([name, count, operation].filter(Boolean).join(" ")),
  );
  service.instantiate(sheetsStore, workbookApdex);
  const paint = () => afterRender.fire(undefined);

  paint();
  // A1 lies within the used range, so the count stays at 1001.
  commandManager.change({ actionName: "InputUpdate" }, (context) => setCellValueWithType(context, [0, 0, 0], 7));
  paint();
  commandManager.change({ actionName: "insertRows" }, (context) => insertRows(context, 0, 0));
  // A font change matches none of the measured actions and adds no report. The inserted row moves
  // the cell to J101, so the one reported change has 101 × 10 + 1 = 1011 cells.
  commandManager.change({ actionName: "SetFont" }, () => undefined);
  paint();
  commandManager.undo();
  paint();
  sheetsStore.setActiveSheetByIndex(1);
  paint();
  expect(reported).toEqual([
    "apdex.spreadsheet.load.medium 1001",
    "apdex.editing.commit 1001",
    "apdex.structure.change 1011 insertRows",
    "apdex.editing.undo 1001",
    "apdex.sheet.switch 1001",
  ]);

  // The array is emptied in place because the subscription above keeps adding to it.
  reported.length = 0;
  formulaBarStore.setEditMode("textComponent", { isProxy: true });
  // The lengths go from 0 to 1, 2 and 1: two inputs and one deletion. Cancelling the edit must not
  // add a report.
  for (const text of ["a", "ab", "a"]) formulaBarStore.setText(FormattedText.of(text), { start: 0, end: 0 });
  formulaBarStore.cancelEdit();
  const typed = "apdex.editing.textInput 1001";
  // Typing is reported after a frame rather than after `paint`, so the test has to wait for it.
  await expect.poll(() => reported).toEqual([typed, typed, "apdex.editing.textDelete 1001"]);
});
