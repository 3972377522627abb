/*
 * Tests recalculation from the edit to the written result. Small sheets are parsed from XML, edits
 * go through the shared `commandManager`, and the checks read its model. Results are written
 * asynchronously, so a test must await `finish` between an edit and its check. The services are
 * shared too and are destroyed after each test, so each one opens its own workbook. The last tests
 * replace the clock or the worker builder to control whether a worker is used.
 */
import { Calculation } from "@zorvy/calculation";
import { AppLoadingState, appStore } from "@zorvy/editor-shared";
import { fontRuler } from "@zorvy/graphics";
import { FileRuler } from "@zorvy/graphics/testing";
import {
  cellFormatAt,
  clearContents,
  columnSpans,
  deleteRows,
  fillRange,
  type InstructionContext,
  insertRows,
  setCellValues,
  writeCellText,
} from "@zorvy/sheet-operations";
import { logger, service } from "@zorvy/signals";
import { CellStore } from "@zorvy/workbook";
import { openWorkbook } from "@zorvy/workbook/testing";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { commandManager } from "../editing/CommandManager.ts";
import { calculationStore } from "./CalculationStore.ts";
import { type FormulaWorker, formulaWorkerBuilder } from "./FormulaWorkerBuilder.ts";
import { LocalWorkerBuilder } from "./testing/LocalWorkerBuilder.ts";

// Exact row heights are expected below, so text is measured by the ruler for tests. `void` matters
// because Vitest would run a returned function as cleanup.
beforeEach(() => void service.override(fontRuler, FileRuler));
afterEach(() => service.destroy());

async function open(rows: string, workbook = "", styles = ""): Promise<void> {
  // Loading comes before the store is instantiated, because its `init` builds a calculation from
  // the current model. A second `open` in a test reaches the running store through `afterLoad`.
  commandManager.load(await openWorkbook({ sheets: { Data: `<sheetData>${rows}</sheetData>` }, workbook, styles }));
  appStore.appLoadingState = AppLoadingState.Complete;
  service.instantiate(calculationStore);
  await calculationStore.finish();
}

/** The values of the first column. */
const column = () => {
  // A dot stands for a missing value, and rows after the fourth aren't seen.
  const cells = commandManager.model.worksheet[0]!.sheetData;
  return [0, 1, 2, 3].map((row) => cells.cell(row, 0)?.v?.v_ ?? ".").join(" ");
};

const type = (row: number, value: number | { formula: string }) =>
  commandManager.change({}, (context) => setCellValues(context, [{ path: [0, row, 0], value }]));

/**
 * The stored 5 contradicts its formula, as A1*2 is 2. This tells kept results from new ones: "1 5
 * 6" means that A2 was kept, "1 2 3" that it was recalculated. A3 has no stored result.
 */
const ROWS = `<row><c><v>1</v></c></row><row><c><f>A1*2</f><v>5</v></c></row><row><c><f>A2+1</f></c></row>`;

it("calculates missing results of a file, and keeps the others until they change", async () => {
  await open(ROWS);
  const opened = commandManager.currentPoint;
  expect(column()).toBe("1 5 6 .");
  // Writing the missing result must not look like an edit by the user: there is nothing to undo,
  // and the point in the history is the same.
  expect([commandManager.canUndo, commandManager.currentPoint]).toEqual([false, opened]);
  await open(ROWS, `<calcPr fullCalcOnLoad="1"/>`);
  expect([column(), commandManager.model.workbook.calcPr?.fullCalcOnLoad]).toEqual(["1 2 3 .", undefined]);
});

it("corrects and calculates a formula typed in Russian in one undo step", async () => {
  await open(ROWS);
  // In Russian notation the semicolon separates arguments and the comma marks decimals. The
  // missing parenthesis is added as well, and 1 + 1.5 gives 2.5.
  commandManager.change({}, (context) => writeCellText(context, [0, 3, 0], "=СУММ(A1;1,5"));
  await calculationStore.finish();
  expect(commandManager.model.worksheet[0]!.sheetData.cell(3, 0)).toMatchObject({
    f: { v_: "SUM(A1,1.5)" },
    v: { v_: "2.5" },
  });
  commandManager.undo();
  expect([column(), commandManager.canUndo]).toEqual(["1 5 6 .", false]);
});

