/*
 * Compares the results kept up to date through random edits with those of a calculation from
 * scratch. A seeded dice chooses each step: typing values or formulas, extending a table, undo,
 * redo or another sheet operation. After most steps the test waits for the store, strips the
 * results from a copy of the model, calculates that anew and expects equal values in all cells.
 * The steps without a wait let edits meet a calculation in progress. The same seed repeats the
 * same choices, so the seed and step in a failure message are enough to replay it.
 */
import { currentSerialNumber } from "@zorvy/calculation";
import { EditedWorkbook, removeResults } from "@zorvy/calculation/testing";
import { AppLoadingState, appStore } from "@zorvy/editor-shared";
import { fontRuler } from "@zorvy/graphics";
import { FileRuler } from "@zorvy/graphics/testing";
import { getLocale } from "@zorvy/i18n";
import { cellText, fromA1Text, toA1Text } from "@zorvy/ranges";
import { addDefinedName, type InstructionContext, setCellValues, writeCellText } from "@zorvy/sheet-operations";
import { generatedWorkbooks, randomOperations, SheetDice } from "@zorvy/sheet-operations/testing";
import { service } from "@zorvy/signals";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { openWorkbook, type WorkbookFixture } from "@zorvy/workbook/testing";
import { afterEach, beforeEach, expect, it } from "vitest";
import { commandManager } from "../editing/CommandManager.ts";
import { calculationStore } from "./CalculationStore.ts";
import { formulaWorkerBuilder } from "./FormulaWorkerBuilder.ts";
import { LocalWorkerBuilder } from "./testing/LocalWorkerBuilder.ts";

beforeEach(() => service.override(fontRuler, FileRuler));
afterEach(() => service.destroy());

/** Formulas of all kinds that depend on others: "#" is replaced by a cell and "$" by a range. */
const FORMULAS = [
  "#+#",
  "#&#",
  "SUM($)",
  "SUM($,$)*#",
  "IF(#>2,#,$)",
  "IFERROR(#,#)",
  "$*2",
  "SEQUENCE(MOD(#,4)+1,2)",
  "SEQUENCE(COUNT($))",
  "OFFSET(#,1,1)",
  'INDIRECT("B"&(MOD(#,5)+1))',
  'SUMIF($,">2",$)',
  "MATCH(#,$,0)",
  "VLOOKUP(#,$,1,FALSE)",
  "COUNTIF($,#)",
  "SUBTOTAL(109,$)",
  "SORT($)",
  "SUM(B:C)",
  "_xlfn.ANCHORARRAY(#)",
  "SUM(Sheet2!$)",
  "SUM(Sheet1:Sheet3!#)",
  "Total+#",
  "ROW()*COLUMN(#)",
  "SUMPRODUCT($*$)",
  "INDEX($,2,1)",
  "#:INDEX($,2,1)",
  'INDIRECT("Sheet2!A1")',
  "IFNA(#,7)",
  "SUM(Costs[Sum])",
  "SUM(Sheet1!A2:A3)",
];

/** All random operations except the one that writes results itself. */
const OPERATIONS = Object.keys(randomOperations).filter((name) => name !== "processCalculationResult");

/**
 * A third of the values are numbers from 0 to 5, a twelfth (1/8 of the rest) are constants of
 * other types, and the remaining 7/12 are formulas.
 */
function randomValue(dice: SheetDice) {
  if (dice.oneIn(3)) return dice.below(6);
  if (dice.oneIn(8)) return dice.pick(["", "x", true]);
  // The callback draws anew for each sign, so "SUM($,$)*#" may become "SUM(A1:B3,C2:D2)*D5".
  const formula = dice.pick(FORMULAS).replace(/[#$]/g, (sign) => {
    // References start within A1:D5, and values are typed into A1:E6. The small area makes
    // formulas depend on each other often, also in circles.
    const [row, column] = [dice.below(5), dice.below(4)];
    return sign === "#" ? cellText(row, column) : toA1Text([row, column, row + dice.below(3), column + dice.below(2)]);
  });
  return { formula: `=${formula}` };
}

/** Types a value directly below the table, which extends the table by a row. */
function typeNewRow(context: InstructionContext, dice: SheetDice): unknown {
  // Looks the table up each time, because earlier steps may have moved, extended or removed it.
  // For a table at A1:A3 the bottom row is 2, so the value goes to row 3, column 0, which is A4.
  // Without a table the index is -1, and the optional chaining leads to no range and no edit.
  const sheet = context.model.worksheet.findIndex((worksheet) => worksheet?.tableParts.tablePart.length);
  const range = fromA1Text(context.model.worksheet[sheet]?.tableParts.tablePart[0]?.table?.ref ?? "");
  return range && writeCellText(context, [sheet, range[2] + 1, range[1]], `${dice.below(9)}`);
}

/**
 * One value in eight goes to the second sheet, so that references across sheets see changes too.
 */
