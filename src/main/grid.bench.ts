import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { cellText } from "@zorvy/ranges";
import { sleep, unwrap } from "@zorvy/utils";
import { workbookFile } from "@zorvy/workbook/testing";
import { unzipSync, zipSync } from "fflate";
import type { Benchmark } from "../../scripts/build/benchmark.ts";
import { DrivenApplication, DrivenWorkbook } from "./testing/index.ts";
import { pageMegabytes } from "./testing/processes.ts";
import { COMMAND, startAsUser } from "./testing/startAsUser.ts";

const ROWS = 50_000;
const COLUMNS = 20;
const ROUNDS = 3;
const FRAMES = 90;
const WHEEL = 100;

const styles = `<numFmts count="1"><numFmt numFmtId="164" formatCode="#,##0.00\\ &quot;₽&quot;;[Red]\\-#,##0.00\\ &quot;₽&quot;"/></numFmts>
  <fonts count="3"><font><sz val="11"/><name val="Calibri"/></font><font><b/><sz val="11"/><name val="Calibri"/></font>
  <font><i/><sz val="10"/><color rgb="FF1F4E79"/><name val="Arial"/></font></fonts>
  <fills count="3"><fill><patternFill patternType="none"/></fill><fill><patternFill patternType="gray125"/></fill>
  <fill><patternFill patternType="solid"><fgColor rgb="FFFFF2CC"/></patternFill></fill></fills>
  <borders count="2"><border/><border><left style="thin"><color auto="1"/></left><right style="thin"><color auto="1"/></right>
  <top style="thin"><color auto="1"/></top><bottom style="thin"><color auto="1"/></bottom></border></borders>
  <cellStyleXfs count="1"><xf/></cellStyleXfs>
  <cellXfs count="6"><xf/><xf fontId="1" fillId="2" borderId="1"/><xf numFmtId="164"/><xf numFmtId="14" fontId="2"/>
  <xf numFmtId="10" borderId="1"/><xf fontId="2"><alignment horizontal="center"/></xf></cellXfs>
  <cellStyles count="1"><cellStyle name="Normal" xfId="0" builtinId="0"/></cellStyles>`;

/** Numbers, dates, shares, texts and formulas side by side, in fonts, colours and frames. */
function rowAt(row: number): string {
  const cells = Array.from({ length: COLUMNS }, (_, col) => {
    const [place, value] = [cellText(row, col), (row * 7919 + col * 104_729) % 100_003];
    if (col % 5 === 0) return `<c r="${place}" s="${col ? 5 : 1}" t="s"><v>${value % 500}</v></c>`;
    if (col % 5 === 1) return `<c r="${place}" s="2"><v>${value / 100 - 300}</v></c>`;
    if (col % 5 === 2) return `<c r="${place}" s="3"><v>${40_000 + (value % 5000)}</v></c>`;
    if (col % 5 === 3) return `<c r="${place}" s="4"><v>${value / 100_003}</v></c>`;
    return `<c r="${place}"><f>${cellText(row, col - 3)}*2</f><v>${value / 50}</v></c>`;
  });
  return `<row r="${row + 1}">${cells.join("")}</row>`;
}

/** On two sheets. The second one is small. */
async function makeFile(): Promise<Uint8Array> {
  const namespace = 'xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"';
  const blank = unzipSync(
    await workbookFile({ sheets: { Данные: "<sheetData/>", Итоги: "<sheetData/>" }, strings: [] }),
  );
  const sheetOf = (count: number) => {
    const rows = Array.from({ length: count }, (_, row) => rowAt(row)).join("");
    return Buffer.from(`<worksheet ${namespace}><sheetData>${rows}</sheetData></worksheet>`);
  };
  const strings = Array.from({ length: 500 }, (_, at) => `<si><t>Оплата № ${at}</t></si>`).join("");
  return zipSync(
    {
      ...blank,
      "xl/worksheets/sheet1.xml": sheetOf(ROWS),
      "xl/worksheets/sheet2.xml": sheetOf(1000),
      "xl/sharedStrings.xml": Buffer.from(`<sst ${namespace} count="500" uniqueCount="500">${strings}</sst>`),
      "xl/styles.xml": Buffer.from(`<styleSheet ${namespace}>${styles}</styleSheet>`),
    },
    { level: 3 },
  );
}

