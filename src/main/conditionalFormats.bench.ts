/*
 * Measures how a spreadsheet window copes with a large sheet under many overlapping conditional
 * formats. The workbook is generated once as raw sheet XML and shared between rounds through a
 * module-level promise. A round starts the application, opens the bytes under its own file name
 * and takes three timings in the same window. The exported benchmarks then pick one timing each
 * and set a limit for it.
 */
import { cellText } from "@zorvy/ranges";
import { sleep } from "@zorvy/utils";
import { workbookFile } from "@zorvy/workbook/testing";
import type { Benchmark } from "../../scripts/build/benchmark.ts";
import { benchmarkCreator } from "./testing/benchmarkCreator.ts";
import { framesDuring, timeToPaint } from "./testing/frames.ts";
import { DrivenApplication, DrivenWorkbook } from "./testing/index.ts";

const [ROWS, COLUMNS, RULES, ROUNDS, FRAMES] = [20_000, 10, 200, 3, 90];
/**
 * These fragments continue an unfinished cfRule tag: the attributes come first, then the closing
 * bracket of the tag, then the content. Whatever uses them has to add the end tag.
 */
const CONDITIONS = [
  `type="cellIs" operator="greaterThan"><formula>990</formula>`,
  `type="expression"><formula>MOD(A1,97)=$B1</formula>`,
  `type="containsText" operator="containsText" text="77"><formula>NOT(ISERROR(SEARCH("77",A1)))</formula>`,
  `type="top10" rank="10">`,
];

/** Returns a colour scale for all cells, and other rules for overlapping ranges. */
function rules(): string {
  const scale = `<cfvo type="min"/><cfvo type="percentile" val="50"/><cfvo type="max"/><color rgb="FFFF6367"/><color rgb="FFFFEF9C"/><color rgb="FF63BE7B"/>`;
  const others = Array.from({ length: RULES }, (_, at) => {
    // Start rows are 400 apart but a range reaches 2000 rows down, so neighbours overlap. Rule 41
    // goes from row 400, column 1 to row 2400, column 9; the lowest end is 39 * 400 + 2000 =
    // 17,600, still inside the sheet.
    const range = `${cellText((at % 40) * 400, at % COLUMNS)}:${cellText((at % 40) * 400 + 2000, COLUMNS - 1)}`;
    // Relative references count from the top left cell of the range, so A1 is replaced with that
    // cell.
    const condition = CONDITIONS[at % CONDITIONS.length]!.replaceAll("A1", range.split(":")[0]!);
    return `<conditionalFormatting sqref="${range}"><cfRule priority="${at + 1}" dxfId="0" ${condition}</cfRule></conditionalFormatting>`;
  });
  // The other priorities run from 1 to 200, so 999 gives the colour scale the lowest precedence.
  return `${others.join("")}<conditionalFormatting sqref="A:J"><cfRule type="colorScale" priority="999"><colorScale>${scale}</colorScale></cfRule></conditionalFormatting>`;
}

function makeRules(): Promise<Uint8Array> {
  // Values stay within 0 to 999: row 1, column 1 gives 112,648 % 1000 = 648.
  const cells = Array.from({ length: ROWS }, (_, row) =>
    Array.from({ length: COLUMNS }, (_, col) => `<c><v>${(row * 7919 + col * 104_729) % 1000}</v></c>`).join(""),
  );
  const sheetData = `<sheetData>${cells.map((row) => `<row>${row}</row>`).join("")}</sheetData>`;
  const styles = `<dxfs><dxf><font><b/></font></dxf></dxfs>`;
  return workbookFile({ sheets: { Data: sheetData + rules() }, styles });
}

/**
 * Set by the first round; later rounds await the same promise instead of building the file again.
 */
let file: Promise<Uint8Array> | undefined;

async function measure(round: number) {
  const application = await DrivenApplication.start();
  // If the same file had been open before, its old changes would be offered for recovery.
  const bytes = await (file ??= makeRules());
  const window = await DrivenWorkbook.of(await application.openFile(`правила ${round}.xlsx`, bytes));
  await window.resize(1400, 900);
  await sleep(1000);
  const sidebar = await timeToPaint(
    window,
    "pointerdown",
    () => window.choose("ConditionalFormatting"),
    ".tessel-sortable-list > :nth-child(15)",
  );
  await window.click(await window.centerOf("B5"));
  // 5000 exceeds all generated values, so the commit also moves the maximum of the colour scale
  // over the whole sheet.
  await window.type("5000");
  const commit = await timeToPaint(window, "keydown", () => window.press("Enter"));
  const frames = await framesDuring(window, async () => {
    for (let turn = 0; turn < FRAMES; turn++) await window.wheel({ x: 500, y: 500 }, { y: 100 });
  });
  await window.close();
  // Taking the last element as the longest frame relies on framesDuring returning them in
  // ascending order.
  return { sidebar, commit, frame: frames.at(-1)! };
}

const figure = benchmarkCreator("200 conditional formats and a colour scale on 200,000 cells", measure, ROUNDS);

export default [
  figure("a typed number is coloured", "commit", 200),
  figure("the longest frame while the wheel scrolls", "frame", 50),
  figure("the panel with the rules opens", "sidebar", 200),
] satisfies Benchmark[];
