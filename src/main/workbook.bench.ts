/*
 * Measures time, pauses and memory for workbooks of up to five million cells. The files are
 * generated as XML and zipped directly, then opened in a driven application or passed to a
 * separately started one. `work` collects all figures of one session with opening, changing and
 * saving, while the memory of a page is measured as the difference from a workbook with one row.
 * Ledgers and the warm-up are kept between benchmarks, so their cost arises once and outside the
 * timed parts.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { ArchiveReader } from "@zorvy/core-contracts";
import { cellText } from "@zorvy/ranges";
import { sleep, unwrap } from "@zorvy/utils";
import { type Cells, readSpreadsheetPackage } from "@zorvy/workbook";
import { workbookFile } from "@zorvy/workbook/testing";
import { unzipSync, zipSync } from "fflate";
import type { Benchmark } from "../../scripts/build/benchmark.ts";
import { benchmarkCreator } from "./testing/benchmarkCreator.ts";
import { DrivenApplication, DrivenWorkbook, measureLongestPause, waitFor } from "./testing/index.ts";
import { rendererMegabytes, workerMegabytes } from "./testing/processes.ts";
import { START_COMMAND, startAsUser } from "./testing/startAsUser.ts";

const ROWS = 50_000;
const COLUMNS = 20;
/**
 * The worker releases its memory two seconds after its work. By then, the renderer has also released the data that it
 * only needed for opening.
 */
const RELEASE_DELAY_MS = 3000;

/**
 * Supplies the remaining parts of the package, so that `makeWorkbook` only has to write the sheet
 * and the strings.
 */
const blank = await workbookFile({ strings: [] });

/** Returns a workbook whose rows each contain a unique text, seventeen numbers and two formulas. */
function makeLedger(count: number): Uint8Array {
  let seed = 1;
  // A simple generator with a fixed seed gives the same file in each run. The first amount is
  // 48,271 / 100 = 482.71. The product stays far below 2^53, so no digits are lost.
  const amount = () => ((seed = (seed * 48_271) % 2_147_483_647) % 10_000_000) / 100;
  const rowAt = (_: unknown, row: number) => {
    const cell = (col: number, content: string, type = "") => `<c r="${cellText(row, col)}"${type}>${content}</c>`;
    // With 20 columns these are 17 numbers in B to R. The text is in A, and the formulas follow in
    // S and T at the indexes 18 and 19.
    const numbers = Array.from({ length: COLUMNS - 3 }, (_, col) => cell(col + 1, `<v>${amount()}</v>`));
    const formulas = [`SUM(B${row + 1}:R${row + 1})`, `S${row + 1}*0.2`].map((formula, at) =>
      cell(COLUMNS - 2 + at, `<f>${formula}</f><v>${amount()}</v>`),
    );
    return `<row r="${row + 1}">${cell(0, `<v>${row}</v>`, ' t="s"')}${numbers.join("")}${formulas.join("")}</row>`;
  };
  const strings = Array.from({ length: count }, (_, row) => `Оплата по договору № ${row}`);
  return makeWorkbook(Array.from({ length: count }, rowAt), strings);
}

/** `workbookFile` would parse this many cells, which takes too long. */
function makeWorkbook(rows: string[], strings: string[], count = strings.length): Uint8Array {
  const namespace = 'xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"';
  const items = strings.map((text) => `<si><t>${text}</t></si>`).join("");
  // The parts of the blank workbook come first, so the two below replace its sheet and its
  // strings.
  return zipSync(
    {
      ...unzipSync(blank),
      "xl/worksheets/sheet1.xml": Buffer.from(
        `<worksheet ${namespace}><sheetData>${rows.join("")}</sheetData></worksheet>`,
      ),
      "xl/sharedStrings.xml": Buffer.from(`<sst ${namespace} count="${count}" uniqueCount="${count}">${items}</sst>`),
    },
    { level: 3 },
  );
}

const ledgers = new Map<number, Uint8Array>();

function ledger(rows = ROWS): Uint8Array {
  if (!ledgers.has(rows)) ledgers.set(rows, makeLedger(rows));
  return ledgers.get(rows)!;
}

async function place(bytes: Uint8Array): Promise<string> {
  const path = join((await DrivenApplication.start()).folder, "реестр.xlsx");
  writeFileSync(path, bytes);
  return path;
}

/**
 * The time is taken before the rest and passed on unchanged, so the rest only keeps the
 * application running longer.
 */
const timeStart = (path: string, restMs = 0) =>
  startAsUser("The workbook is in its page", [...START_COMMAND, path], (time) => sleep(restMs).then(() => time));

let warmedUp: Promise<unknown> | undefined;