it("widens columns to fit the first results of new formulas, but not later ones", async () => {
  await open(`<row><c><v>5000000000</v></c><c><f>$A$1*1</f></c></row>`);
  const widths = () => columnSpans(commandManager.model.worksheet[0]!, [2, 12]).map(({ column }) => column?.width ?? 0);
  // Fills B1:M1. B1 had its result already, so only the 11 columns from C to M are measured. The
  // absolute reference gives them all the same ten-digit number.
  commandManager.change({}, (context) => fillRange(context, [0, 0, 1, 0, 1], [0, 0, 1, 0, 12]));
  await calculationStore.finish();
  const grown = widths();
  expect([grown.length, Math.min(...grown) > 10]).toEqual([11, true]);
  // Eleven digits need more room, but these cells are no longer blank, so the columns keep their
  // widths.
  type(0, 70_000_000_000);
  await calculationStore.finish();
  expect(widths()).toEqual(grown);
  // The first undo takes back the number, the second the filled formulas together with the widths.
  commandManager.undo();
  commandManager.undo();
  expect(widths()).toEqual([0]);
});

it("recalculates after edits, undo and redo", async () => {
  await open(ROWS);
  type(0, 4);
  await calculationStore.finish();
  expect(column()).toBe("4 8 9 .");
  type(3, { formula: "=SUM(A1:A3*1)" });
  await calculationStore.finish();
  commandManager.change({}, (context) => insertRows(context, 0, 0));
  await calculationStore.finish();
  // The inserted row pushes the sum, 4 + 8 + 9 = 21, into the fifth row, out of sight of `column`.
  expect(column()).toBe(". 4 8 9");
  // The last undo gives "1 2 3", not the "1 5 6" of the file, because A2 depends on the restored
  // A1 and is calculated again.
  for (const values of ["4 8 9 21", "4 8 9 .", "1 2 3 ."]) {
    commandManager.undo();
    await calculationStore.finish();
    expect(column()).toBe(values);
  }
  commandManager.redo();
  commandManager.redo();
  await calculationStore.finish();
  expect(column()).toBe("4 8 9 21");
  expect(commandManager.model.worksheet[0]!.sheetData.formulaAt(3, 0)).toMatchObject({ t: "array", ref: "A4" });
});

// Each case has a name, the cells to type, the edit, and the values after it. The typed cells are
// written like the output of `column`, with dots for empty ones.
it.each<[string, string, (context: InstructionContext) => unknown, string]>([
  [
    "an array in cells that have been empty",
    "1 . . .",
    (context) => writeCellText(context, [0, 1, 0], "=A1*2", { arrayPath: [0, 1, 0, 3, 0] }),
    "1 2 2 2",
  ],
  [
    "an array that begins with the value before it",
    "1 . . .",
    (context) => writeCellText(context, [0, 0, 0], "=SEQUENCE(3)"),
    "1 2 3 .",
  ],
  ["the row with which an array has ended", "=SEQUENCE(3) . . .", (context) => deleteRows(context, 0, 2, 2), "1 2 3 ."],
  [
    "a value that has been in an array's way",
    "=SEQUENCE(3) . 7 .",
    (context) => clearContents(context, [[0, 2, 0, 2, 0]]),
    "1 2 3 .",
  ],
])("undo removes all results and restores all values: %s", async (_, typed, act, values) => {
  await open("");
  // Typed from the bottom up, so that the 7 is already in A3 when the array formula arrives in A1
  // and finds its way blocked.
  for (const [row, text] of [...typed.split(" ").entries()].reverse()) {
    if (text !== ".") commandManager.change({}, (context) => writeCellText(context, [0, row, 0], text));
  }
  await calculationStore.finish();
  const before = column();
  // The first round ends with an undo, which gives the second one something to redo. Both must
  // lead to the same values.
  for (const step of [() => commandManager.change({}, act), () => commandManager.redo()]) {
    step();
    await calculationStore.finish();
    expect(column()).toBe(values);
    commandManager.undo();
    await calculationStore.finish();
    expect(column()).toBe(before);
  }
});

it("fits row heights to the results, in the same undo step as the edit", async () => {
  const styles = `<cellXfs><xf/><xf><alignment wrapText="1"/></xf></cellXfs>`;
  // Both new rows wrap the text of B1. The fourth has a custom height of 30 that must stay; the
  // fifth has none and follows its text.
  await open(
    `${ROWS}<row ht="30" customHeight="1"><c s="1"><f>B1</f></c></row><row><c s="1"><f>B1</f></c></row>`,
    "",
    styles,
  );
  const heights = () =>
    [3, 4].map((row) => commandManager.model.worksheet[0]!.sheetData.rowProperties(row)?.ht ?? "usual").join(" ");
  const seen = [heights()];
  for (const text of ["long ".repeat(9), "two long words", "a"]) {
    commandManager.change({}, (context) => setCellValues(context, [{ path: [0, 0, 1], value: text }]));
    await calculationStore.finish();
    seen.push(heights());
  }
  expect(seen).toEqual(["30 usual", "30 59.25", "30 24.75", "30 12.75"]);
  // Three edits mean three undos, which use up all of `seen` but its first entry. If fitting a row
  // were a step of its own, the heights would no longer match the list.
  while (commandManager.canUndo) {
    expect(heights()).toBe(seen.pop());
    commandManager.undo();
    await calculationStore.finish();
  }
  expect(seen).toEqual([heights()]);
});

