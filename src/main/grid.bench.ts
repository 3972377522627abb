/*
 * Measures how long a large formatted workbook takes to open, scroll and change sheets, and how
 * much memory the scrolling costs. The first benchmark starts the program as a user would. The
 * other six read their numbers from the object that measure returns, whose steps run in a fixed
 * order: the wheel, the scroll bar, the memory, then the sheet. They all open the same file, which
 * is built on first use.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { sleep, unwrap } from "@zorvy/utils";
import type { Benchmark } from "../../scripts/build/benchmark.ts";
import { benchmarkCreator } from "./testing/benchmarkCreator.ts";
import { framesDuring, timeToPaint } from "./testing/frames.ts";
import { DrivenApplication, DrivenWorkbook, makeFormattedWorkbook } from "./testing/index.ts";
import { rendererMegabytes } from "./testing/processes.ts";
import { START_COMMAND, startAsUser } from "./testing/startAsUser.ts";

const ROWS = 50_000;
const ROUNDS = 3;
const FRAMES = 90;
const WHEEL = 100;

let file: Promise<string> | undefined;

/**
 * The promise itself is kept, not its result, so callers that come while the file is being built
 * wait for the same one instead of building another.
 */
const place = () =>
  (file ??= makeFormattedWorkbook(ROWS, 1000).then(async (bytes) => {
    const path = join((await DrivenApplication.start()).folder, "большая.xlsx");
    writeFileSync(path, bytes);
    return path;
  }));

/**
 * This is the median only if the lengths are in ascending order, which at(-1) for the longest
 * frame needs too. Of 90 lengths it takes index 45.
 */
const middleOf = (lengths: number[]) => lengths[lengths.length >> 1]!;

async function measure() {
  const application = await DrivenApplication.start();
  const window = await DrivenWorkbook.of(unwrap(await application.open(await place())));
  await window.resize(1400, 900);
  await sleep(1500);
  const before = await rendererMegabytes(window);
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
    // The last step is 8 pixels below the bar's lower end, so the drag goes past the end instead
    // of stopping short of it.
    for (let step = 1; step <= FRAMES; step++) await mouse("mouseMoved", bar.y + 8 + (step / FRAMES) * bar.height);
    await mouse("mouseReleased", bar.y + bar.height);
  });
  // Taken before the sheet changes, so that the other sheet's memory isn't counted.
  const memory = (await rendererMegabytes(window)) - before;
  const sheetChange = await timeToPaint(window, "keydown", () => window.press("Mod+PageDown"));
  if ((await window.sheetNames())[0]!.startsWith("[")) throw new Error("The sheet hasn't changed");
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

const figure = benchmarkCreator("a sheet of a million formatted cells", measure, ROUNDS);

export default [
  {
    name: "a sheet of a million formatted cells: from the command to the first screen",
    limit: 3000,
    rounds: ROUNDS,
    prepare: place,
    run: (path: string) => startAsUser("First screen is painted", [...START_COMMAND, path], (time) => time),
  },
  figure("a frame while the wheel scrolls", "wheel", 16),
  figure("the longest one", "longestByWheel", 50),
  figure("a frame while the scroll bar is dragged", "bar", 16),
  figure("the longest one", "longestByBar", 50),
  figure("a change of the sheet", "sheetChange", 100),
  figure("what its page's memory grows by from top to bottom", "memory", 100, "MB"),
] satisfies Benchmark[];
