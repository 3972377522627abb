/*
 * Measures how shared editing performs in real windows on a long document. One run times keys from
 * one user's window to another's, one lets a window catch up on thousands of stored bundles after
 * its connection was cut, and one types for a long time without a network. Each starts its own
 * site and closes it again. The last two yield two figures each, so their promises are kept and
 * shared between the benchmarks listed at the end.
 */
import { TestApiRequest } from "@zorvy/constants";
import { enableEventHistory } from "@zorvy/document-crdt";
import { TestEditor, typeText } from "@zorvy/document-editor/testing";
import {
  DrivenDocument,
  makeLongDocument,
  pressTypicalKey,
  recordKeyTimes,
  rendererMegabytes,
  timeTyping,
  waitFor,
} from "@zorvy/main/testing";
import { createZone } from "@zorvy/signals";
import { sleep } from "@zorvy/utils";
import { SeededRandom } from "@zorvy/utils/testing";
import type { Chunk } from "@zorvy/zizove";
import { documentPackage } from "@zorvy/zizove/testing";
import type { Benchmark } from "../../../../scripts/build/benchmark.ts";
import { type SharedFile, switchNetwork, TestSite } from "../testing/index.ts";
import { createExchange } from "./createExchange.ts";

const KEYS = 100;
const BUNDLES = 5000;
const ANNA = { id: 1, name: "Анна", canEdit: true };
const BORIS = { id: 2, name: "Борис", canEdit: true };

/** Records the time at which the web page first draws each number that is followed by "к". */
const noteWords = `{
  const { fillText } = CanvasRenderingContext2D.prototype;
  globalThis.drawn = {};
  CanvasRenderingContext2D.prototype.fillText = function (text, ...place) {
    for (const word of text.match(/\\d+к/g) ?? []) drawn[word] ??= performance.timeOrigin + performance.now();
    fillText.call(this, text, ...place);
  };
}`;

/**
 * Adding timeOrigin turns the page's own clock into absolute time, as in the other script, so that
 * times from two windows can be subtracted. Only the "к" that ends each number is noted, so the
 * position in the array equals the number typed.
 */
const noteKeys = `{
  globalThis.pressed = [];
  addEventListener("keydown", ({ key, timeStamp }) => key === "к" && pressed.push(performance.timeOrigin + timeStamp), true);
}`;

/** Returns the 95th percentile of the time from a keystroke to its appearance in the other window. */
async function timeKeys(): Promise<number> {
  const site = await TestSite.start();
  const file = await site.share("отчёт.docx", makeLongDocument(), { editing: "crdt" });
  const anna = await DrivenDocument.of(await site.open(file, ANNA));
  const boris = await DrivenDocument.of(await site.open(file, BORIS));
  // Both scripts must be in place before the first key. A missed key would shift all later
  // positions in the array against their numbers.
  await boris.evaluate(noteWords);
  await anna.evaluate(noteKeys);
  await anna.click("article");
  for (let index = 0; index < KEYS; index++) {
    await anna.type(` ${index}к`);
    // Varies the intervals, so that they don't align with the timers of the web pages.
    await sleep(100 + ((index * 37) % 170));
  }
  // A number that hasn't been drawn yet would have no time, and the subtraction below would give
  // NaN.
  await boris.waitFor(`Object.keys(drawn).length >= ${KEYS}`);
  const [pressed, drawn] = [await anna.evaluate<number[]>("pressed"), await boris.evaluate<object>("drawn")];
  const times = pressed.map((time, index) => drawn[`${index}к` as keyof object] - time).sort((a, b) => a - b);
  for (const window of [anna, boris]) await window.close();
  site.close();
  // With 100 sorted times this is index 95, the 96th smallest, so four times may be longer.
  return times[Math.floor(KEYS * 0.95)]!;
}

/**
 * Simulates a user without a window who writes words at random positions, and stores each as a separate bundle. Returns
 * the id of the paragraph that the last one creates.
 */
