/*
 * Measures how long an open workbook of 1,600 rows takes to become a PDF file. The preparation
 * opens the workbook, and its window is passed to the run, which exports it.
 */
import { join } from "node:path";
import { sleep, unwrap } from "@zorvy/utils";
import type { Benchmark } from "../../scripts/build/benchmark.ts";
import { DrivenApplication, DrivenWorkbook, makeFormattedWorkbook } from "./testing/index.ts";

/** This many rows fill fifty pages from top to bottom, and their columns two pages side by side. */
const ROWS = 1600;

/**
 * Gives each export its own file name: the first run writes 1.pdf, the next 2.pdf.
 */
let exports = 0;

async function open(): Promise<DrivenWorkbook> {
  const application = await DrivenApplication.start();
  // The first window stays open, and the others are closed before the workbook opens.
  for (const window of application.windows.slice(1)) await window.close();
  const bytes = await makeFormattedWorkbook(ROWS, 1);
  const window = await DrivenWorkbook.of(await application.openFile("сто страниц.xlsx", bytes));
  await sleep(1000);
  return window;
}

export default [
  {
    name: "100 pages of a workbook go into a PDF file",
    limit: 5000,
    rounds: 3,
    prepare: open,
    run: async (window: DrivenWorkbook) => {
      const application = await DrivenApplication.start();
      unwrap(await application.exportPdf(window, join(application.folder, `${++exports}.pdf`)));
    },
  },
] satisfies Benchmark[];
