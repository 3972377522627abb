/*
 * Unlocks some cells, protects their sheet, and checks after saving and reopening which ranges
 * contain a locked cell. Locks only count while the protection is on, so lifting it makes A1
 * editable.
 */
import { saveAndReopen } from "@zorvy/workbook/testing";
import { expect, test } from "vitest";
import { setSheetProtection } from "../sheets/sheets.ts";
import { setRowsColumnsVisibility } from "../sizes/setRowsColumnsVisibility.ts";
import { at, edit, openSheet, resultOf } from "../testing/sheetFixtures.ts";
import { hasLockedCell } from "./requireUnlocked.ts";
import { setCellsLocked } from "./setCellsLocked.ts";

test("only the unlocked cells of a protected sheet can be changed", async () => {
  const model = await saveAndReopen(
    edit(
      await openSheet("<row><c/><c><v>1</v></c></row>"),
      (context) => setCellsLocked(context, [at("B1:B3"), at("D:D")], false),
      (context) => setCellsLocked(context, [at("D5")], true),
      (context) => setSheetProtection(context, 0, { sheet: true }),
    ),
  );
  // Cells are locked unless their format says otherwise, so C1 makes B1:C1 locked. D5 was locked
  // again inside the unlocked column, which affects D:D but not D6:D99.
  const locked = ["B1:B3", "D6:D99", "B1:C1", "D:D", "A1"].map((range) => hasLockedCell(model, at(range)));
  expect(locked).toEqual([false, false, true, true, true]);
  expect(resultOf(model, (context) => setRowsColumnsVisibility(context, 0, "rows", [0, 0], true)).ok).toBe(false);
  const lifted = edit(model, (context) => setSheetProtection(context, 0, { sheet: false }));
  expect(hasLockedCell(lifted, at("A1"))).toBe(false);
});
