// @vitest-environment happy-dom
import { setCellValues } from "@zorvy/sheet-operations";
import { service } from "@zorvy/signals";
import { expect, it } from "vitest";
import { commandManager } from "../editing/CommandManager.ts";
import { openInPage } from "../testing/openInPage.ts";
import { rowHeightFitting } from "./RowHeightFitting.ts";

/**
 * More than the 400 rows up to which a change fits its heights itself, so the background fitting
 * has to do it.
 */
const ROWS = 1000;
const heightOf = (row: number) => commandManager.model.worksheet[0]!.sheetData.rowProperties(row)?.ht;

it("all rows of a large change get the height that they need, in the same undo step", async () => {
  const styles = `<cellXfs><xf/><xf><alignment wrapText="1"/></xf></cellXfs>`;
  await openInPage({ styles });
  // Must precede the change, because the service subscribes to model changes when it is
  // initialized.
  service.instantiate(rowHeightFitting);
  const value = "This text is far too long for a single line of its cell";
  commandManager.change({}, (context) =>
    setCellValues(context, [{ path: [0, 0, 0], height: ROWS, value, style: 1 }], { isRectangle: true }),
  );
  await rowHeightFitting.finish();
  // A height above 30 shows that the text was wrapped onto several lines.
  expect(heightOf(0)).toBeGreaterThan(30);
  expect(heightOf(ROWS - 1)).toBe(heightOf(0));
  commandManager.undo();
  // One undo removes both the values and the heights and leaves nothing else to undo, so the
  // fitting added no step of its own.
  expect([heightOf(0), heightOf(ROWS - 1), commandManager.canUndo]).toEqual([undefined, undefined, false]);
  commandManager.redo();
  await rowHeightFitting.finish();
  expect(heightOf(ROWS - 1)).toBe(heightOf(0));
  service.destroy();
});
