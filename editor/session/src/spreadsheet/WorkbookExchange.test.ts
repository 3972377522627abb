/*
 * Runs the random sharing of a workbook with two empty sheets once for each of three fixed seeds.
 */
import { openWorkbook } from "@zorvy/workbook/testing";
import { it } from "vitest";
import { shareWorkbookAtRandom } from "../testing/shareWorkbookAtRandom.ts";

it.each([1, 2, 3])("users end with one workbook over a bad network (seed %i)", async (seed) => {
  await shareWorkbookAtRandom(await openWorkbook({ sheets: { A: "<sheetData/>", B: "<sheetData/>" } }), seed);
});
