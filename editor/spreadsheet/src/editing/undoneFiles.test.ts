// @vitest-environment happy-dom
import { fromA1Text, type RangePath } from "@zorvy/ranges";
import {
  applyFilterColumn,
  createAutoFilter,
  deleteRows,
  type InstructionContext,
  insertRows,
  sortRows,
  writeCellText,
} from "@zorvy/sheet-operations";
import { service } from "@zorvy/signals";
import { saveWorkbook } from "@zorvy/workbook/testing";
import { afterEach, expect, it } from "vitest";
import { calculationStore } from "../calculation/CalculationStore.ts";
import { openInPage } from "../testing/openInPage.ts";
import { commandManager } from "./CommandManager.ts";

// Checks that undo and redo restore a workbook down to the bytes of its saved file. STEPS holds
// the edits, which the test applies in order through commandManager, saving the file after each
// one. It then goes back, forward and back again through these states and compares a fresh save
// with the file kept for each. The services hold state outside the test, so they are destroyed
// after it.
afterEach(() => service.destroy());

const at = (range: string, sheet = 0): RangePath => [sheet, ...fromA1Text(range)!];
const type =
  (cell: string, text: string, sheet = 0) =>
  (context: InstructionContext) => {
    const [row, column] = fromA1Text(cell)!;
    writeCellText(context, [sheet, row, column], text);
  };

/**
 * The order matters: the filter is created on rows that are already sorted, and the later steps
 * shift rows to which formulas on the other two sheets refer.
 */
const STEPS: readonly ((context: InstructionContext) => unknown)[] = [
  type("C2", "=B2*2"),
  type("A2", "=SUM(Costs!B2:B6)", 1),
  type("A3", "=A2+Costs!C2", 2),
  (context) => void sortRows(context, { area: at("A2:C6"), column: 1, order: { descending: true } }),
  (context) => createAutoFilter(context, at("A1:C6")),
  (context) =>
    applyFilterColumn(context, { sheet: 0 }, { column: 0, matchFilter: { textValues: new Set(["Rent", "Food"]) } }),
  (context) => insertRows(context, 0, 2, 3),
  type("B3", "=Notes!A3*2", 1),
  (context) => deleteRows(context, 0, 3, 4),
];

it("the file is byte-identical whenever undo and redo return to a state, after sorting, filtering, and changing rows and formulas on three sheets", async () => {
  const rows = ["Item 0", "Rent 5", "Food 7", "Taxi 3", "Gym 9", "Tea 1"].map((row, index) => {
    const [item, cost] = row.split(" ");
    return `<row r="${index + 1}"><c r="A${index + 1}" t="str"><v>${item}</v></c><c r="B${index + 1}"><v>${cost}</v></c></row>`;
  });
  await openInPage({
    sheets: { Costs: `<sheetData>${rows.join("")}</sheetData>`, Sums: "<sheetData/>", Notes: "<sheetData/>" },
  });
  service.instantiate(calculationStore);
  const save = async () => {
    await calculationStore.finish();
    return saveWorkbook(commandManager.model);
  };
  const files = [await save()];
  for (const step of STEPS) {
    commandManager.change({}, step);
    files.push(await save());
  }
  // Each step must change the file, or an undo that does nothing could pass for a correct one.
  expect(new Set(files.map((file) => `${file}`)).size).toBe(files.length);
  for (const way of ["undo", "redo", "undo"] as const) {
    // Nine steps give files 0 to 9. Undo starts at file 9 and so meets 8 down to 0, while redo
    // starts at 0 and meets 1 to 9.
    const expected = way === "undo" ? files.slice(0, -1).reverse() : files.slice(1);
    for (const [at, file] of expected.entries()) {
      commandManager[way]();
      expect(await save(), `${way} ${at}`).toEqual(file);
    }
  }
});
