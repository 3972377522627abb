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
 * The modules that edit, store and show a workbook, compiled beforehand or not. What also others stand on, such as the
 * language of formulas, isn't among them.
 */
const OF_WORKBOOKS =
  /\/(editor\/\w+|packages\/(grid|instructions|sheet-operations|workbook))\/src\/(?!testing\/).+\.(ts|mjs)$/;

/** What only a page needs that edits together with others. */
const OF_OTHERS = /\/served\/|\/OthersEdits\.\w+$|\/shared\.\w+$|\/instructions\/src\/(history|rebasing)\//;

/** Returns the modules of which any function runs meanwhile. */
async function modulesRunBy(work: () => Promise<void>): Promise<readonly string[]> {
  const session = new Session();
  session.connect();
  await session.post("Profiler.enable");
  await session.post("Profiler.startPreciseCoverage", { callCount: true, detailed: false });
  // From here on it counts anew.
  await session.post("Profiler.takePreciseCoverage");
  await work();
  const { result } = await session.post("Profiler.takePreciseCoverage");
  session.disconnect();
  const hasRun = ({ functions }: (typeof result)[number]) => functions.some(({ ranges }) => ranges[0]!.count > 0);
  return result.filter(hasRun).map(({ url }) => url);
}

it("a formula that is typed alone passes few modules, and none that knows of other users", async () => {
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
