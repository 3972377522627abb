/*
 * Times the work with a long list, the start with a blank workbook, and the memory that pop-ups
 * leave behind. The figures for the list come from one function, work, whose steps build on the
 * state that earlier ones left, such as the selection, the filter or an undone change. For waits
 * that a user would notice, timeUntil gets the input event and the condition in the page that ends
 * the wait. The two other benchmarks have functions of their own.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { cellText } from "@zorvy/ranges";
import { sleep } from "@zorvy/utils";
import { workbookFile } from "@zorvy/workbook/testing";
import type { Benchmark } from "../../scripts/build/benchmark.ts";
import { benchmarkCreator } from "./testing/benchmarkCreator.ts";
import { DrivenApplication, DrivenWorkbook, openEveryPopup } from "./testing/index.ts";
import { rendererMegabytes } from "./testing/processes.ts";
import { START_COMMAND, startAsUser } from "./testing/startAsUser.ts";
import { timeUntil } from "./testing/timeUntil.ts";

const ROWS = 20_000;
const COLUMNS = 10;
const ROUNDS = 3;

/** Returns a workbook with a header row. Each other row has a unique text, a repeated one and eight numbers. */
function makeList(count = ROWS): Promise<Uint8Array> {
  const text = (value: string) => ` t="inlineStr"><is><t>${value}</t></is></c>`;
  const rows = Array.from({ length: count }, (_, row) => {
    const cells = Array.from({ length: COLUMNS }, (_, col) => {
      // Spreads the values without chance, so each run gets the same file. Row 1 and column 2 give
      // 7919 + 209,458 = 217,377, which leaves 17,371 and is written as 173.71.
      const value = (row * 7919 + col * 104_729) % 100_003;
      const start = `<c r="${cellText(row, col)}"`;
      if (row === 0) return start + text(`Графа ${col + 1}`);
      // As 7919 and 20,000 have no common divisor, no number occurs twice, and the rows aren't in
      // order: 7919, 15838, 3757.
      if (col === 0) return start + text(`Договор № ${(row * 7919) % ROWS}`);
      return start + (col === 1 ? text(`Отдел ${value % 50}`) : `><v>${value / 100}</v></c>`);
    });
    return `<row r="${row + 1}">${cells.join("")}</row>`;
  });
  return workbookFile({ sheets: { Список: `<sheetData>${rows.join("")}</sheetData>` } });
}

async function open(name: string, bytes: Uint8Array): Promise<DrivenWorkbook> {
  const application = await DrivenApplication.start();
  const window = await DrivenWorkbook.of(await application.openFile(name, bytes));
  await window.press("Mod+Home");
  return window;
}

/**
 * Returns the processor time of the renderer's main thread for an arrow key, including the updates of the toolbar and
 * everything else that depends on the selection.
 */
async function timeArrow(window: DrivenWorkbook): Promise<number> {
  const KEYS = 60;
  const session = await window.session();
  await session.ask("Performance.enable", { timeDomain: "threadTicks" });
  // The metric is a running total in seconds, so two readings are subtracted, and the factor turns
  // them into milliseconds.
  const worked = async () =>
    (await session.ask("Performance.getMetrics")).metrics.find(({ name }) => name === "TaskDuration")!.value * 1000;
  const before = await worked();
  // Every fourth key goes right, starting with the first: 15 of the 60, while 45 go down.
  for (let key = 0; key < KEYS; key++) await window.press(key % 4 ? "ArrowDown" : "ArrowRight");
  return ((await worked()) - before) / KEYS;
}

const ACTIVE_TEXT = `document.querySelector(".zrv-formula-input").textContent`;
const COUNT = `document.querySelector('[data-testid="search-count"]')?.textContent`;