/** The browser only saves compiled code if it runs for a while. */
async function prepareStart(rows: number): Promise<string> {
  // The promise is shared, so both benchmarks of the start wait for the same two warm-up runs.
  await (warmedUp ??= place(ledger(1)).then(async (path) => [
    await timeStart(path, 4000),
    await timeStart(path, 4000),
  ]));
  return place(ledger(rows));
}

async function megabytesOf(bytes: Uint8Array): Promise<number> {
  const application = await DrivenApplication.start();
  const window = await DrivenWorkbook.of(unwrap(await application.open(await place(bytes))));
  await sleep(RELEASE_DELAY_MS);
  return rendererMegabytes(window).finally(() => window.close());
}

/**
 * The first window is closed before the second is opened, so neither is measured beside the other.
 * The difference leaves what the content itself costs.
 */
const beyondOneRow = async (bytes: Uint8Array) => (await megabytesOf(bytes)) - (await megabytesOf(ledger(1)));

/** Opens the ledger, changes a cell and saves. */
async function work() {
  const application = await DrivenApplication.start();
  // This isn't awaited yet, because the pause has to be measured while the file is being opened.
  const opening = application.open(await place(ledger()));
  const hasAsked = `performance.getEntriesByName("zorvy:openFileStart").length`;
  const early = await waitFor("the page", async () => {
    // The window may not exist yet, and its page can refuse scripts while it loads. Both count as
    // "not yet", and the wait tries again.
    const window = application.windows[1];
    return !!(await window?.evaluate(hasAsked).catch(() => false)) && window;
  });
  const pauseOfOpening = await measureLongestPause(early);
  const window = await DrivenWorkbook.of(unwrap(await opening));
  const openingPause = await pauseOfOpening();
  const isDirty = () => window.window.title().endsWith(")");
  await window.setNumber("B2", 42);
  // Without this wait the title could still be clean after the key, and the save would seem to
  // take no time.
  await waitFor("the change", isDirty);
  const pauseOfSaving = await measureLongestPause(window);
  const start = performance.now();
  await window.press("Mod+KeyS");
  await waitFor("the save", () => !isDirty());
  const saving = performance.now() - start;
  const savingPause = await pauseOfSaving();
  await sleep(RELEASE_DELAY_MS);
  // VmHWM is the highest resident memory so far and VmRSS the present one, so the second is only
  // meaningful after the delay.
  const worker = { workerPeak: workerMegabytes("VmHWM"), workerAtRest: workerMegabytes("VmRSS") };
  await window.close();
  return { openingPause, saving, savingPause, ...worker };
}

const ROUNDS = 3;
const figure = benchmarkCreator("a workbook of a million cells", work, ROUNDS);

export default [
  {
    name: "a workbook of a million cells: from the start to the model in the page",
    limit: 2500,
    prepare: () => prepareStart(ROWS),
    run: timeStart,
  },
  figure("the longest pause of its page while it opens", "openingPause", 50),
  figure("a save after one changed cell", "saving", 5000),
  figure("the longest pause of its page during that", "savingPause", 50),
  figure("the peak of its worker", "workerPeak", 400, "MB"),
  figure("its worker at rest", "workerAtRest", 120, "MB"),
  {
    name: "a workbook of a million cells: the model in the page",
    limit: 80,
    unit: "MB",
    rounds: 1,
    run: () => beyondOneRow(ledger()),
  },
  {
    name: "a workbook of a million cells: reading each of them",
    limit: 100,
    async prepare() {
      const { model } = unwrap(await readSpreadsheetPackage(unwrap(ArchiveReader.open(ledger()))));
      return model.worksheet[0]!.sheetData;
    },
    // Reads 50,000 × 20 = 1,000,000 cells. The sum is returned so that the reads have a result
    // that is used.
    run(cells: Cells) {
      let sum = 0;
      for (let row = 0; row < ROWS; row++) for (let col = 0; col < COLUMNS; col++) sum += cells.numberAt(row, col);
      return { sum };
    },
  },
  {
    name: "a workbook with only the last cell, and a billion strings by its count: the model in the page",
    limit: 1,
    unit: "MB",
    rounds: 1,
    // The cell is in the last row and column, and the file claims a billion strings but contains
    // one. Memory reserved by position or by the claimed count would far exceed 1 MB.
    run: () =>
      beyondOneRow(makeWorkbook(['<row r="1048576"><c r="XFD1048576" t="s"><v>0</v></c></row>'], ["последняя"], 1e9)),
  },
  {
    name: "a workbook of five million cells: from the start to the model in the page",
    limit: 15_000,
    rounds: 1,
    // 250,000 rows of 20 cells make the five million.
    prepare: () => prepareStart(5 * ROWS),
    run: timeStart,
  },
] satisfies Benchmark[];
