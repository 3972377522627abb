/*
 * Measures how long edits take until the results of the dependent formulas are written, and how
 * long the event loop is blocked meanwhile. Each benchmark opens its workbook and lets the first
 * calculation finish in `prepare`, so that `run` covers just the edit and what follows from it.
 * One workbook is a chain in which each formula needs the one above, the other a large list that
 * is sorted, filled and rearranged.
 */
import { AppLoadingState, appStore } from "@zorvy/editor-shared";
import { fontRuler } from "@zorvy/graphics";
import { FileRuler } from "@zorvy/graphics/testing";
import { cellText } from "@zorvy/ranges";
import {
  buildClipboardRange,
  type InstructionContext,
  moveLines,
  setCellValues,
  sortRows,
} from "@zorvy/sheet-operations";
import { largeWorkbook } from "@zorvy/sheet-operations/testing";
import { service } from "@zorvy/signals";
import { type SpreadsheetModel, WorkbookDraft } from "@zorvy/workbook";
import { openWorkbook } from "@zorvy/workbook/testing";
import type { Benchmark } from "../../../../scripts/build/benchmark.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { calculationStore } from "./CalculationStore.ts";

const FORMULAS = 100_000;

service.override(fontRuler, FileRuler);

// Workers exist only in the browser.
service.configure(calculationStore, (store) => (store.maxRendererMs = Number.POSITIVE_INFINITY));

async function open(model: SpreadsheetModel): Promise<void> {
  commandManager.load(model);
  appStore.appLoadingState = AppLoadingState.Complete;
  service.instantiate(calculationStore);
  // Without this wait, the calculation after loading would be counted in the timed run.
  await calculationStore.finish();
}

/**
 * A1 holds 1, A2 is A1+1, and so on down to A100001. An edit of A1 thus reaches all formulas, one
 * after the other: with 5 in A1 the last becomes 100,005.
 */
async function openChain(): Promise<void> {
  const draft = new WorkbookDraft(await openWorkbook());
  const cells = draft.cells(0)!;
  cells.setCell(0, 0, { v: { v_: "1" } });
  for (let row = 1; row <= FORMULAS; row++) cells.setCell(row, 0, { f: { v_: `${cellText(row - 1, 0)}+1` } });
  await open(draft.finish());
}

/** A benchmark on 50,000 rows with two columns of formulas. */
const timedOnList = (name: string, operate: (context: InstructionContext) => unknown): Benchmark => ({
  name: `calculation: ${name}, with all results written`,
  limit: 1500,
  rounds: 3,
  prepare: async () => open(await largeWorkbook()),
  run: async () => {
    commandManager.change({}, operate);
    await calculationStore.finish();
  },
});

const change = (value: number) =>
  commandManager.change({}, (context) => setCellValues(context, [{ path: [0, 0, 0], value }]));

/** Returns the longest time for which the event loop was blocked, in milliseconds. */
async function longestTask(): Promise<number> {
  let [longest, last] = [0, performance.now()];
  let isRunning = true;
  // Runs once per turn of the event loop, so the gap between two calls is at least as long as any
  // task between them.
  const watch = () => {
    const now = performance.now();
    longest = Math.max(longest, now - last);
    last = now;
    if (isRunning) setImmediate(watch);
  };
  // Scheduled before the edit, so that the synchronous part of the edit falls into the first gap.
  setImmediate(watch);
  change(7);
  await calculationStore.finish();
  // Lets the callback that is already queued run first and record the last gap; without it, a long
  // final task would be missed.
  await new Promise(setImmediate);
  isRunning = false;
  return longest;
}

/**
 * Areas are sheet, top, left, bottom and right from zero: [0, 0, 0, 49_999, 19] is A1:T50000 of
 * the first sheet. Rows of -1 stand for the full height, so [0, -1, 2, -1, 2] is column C.
 */
export default [
  {
    name: "calculation: an edit that feeds 100,000 formulas, with all results written",
    limit: 300,
    prepare: openChain,
    run: async () => {
      change(5);
      await calculationStore.finish();
    },
  },
  timedOnList("50,000 rows sorted", (context) =>
    sortRows(context, { area: [0, 0, 0, 49_999, 19], column: 9, order: { descending: true } }),
  ),
  timedOnList("a formula filled down 50,000 rows", (context) =>
    buildClipboardRange(context, [0, 0, 18, 0, 18], [0, 1, 18, 49_999, 18]),
  ),
  timedOnList("a column moved beside 100,000 formulas", (context) => moveLines(context, [0, -1, 2, -1, 2], 7)),
  { name: "calculation: the longest task of that", limit: 50, prepare: openChain, run: longestTask },
] satisfies Benchmark[];