async function writeBundles({ document }: SharedFile): Promise<string> {
  const source = await documentPackage("");
  enableEventHistory();
  return createZone().isolate(() => {
    const editor = new TestEditor(source, structuredClone(document.files["chunk0.json"]) as Chunk);
    const exchange = createExchange(() => {});
    const dice = new SeededRandom(1);
    const { length } = editor.plainText;
    const write = (text: string) => {
      typeText(text);
      // Each text is taken, stored and confirmed before the next is typed, so that no two share a
      // bundle.
      const { transmissionId, bundle } = exchange.takeTransmission()!;
      document.store({ transmissionId, bundle }, BORIS.id, false);
      exchange.confirm(transmissionId, bundle);
    };
    // Runs from 1 to 4999; the line break written after the loop makes the 5,000th bundle.
    for (let index = 1; index < BUNDLES; index++) {
      // Moves the caret before the words 1, 11, 21 and so on, so that ten words follow each other
      // in one place. The length from the start stays a valid limit, because the text only grows.
      // The fixed seed gives the same places in each run.
      if (index % 10 === 1) editor.selectAt(dice.below(length));
      write("слово ");
    }
    editor.selectAt(0);
    const blocks = () => [...editor.document.firstChild!.children].map(({ _id }) => _id);
    // The line break splits off a paragraph, which is recognised as the one whose id wasn't there
    // before.
    const before = new Set(blocks());
    write("\n");
    return blocks().find((id) => !before.has(id))!;
  });
}

/** Measures a web page that reconnects after other users have made many edits. */
async function catchUp(): Promise<{ time: number; longestTask: number }> {
  const site = await TestSite.start();
  const file = await site.share("отчёт.docx", makeLongDocument(), { editing: "crdt" });
  const window = await DrivenDocument.of(await site.open(file, ANNA));
  const lastId = await writeBundles(file);
  // Forgets the requests made so far, so that the search for "/sessions" below finds the one made
  // on reconnecting. The list of tasks starts with 0 because Math.max of nothing is -Infinity.
  // Browsers report only tasks longer than 50 ms as long tasks, so 0 means that there was none.
  await window.evaluate(`{
    performance.clearResourceTimings();
    globalThis.tasks = [0];
    const note = (list) => tasks.push(...list.getEntries().map(({ duration }) => duration));
    new PerformanceObserver(note).observe({ type: "longtask" });
  }`);
  site.server.closeSockets(file.document.requestPath);
  // The paragraph comes from the last bundle, so its presence marks the end of catching up.
  await waitFor("the last bundle", () => window.ask(TestApiRequest.FindNodeById, { id: lastId }));
  const figures = await window.evaluate<{ time: number; longestTask: number }>(`{
    const { startTime } = performance.getEntriesByType("resource").find(({ name }) => name.endsWith("/sessions"));
    ({ time: performance.now() - startTime, longestTask: Math.max(...tasks) });
  }`);
  await window.close();
  site.close();
  return figures;
}

/** Measures typing and memory after 10,000 unsent keystrokes. */
async function typeOffline(): Promise<{ median: number; megabytes: number }> {
  const site = await TestSite.start();
  const file = await site.share("отчёт.docx", makeLongDocument(), { editing: "crdt" });
  const window = await DrivenDocument.of(await site.open(file, ANNA));
  await window.click("article");
  await switchNetwork(false, window);
  // Read after the network is off and before the first key, so that the difference covers just the
  // typing.
  const before = await rendererMegabytes(window);
  for (let count = 0; count < 10_000; count++) await pressTypicalKey(window, count);
  await window.selection();
  const megabytes = (await rendererMegabytes(window)) - before;
  await recordKeyTimes(window);
  const { median } = await timeTyping(window);
  await window.close();
  site.close();
  return { median, megabytes };
}

/**
 * Filled by whichever benchmark runs first; the other awaits the same promise and gets its figure
 * from the same run. A failed run therefore fails both, and more rounds would only repeat the same
 * figure.
 */
let caughtUp: ReturnType<typeof catchUp> | undefined;
let typedOffline: ReturnType<typeof typeOffline> | undefined;

export default [
  { name: "from a key to the other user's window: the 95th percentile", limit: 1000, rounds: 1, run: timeKeys },
  {
    name: "catching up 5,000 bundles in 260 pages",
    limit: 15_000,
    rounds: 1,
    run: async () => (await (caughtUp ??= catchUp())).time,
  },
  {
    name: "the longest task while catching up 5,000 bundles",
    limit: 50,
    rounds: 1,
    run: async () => (await (caughtUp ??= catchUp())).longestTask,
  },
  {
    name: "from key to frame after 10,000 keys without a network: the median",
    limit: 16,
    rounds: 1,
    run: async () => (await (typedOffline ??= typeOffline())).median,
  },
  {
    name: "the memory that 10,000 keys without a network add",
    limit: 100,
    unit: "MB",
    rounds: 1,
    run: async () => (await (typedOffline ??= typeOffline())).megabytes,
  },
] satisfies Benchmark[];