const typeValue = (context: InstructionContext, dice: SheetDice) =>
  setCellValues(context, [
    { path: [dice.below(8) === 0 ? 1 : 0, dice.below(6), dice.below(5)], value: randomValue(dice) },
  ]);

/** Returns the displayed value of each cell. */
function valuesOf(model: SpreadsheetModel): string[] {
  return model.worksheet.flatMap((worksheet, sheet) => {
    const values: string[] = [];
    // Bounds of -1 leave the range open, so all cells of the sheet are visited.
    worksheet?.sheetData.walk([-1, -1, -1, -1], (row, col) => {
      const { t = "n", v, is, f } = worksheet.sheetData.cell(row, col)!;
      const value = v?.v_ ?? is?.t?.v_;
      // Rounds numbers to 12 significant digits, as another order of additions can change the last
      // ones: 0.30000000000000004 and 0.3 both become 0.3.
      const shown = t === "n" && value ? `${Number(Number(value).toPrecision(12))}` : value;
      // An entry reads like "0!B1 =A1+1 n 3", with the formula included to make a difference
      // easier to trace. Cells without a value are left out, so a missing result shows up as a
      // missing entry.
      if (shown !== undefined) values.push(`${sheet}!${cellText(row, col)} ${f ? `=${f.v_} ` : ""}${t} ${shown}`);
    });
    return values;
  });
}

/**
 * The table Costs has its header in A1 and two empty rows below, ready to grow. Three sheets are
 * needed for formulas such as SUM(Sheet1:Sheet3!#).
 */
const growing: WorkbookFixture = {
  strings: ["Sum"],
  sheets: {
    Sheet1: `<sheetData><row><c t="s"><v>0</v></c></row></sheetData><tableParts><tablePart r:id="rId1"/></tableParts>`,
    Sheet2: "<sheetData/>",
    Sheet3: "<sheetData/>",
  },
  parts: {
    "xl/tables/table1.xml": {
      content: `<table id="1" displayName="Costs" ref="A1:A3"><tableColumns><tableColumn id="1" name="Sum"/></tableColumns></table>`,
      type: "table",
      from: "xl/worksheets/sheet1.xml",
      id: "rId1",
    },
  },
};

async function editAtRandom(seed: number, count: number, fixture = growing): Promise<void> {
  commandManager.load(await openWorkbook(fixture));
  appStore.appLoadingState = AppLoadingState.Complete;
  service.instantiate(calculationStore);
  // Defines the name that the formula "Total+#" uses, before any random step is taken.
  commandManager.change({}, (context) => addDefinedName(context, { name: "Total", ref: "Sheet1!$A$1:$A$3" }));
  const dice = new SheetDice(seed);
  const steps: string[] = [];
  for (let step = 0; step < count; step++) {
    // Of 20 equally likely numbers, 2 add a table row, 11 type a value, 2 undo, 1 redoes and 4 run
    // another operation.
    const kind = dice.below(20);
    if (kind < 2) commandManager.change({}, (context) => typeNewRow(context, dice));
    else if (kind < 13) commandManager.change({}, (context) => typeValue(context, dice));
    else if (kind < 15) commandManager.undo();
    else if (kind < 16) commandManager.redo();
    else {
      const name = dice.pick(OPERATIONS);
      steps.push(name);
      commandManager.change({}, (context) => randomOperations[name]!(context, dice));
    }
    steps.push(`${kind}`);
    // Sometimes the next edit comes while formulas are being calculated.
    if (dice.oneIn(3)) continue;
    await calculationStore.finish();
    // Built from the current model, so cells and formulas are the same on both sides and just the
    // way to the results differs.
    const fresh = new EditedWorkbook(removeResults(commandManager.model), {
      locale: getLocale(),
      now: currentSerialNumber,
    });
    // The message ends with the last eight entries of the log, in which a random operation takes
    // two: its name and its number.
    expect(valuesOf(commandManager.model), `seed ${seed}, step ${step}: ${steps.slice(-8)}`).toEqual(
      valuesOf(fresh.model),
    );
  }
}

it.each([1, 2, 3])("after random edits, the results equal those of a fresh calculation (seed %i)", async (seed) => {
  // The environment variable STEPS allows longer runs than the usual 60 steps.
  await editAtRandom(seed, Number(process.env.STEPS ?? 60));
});

it("results equal those of a fresh calculation in a budget with a table, a filter, totals and names across sheets", async () => {
  await editAtRandom(1, Number(process.env.STEPS ?? 60), generatedWorkbooks["generated-budget.xlsx"]!());
});

it("results equal those of a fresh calculation when a worker calculates", async () => {
  // Both settings come before `editAtRandom`, which instantiates the store. No calculation can
  // keep within a limit of -1 ms, so the work goes to the worker, here a local replacement.
  service.override(formulaWorkerBuilder, LocalWorkerBuilder);
  service.configure(calculationStore, (store) => (store.maxRendererMs = -1));
  await editAtRandom(5, Number(process.env.STEPS ?? 60));
});
