/*
 * Checks how formulas of conditional formats are evaluated against a small workbook in which B1
 * doubles A1. The tests go through the three ways of asking: at once, asynchronously for one cell,
 * and queued in a batch. Calls to the calculation store are spied on to count requests, which
 * shows what was answered from the cache or by a shared promise. The last test replaces the
 * store's answers and the clock, so that it sees the delays alone.
 */
import type { CellPath } from "@zorvy/ranges";
import { setCellValues } from "@zorvy/sheet-operations";
import { logger, service } from "@zorvy/signals";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { commandManager } from "../editing/CommandManager.ts";
import { openInPage } from "../testing/openInPage.ts";
import { calculationStore } from "./CalculationStore.ts";
import { cfFormulaEvaluator } from "./CfFormulaEvaluator.ts";
import { formulaWorkerBuilder } from "./FormulaWorkerBuilder.ts";
import { LocalWorkerBuilder } from "./testing/LocalWorkerBuilder.ts";

/**
 * Paths are sheet, row and column, counted from zero, so [0, 2, 1] is B3.
 */
const A1: CellPath = [0, 0, 0];
const B3: CellPath = [0, 2, 1];

beforeEach(async () => {
  const rows = `<row><c><v>1</v></c><c><f>A1*2</f><v>2</v></c></row>`;
  await openInPage({ sheets: { Data: `<sheetData>${rows}</sheetData>` } });
  service.override(formulaWorkerBuilder, LocalWorkerBuilder);
  service.instantiate(calculationStore);
});

afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
  service.destroy();
});

it("evaluates a formula relative to the formatted cell, and again after a change", async () => {
  // In A1 this is MOD(1,2)+1*10 = 11, in B3 it is MOD(3,2)+2*10 = 21.
  expect([A1, B3].map((cell) => cfFormulaEvaluator.evaluateSync("MOD(ROW(),2)+COLUMN()*10", cell))).toEqual([11, 21]);
  // The second reading repeats the same keys, so it gives true (B1 is then 10) only if the change
  // has emptied the cache.
  const read = () => ["B1>2", "B1/0", "B1+"].map((formula) => cfFormulaEvaluator.evaluateSync(formula, B3));
  expect(read()).toEqual([false, null, null]);
  commandManager.change({}, (context) => setCellValues(context, [{ path: A1, value: 5 }]));
  await calculationStore.finish();
  expect(read()).toEqual([true, null, null]);
});

it.each(["on the page", "in the worker"])("evaluates the formulas of many cells in one batch, %s", async (place) => {
  if (place === "in the worker") {
    calculationStore.maxRendererMs = -1;
    commandManager.change({}, (context) => setCellValues(context, [{ path: A1, value: 3 }]));
  }
  // Results written later would count as a model change and clear the cache and the pending
  // requests in the middle of the test.
  await calculationStore.finish();
  const evaluateAll = vi.spyOn(calculationStore, "evaluateAll");
  const ask = (formula: string) => cfFormulaEvaluator.addToBatchEvaluation(formula, B3);
  const [first, again, failed] = [ask("A1*B1>1"), ask("A1*B1>1"), ask("B1/0")];
  expect(again).toBe(first);
  expect(await Promise.all([first, failed, cfFormulaEvaluator.evaluateAsync("ROW()", B3)])).toEqual([true, null, 3]);
  // The repeated formula shares one queue entry, so the batch holds two requests, while
  // `evaluateAsync` sends its own call with one.
  expect(evaluateAll.mock.calls.map(([requests]) => requests.length).toSorted()).toEqual([1, 2]);
  // A failed formula is cached as `null`, which differs from the `undefined` of an unknown key, so
  // no third call follows.
  expect([await ask("B1/0"), evaluateAll.mock.calls.length]).toEqual([null, 2]);
});

it("waits 5 ms after a pause and 50 ms otherwise, resolves cancelled requests with null, and logs a failure once", async () => {
  await calculationStore.finish();
  vi.useFakeTimers();
  const evaluateAll = vi.spyOn(calculationStore, "evaluateAll").mockResolvedValue([1]);
  const error = vi.spyOn(logger, "error").mockImplementation(() => {});
  const asksAfter = (formula: string, milliseconds: number) => {
    const before = evaluateAll.mock.calls.length;
    const answer = cfFormulaEvaluator.addToBatchEvaluation(formula, A1);
    // The flush calls `evaluateAll` before its first await, so the count has already risen when
    // this returns.
    vi.advanceTimersByTime(milliseconds);
    return [answer, evaluateAll.mock.calls.length > before] as const;
  };
  expect(asksAfter("1", 5)[1]).toBe(true);
  // No time has passed since the flush for "1", so the long delay applies and 49 ms are one too
  // few.
  const [answer, hasAsked] = asksAfter("2", 49);
  expect(hasAsked).toBe(false);
  cfFormulaEvaluator.cancelPendingEvaluations();
  // Cancelling also resets the time of the last flush, which is why "3" waits just 5 ms.
  expect([await answer, asksAfter("3", 5)[1]]).toEqual([null, true]);
  evaluateAll.mockRejectedValue(new Error("gone"));
  for (const formula of ["4", "5"]) await expect(asksAfter(formula, 50)[0]).rejects.toThrow("gone");
  expect(error.mock.calls.map(([message]) => message)).toEqual(["CF batch queue flush error"]);
});
