import { AppLoadingState, appStore } from "@zorvy/editor-shared";
import { fontRuler } from "@zorvy/graphics";
import { FileRuler } from "@zorvy/graphics/testing";
import type { CellPath } from "@zorvy/ranges";
import { setCellValues } from "@zorvy/sheet-operations";
import { service } from "@zorvy/signals";
import { openWorkbook } from "@zorvy/workbook/testing";
import { afterEach, beforeEach, expect, it } from "vitest";
import { commandManager } from "../editing/CommandManager.ts";
import { calculationStore } from "./CalculationStore.ts";
import { cfFormulaEvaluator } from "./CfFormulaEvaluator.ts";

const A1: CellPath = [0, 0, 0];
const B3: CellPath = [0, 2, 1];

beforeEach(async () => {
  service.override(fontRuler, FileRuler);
  const rows = `<row><c><v>1</v></c><c><f>A1*2</f><v>2</v></c></row>`;
  commandManager.load(await openWorkbook({ sheets: { Data: `<sheetData>${rows}</sheetData>` } }));
  appStore.appLoadingState = AppLoadingState.Complete;
  service.instantiate(calculationStore);
});

afterEach(() => service.destroy());

it("evaluates a formula where its rule stands, and anew after a change", async () => {
  expect([A1, B3].map((cell) => cfFormulaEvaluator.evaluate("MOD(ROW(),2)+COLUMN()*10", cell))).toEqual([11, 21]);
  const read = () => ["B1>2", "B1/0", "B1+"].map((formula) => cfFormulaEvaluator.evaluate(formula, B3));
  expect(read()).toEqual([false, null, null]);
  commandManager.change({}, (context) => setCellValues(context, [{ path: A1, value: 5 }]));
  await calculationStore.finish();
  expect(read()).toEqual([true, null, null]);
});
