// @vitest-environment happy-dom
import { Session } from "node:inspector/promises";
import { service } from "@zorvy/signals";
import { afterEach, expect, it } from "vitest";
import { calculationStore } from "../calculation/CalculationStore.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { moveCursorInSelection } from "../selection/moves.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { openInPage } from "../testing/openInPage.ts";
import { formulaBarStore } from "./FormulaBarStore.ts";

afterEach(() => service.destroy());

/**
 * The modules that edit, store and show a workbook, compiled beforehand or not. General modules such as the formula
 * language are excluded.
 */
const OF_WORKBOOKS =
  /\/(editor\/\w+|packages\/(grid|instructions|sheet-operations|workbook))\/src\/(?!testing\/).+\.(ts|mjs)$/;

/** Modules that are needed only for editing together with other users. */
const OF_OTHERS = /\/served\/|\/RemoteEdits\.\w+$|\/shared\.\w+$|\/instructions\/src\/(history|rebasing)\//;

/** Returns the modules in which any function runs during `work`. */
async function modulesRunBy(work: () => Promise<void>): Promise<readonly string[]> {
  const session = new Session();
  session.connect();
  await session.post("Profiler.enable");
  await session.post("Profiler.startPreciseCoverage", { callCount: true, detailed: false });
  // This call resets the counters.
  await session.post("Profiler.takePreciseCoverage");
  await work();
  const { result } = await session.post("Profiler.takePreciseCoverage");
  session.disconnect();
  const hasRun = ({ functions }: (typeof result)[number]) => functions.some(({ ranges }) => ranges[0]!.count > 0);
  return result.filter(hasRun).map(({ url }) => url);
}

it("typing a formula runs few modules, and none for editing with other users", async () => {
  await openInPage({ sheets: { A: "<sheetData><row><c><v>1</v></c></row></sheetData>" } });
  service.instantiate(selectionStore, formulaBarStore, calculationStore);
  await calculationStore.finish();
  selectionStore.selectCell([1, 0]);
  const passed = await modulesRunBy(async () => {
    formulaBarStore.setEditMode("textComponent", { isProxy: true });
    formulaBarStore.insertText("=A1+1");
    formulaBarStore.completeEdit();
    moveCursorInSelection("down");
    await calculationStore.finish();
  });
  expect(commandManager.model.worksheet[0]!.sheetData.cell(1, 0)?.v?.v_).toBe("2");
  expect(passed.filter((url) => OF_OTHERS.test(url))).toEqual([]);
  const own = passed.filter((url) => OF_WORKBOOKS.test(url) && !/\/(index|\w+\.test)\.\w+$/.test(url));
  expect(own.length).toBeGreaterThan(10);
  expect(own.length).toBeLessThanOrEqual(100);
});