let file: Promise<string> | undefined;

const place = () =>
  (file ??= makeFile().then(async (bytes) => {
    const path = join((await DrivenApplication.start()).folder, "большая.xlsx");
    writeFileSync(path, bytes);
    return path;
  }));

/** Watches the frames of a page until it is asked for their lengths. */
const WATCH_FRAMES = `{
  const frames = globalThis.frames_ = [];
  let last = performance.now();
  const note = () => {
    const now = performance.now();
    frames.push(now - last);
    last = now;
    if (globalThis.frames_ === frames) requestAnimationFrame(note);
  };
  requestAnimationFrame(note);
}`;

async function framesDuring(window: DrivenWorkbook, act: () => Promise<unknown>): Promise<number[]> {
  await window.evaluate(WATCH_FRAMES);
  await act();
  return window.evaluate<number[]>(
    `(() => { const frames = frames_.slice(2).sort((a, b) => a - b); frames_ = undefined; return frames; })()`,
  );
}

const middleOf = (lengths: number[]) => lengths[lengths.length >> 1]!;

async function measure() {
  const application = await DrivenApplication.start();
  const window = await DrivenWorkbook.of(unwrap(await application.open(await place())));
  await window.resize(1400, 900);
  await sleep(1500);
  const before = await pageMegabytes(window);
  const point = { x: 600, y: 500 };
  const byWheel = await framesDuring(window, async () => {
    for (let turn = 0; turn < FRAMES; turn++) await window.wheel(point, { y: WHEEL });
  });
  const bar = await window.find(".zrv-scroll-bar[data-axis=y]");
  const x = bar.x + bar.width / 2;
  const session = await window.session();
  const byBar = await framesDuring(window, async () => {
    const mouse = (type: string, y: number) =>
      session.ask("Input.dispatchMouseEvent", { type, x, y, button: "left", buttons: 1, clickCount: 1 } as any);
    await mouse("mousePressed", bar.y + 8);
    for (let step = 1; step <= FRAMES; step++) await mouse("mouseMoved", bar.y + 8 + (step / FRAMES) * bar.height);
    await mouse("mouseReleased", bar.y + bar.height);
  });
  const memory = (await pageMegabytes(window)) - before;
  const sheetChange = await window.evaluate<number>(`(async () => {
    const start = performance.now();
    document.querySelector("[role=tab][aria-selected=false]").dispatchEvent(new MouseEvent("mousedown", { bubbles: true }));
    await new Promise(requestAnimationFrame);
    await new Promise((resolve) => setTimeout(resolve));
    return performance.now() - start;
  })()`);
  await window.close();
  return {
    wheel: middleOf(byWheel),
    longestByWheel: byWheel.at(-1)!,
    bar: middleOf(byBar),
    longestByBar: byBar.at(-1)!,
    sheetChange,
    memory,
  };
}

const measured: Awaited<ReturnType<typeof measure>>[] = [];

/** The figures come from the same rounds. */
function figure(name: string, key: keyof (typeof measured)[number], limit: number, unit?: string): Benchmark {
  let round = 0;
  const run = async () => (measured[round++] ??= await measure())[key];
  return { name: `a sheet of a million formatted cells: ${name}`, limit, unit, rounds: ROUNDS, run };
}

export default [
  {
    name: "a sheet of a million formatted cells: from the command to the first screen",
    limit: 3000,
    rounds: ROUNDS,
    prepare: place,
    run: (path: string) => startAsUser("First screen is painted", [...COMMAND, path], (time) => time),
  },
  figure("a frame while the wheel scrolls", "wheel", 17),
  figure("the longest one", "longestByWheel", 50),
  figure("a frame while the scroll bar is dragged", "bar", 17),
  figure("the longest one", "longestByBar", 50),
  figure("a change of the sheet", "sheetChange", 100),
  figure("what its page's memory grows by from top to bottom", "memory", 100, "MB"),
] satisfies Benchmark[];