it("calculates the remaining formulas with the next change after a failure", async () => {
  await open(ROWS);
  vi.spyOn(logger, "error").mockReturnValue(undefined);
  // The workbook has been calculated by now, so the single failure hits the run for the next edit.
  const failure = vi.spyOn(Calculation.prototype, "calculate").mockImplementationOnce(() => {
    throw new Error("broken");
  });
  type(0, 4);
  await calculationStore.finish();
  expect([column(), failure.mock.results[0]?.type]).toEqual(["4 5 6 .", "throw"]);
  // No formula depends on A4. The 8 and 9 appear only because the store marks all formulas as due
  // after a failure.
  type(3, 1);
  await calculationStore.finish();
  expect(column()).toBe("4 8 9 1");
});

it("stops without an error if its workbook is closed during the calculation", async () => {
  await open(ROWS);
  const failure = vi.spyOn(logger, "error").mockReturnValue(undefined);
  // Results are taken after calculating and before writing, so the services vanish in the middle
  // of a run. The store checks `destroyed` before it logs an error.
  vi.spyOn(Calculation.prototype, "takeResults").mockImplementationOnce(() => {
    service.destroy();
    return [];
  });
  type(0, 4);
  await calculationStore.finish();
  expect(failure).not.toHaveBeenCalled();
});

it("formats the result of HYPERLINK as a link", async () => {
  await open(ROWS);
  type(3, { formula: '=HYPERLINK("https://example.com","x")' });
  await calculationStore.finish();
  // A3 holds an ordinary formula and serves as the comparison: only the link in A4 may be
  // underlined.
  const underlines = [2, 3].map((row) => cellFormatAt(commandManager.model, [0, row, 0]).font.u !== undefined);
  expect([column(), underlines]).toEqual(["1 5 6 x", [false, true]]);
});

it("continues without a worker if only reading the opened workbook has blocked the renderer", async () => {
  let lostTime = 0;
  // Kept before the spy replaces it; otherwise the mock would call itself without end.
  const { now } = performance;
  vi.spyOn(performance, "now").mockImplementation(() => now.call(performance) + lostTime);
  const { walkFormulas } = CellStore.prototype;
  vi.spyOn(CellStore.prototype, "walkFormulas").mockImplementation(function (this: CellStore, visit) {
    // Puts the clock one second ahead for each walk through the formulas, far above the 150 ms
    // allowed for a step, without any real waiting.
    lostTime += 1000;
    walkFormulas.call(this, visit);
  });
  service.override(formulaWorkerBuilder, LocalWorkerBuilder);
  const buildWorker = vi.spyOn(LocalWorkerBuilder.prototype, "buildWorker");
  await open(ROWS);
  // The lost time proves that the slow step did occur, and the count of 0 that it was excused.
  expect([column(), lostTime > 0, buildWorker.mock.calls.length]).toEqual(["1 5 6 .", true, 0]);
});

it("replaces a worker that dies, and finishes its calculation", async () => {
  const built: FormulaWorker[] = [];
  class MortalWorkerBuilder extends LocalWorkerBuilder {
    override buildWorker(): FormulaWorker {
      const worker = super.buildWorker();
      built.push(worker);
      const kill = () =>
        worker.onerror?.call(worker as Worker, { preventDefault() {}, message: "killed" } as ErrorEvent);
      // Only the first worker is mortal: it answers no message and reports an error instead.
      // `setImmediate` delays that until `postMessage` has returned.
      return built.length > 1 ? worker : Object.assign(worker, { postMessage: () => void setImmediate(kill) });
    }
  }
  vi.spyOn(logger, "error").mockReturnValue(undefined);
  service.override(formulaWorkerBuilder, MortalWorkerBuilder);
  // The time spent starts at 0, which is already above -1, so the calculation leaves the renderer
  // before its first step.
  service.configure(calculationStore, (store) => (store.maxRendererMs = -1));
  await open(ROWS);
  type(0, 4);
  await calculationStore.finish();
  // The second worker takes over while the file is being opened and also calculates the later
  // edit, so no third one is built.
  expect([column(), built.length]).toEqual(["4 8 9 .", 2]);
});
