// @vitest-environment happy-dom
import { AppLoadingState, appStore } from "@zorvy/editor-shared";
import { fontRuler } from "@zorvy/graphics";
import { FileRuler } from "@zorvy/graphics/testing";
import { setCellValues } from "@zorvy/sheet-operations";
import { service } from "@zorvy/signals";
import { openWorkbook } from "@zorvy/workbook/testing";
import { expect, it } from "vitest";
import { commandManager } from "../editing/CommandManager.ts";
import { rowHeightFitting } from "./RowHeightFitting.ts";

const ROWS = 1000;
const heightOf = (row: number) => commandManager.model.worksheet[0]!.sheetData.rowProperties(row)?.ht;

it("all rows of a large change get the height that they need, as part of its step of undo", async () => {
  service.override(fontRuler, FileRuler);
  const styles = `<cellXfs><xf/><xf><alignment wrapText="1"/></xf></cellXfs>`;
  commandManager.load(await openWorkbook({ styles }));
  appStore.appLoadingState = AppLoadingState.Complete;
  service.instantiate(rowHeightFitting);
  const value = "This text is far too long for a single line of its cell";
  commandManager.change({}, (context) =>
    setCellValues(context, [{ path: [0, 0, 0], height: ROWS, value, style: 1 }], { isRectangle: true }),
  );
  await rowHeightFitting.finish();
  expect(heightOf(0)).toBeGreaterThan(30);
  expect(heightOf(ROWS - 1)).toBe(heightOf(0));
  commandManager.undo();
  expect([heightOf(0), heightOf(ROWS - 1), commandManager.canUndo]).toEqual([undefined, undefined, false]);
  commandManager.redo();
  await rowHeightFitting.finish();
  expect(heightOf(ROWS - 1)).toBe(heightOf(0));
  service.destroy();
});
