/*
 * Measures how quickly a workbook responds when a whole column has a drop-down list with 10,000
 * source cells. Each round opens the file in a new window and times four things in turn: the list
 * appears, a typed value is accepted, the wheel scrolls, and the panel of the rules opens.
 * `benchmarkCreator` turns each field of the result into a figure with its own limit.
 */
import { sleep } from "@zorvy/utils";
import { workbookFile } from "@zorvy/workbook/testing";
import type { Benchmark } from "../../scripts/build/benchmark.ts";
import { benchmarkCreator } from "./testing/benchmarkCreator.ts";
import { framesDuring, timeToPaint } from "./testing/frames.ts";
import { DrivenApplication, DrivenWorkbook } from "./testing/index.ts";

const [ROWS, SOURCES, ROUNDS, FRAMES] = [20_000, 10_000, 3, 90];

/** Returns a workbook with a column of lists that are shown as chips. Their values come from cells of another sheet. */
function makeLists(): Promise<Uint8Array> {
  // The values repeat after 10,000 rows, so row 10,000 has "Value 0" again and each cell of the
  // data has a match in the list.
  const column = (count: number) =>
    Array.from({ length: count }, (_, row) => `<row><c t="str"><v>Value ${row % SOURCES}</v></c></row>`).join("");
  // The rule covers all 1,048,576 rows although only 20,000 are filled, and its source is a whole
  // column too.
  const list = `<dataValidations><dataValidation type="list" showErrorMessage="1" sqref="A1:A1048576" qix:viewType="chip">
    <formula1>List!$A:$A</formula1></dataValidation></dataValidations>`;
  const sheets = {
    Data: `<sheetData>${column(ROWS)}</sheetData>${list}`,
    List: `<sheetData>${column(SOURCES)}</sheetData>`,
  };
  return workbookFile({ sheets });
}

/**
 * Holds the promise, so the file is made once and shared by all rounds.
 */
let file: Promise<Uint8Array> | undefined;

async function measure(round: number) {
  const application = await DrivenApplication.start();
  // If the same file had been open before, its old changes would be offered for recovery.
  const bytes = await (file ??= makeLists());
  const window = await DrivenWorkbook.of(await application.openFile(`списки ${round}.xlsx`, bytes));
  await window.resize(1400, 900);
  await sleep(1000);
  await window.click(await window.centerOf("A5"));
  const list = await timeToPaint(window, "keydown", () => window.press("Alt+ArrowDown"), ".zrv-value-list-row");
  await window.press("Escape");
  await window.type("value 77");
  const commit = await timeToPaint(window, "keydown", () => window.press("Enter"));
  const frames = await framesDuring(window, async () => {
    for (let turn = 0; turn < FRAMES; turn++) await window.wheel({ x: 500, y: 500 }, { y: 100 });
  });
  await window.click("[data-menu=data]");
  const sidebar = await timeToPaint(
    window,
    "pointerdown",
    () => window.choose("ShowValidations"),
    ".tessel-panel-form",
  );
  await window.close();
  // The last frame is reported as the longest, which relies on `framesDuring` returning them in
  // ascending order.
  return { list, commit, frame: frames.at(-1)!, sidebar };
}

const figure = benchmarkCreator("A list of 10,000 cells over a whole column", measure, ROUNDS);

export default [
  figure("it drops down", "list", 200),
  figure("a typed value is taken", "commit", 200),
  figure("the longest frame while the wheel scrolls", "frame", 50),
  figure("its panel opens", "sidebar", 200),
] satisfies Benchmark[];