async function work() {
  const window = await open("список.xlsx", await makeList());
  const arrow = await timeArrow(window);
  await window.press("Mod+Home");

  // The observer must be there before everything is selected, or it could miss the task. With
  // void, the expression doesn't return the observer.
  await window.evaluate(`void new PerformanceObserver((list) => {
    globalThis.longestTask = Math.max(globalThis.longestTask ?? 0, ...list.getEntries().map(({ duration }) => duration));
  }).observe({ type: "longtask" })`);
  await window.press("Mod+KeyA");
  await window.waitFor(`document.querySelector('[data-testid="selection-results"]')?.textContent`);
  // The browser only reports tasks longer than 50 ms.
  const statistics = await window.evaluate<number>("globalThis.longestTask ?? 0");

  await window.press("Mod+Home", "Mod+KeyF");
  const find = await timeUntil(window, "input", `/ из /.test(${COUNT})`, () => window.insertText("99"));
  await window.press("Escape", "Mod+Home", "Mod+Alt+KeyF");
  await window.find(".zrv-filter-button");
  // The renderer measures its rows again for the new filter.
  await sleep(500);
  const popup = await timeUntil(window, "keydown", `document.querySelector("[data-testid=filter-apply]")`, () =>
    window.press("Alt+ArrowDown"),
  );
  await window.insertText("№ 1");
  const isFiltered = `document.querySelector("[data-filtered=true]")`;
  const filter = await timeUntil(window, "click", isFiltered, () => window.click("[data-testid=filter-apply]"));
  // Undoing the filter brings all rows back, so the sort covers the whole list. The active cell
  // moves below the header, where a changed text shows that the sort is done.
  await window.press("Mod+KeyZ", "ArrowDown", "Mod+Space");
  // Turned into a string literal, since it becomes part of an expression for the page.
  const second = JSON.stringify(await window.evaluate(ACTIVE_TEXT));
  const sort = await timeUntil(window, "keydown", `${ACTIVE_TEXT} !== ${second}`, () => window.press("Mod+Alt+Period"));
  await window.close();
  return { arrow, statistics, find, popup, filter, sort };
}

/** The browser only saves compiled code if it runs for a while. */
const CODE_CACHE_DELAY_MS = 4000;
let warmedUp: Promise<unknown> | undefined;

async function timeBlank(restMs = 0): Promise<number> {
  const path = join((await DrivenApplication.start()).folder, "пустая.xlsx");
  writeFileSync(path, await workbookFile());
  // The rest comes after the time has been taken, so it isn't part of the result.
  return startAsUser("First screen is painted", [...START_COMMAND, path], (time) => sleep(restMs).then(() => time));
}

/** Returns the memory that is still in use after every pop-up was opened a hundred times. */
async function weighPopups(): Promise<number> {
  const window = await open("короткий.xlsx", await makeList(20));
  await window.press("Mod+Alt+KeyF");
  // Measured with the filter already on, so its buttons don't count as left over.
  const before = await rendererMegabytes(window);
  for (let time = 0; time < 100; time++) await openEveryPopup(window);
  const left = (await rendererMegabytes(window)) - before;
  await window.close();
  return left;
}

const figure = benchmarkCreator("a list of 20,000 rows", work, ROUNDS);

export default [
  figure("sorting it", "sort", 1000),
  figure("filtering it", "filter", 1000),
  figure("finding a text", "find", 500),
  figure("the pop-up of a column with as many values", "popup", 300),
  figure("the longest task while all of it is summed up", "statistics", 50),
  figure("the page's work for an arrow key", "arrow", 16),
  {
    name: "from the start to a blank workbook that takes typing",
    limit: 2000,
    rounds: ROUNDS,
    // Two starts in a row, each with a rest long enough for the code to be saved. The stored
    // promise keeps them from being repeated for later calls.
    prepare: () => (warmedUp ??= timeBlank(CODE_CACHE_DELAY_MS).then(() => timeBlank(CODE_CACHE_DELAY_MS))),
    // The function in between matters: run gets what prepare resolved to, here a time, and
    // timeBlank would take it for its rest.
    run: () => timeBlank(),
  },
  {
    name: "what a hundred openings of every pop-up leave in a workbook's page",
    limit: 10,
    unit: "MB",
    rounds: 1,
    run: weighPopups,
  },
] satisfies Benchmark[];
