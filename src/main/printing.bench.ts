/*
 * Measures how fast the print dialog opens, how long the editor stalls during a print, and how
 * much memory ten prints leave behind. The benchmarks share one application and one test printer,
 * and a prepare step opens the document that is measured. A print counts as finished only when its
 * temporary files are gone and the print button is enabled again, so that rounds don't overlap.
 */
import { readdirSync, readFileSync } from "node:fs";
import { app } from "@zorvy/desktop-shell";
import { sum } from "@zorvy/utils";
import type { Benchmark } from "../../scripts/build/benchmark.ts";
import {
  DrivenApplication,
  DrivenPrintDialog,
  type DrivenWindow,
  makeDocument,
  makeLongDocument,
  TestPrinter,
  waitFor,
} from "./testing/index.ts";
import { measureLongestPause } from "./testing/measureLongestPause.ts";

let printer: TestPrinter | undefined;

async function open(document: Uint8Array): Promise<DrivenWindow> {
  const application = await DrivenApplication.start();
  await (printer ??= new TestPrinter()).start();
  // Windows of earlier benchmarks are closed, so they don't add to the time or the memory.
  for (const window of application.windows.slice(1)) await window.close();
  const window = await application.openFile("printed.docx", document);
  await window.waitFor(`performance.getEntriesByName("document-laid-out").length`);
  return window;
}

/** Opens the print dialog and closes it with a key. Returns how long the dialog took to open. */
async function print(window: DrivenWindow, key: "Return" | "Escape" = "Escape"): Promise<number> {
  const start = performance.now();
  await window.press("Mod+KeyP");
  const dialog = await DrivenPrintDialog.find();
  // Taken before the key is pressed, so closing the dialog and cleaning up don't count.
  const time = performance.now() - start;
  await dialog.press(key);
  const { folder } = await DrivenApplication.start();
  await waitFor("the end of the print", () => !readdirSync(folder).some((name) => name.startsWith("zorvy-print-")));
  await window.find('[data-action="print"]:not(:disabled, [aria-disabled="true"])');
  return time;
}

async function longestPause(window: DrivenWindow): Promise<number> {
  // The watch covers the whole print, from the shortcut to the end of the clean-up.
  const endWatch = await measureLongestPause(window);
  await print(window);
  return endWatch();
}

/** Returns the memory of the main process and the browser. Memory that processes share is counted once. */
async function megabytes(window: DrivenWindow): Promise<number> {
  // The function gc exists only if Node.js exposes it. The renderer is collected separately.
  globalThis.gc?.();
  await (await window.session()).ask("HeapProfiler.collectGarbage");
  const pids = [process.pid, ...(await app.processMetrics()).map(({ pid }) => pid)];
  // RssAnon leaves out mapped files, which processes can share. It is given in kB, so 51200
  // becomes 50 MB below. A process without this entry counts as 0.
  const own = (pid: number) => Number(/RssAnon:\s*(\d+)/.exec(readFileSync(`/proc/${pid}/status`, "utf8"))?.[1] ?? 0);
  return sum(pids.map(own)) / 1024;
}

async function growth(window: DrivenWindow): Promise<number> {
  const before = await megabytes(window);
  // Return really prints, while the default key only cancels the dialog.
  for (let round = 0; round < 10; round++) await print(window, "Return");
  return (await megabytes(window)) - before;
}

const short = () => open(makeDocument(["Короткое письмо"]));
const long = () => open(makeLongDocument());

export default [
  { name: "printing: the dialog for a short document", limit: 3000, prepare: short, run: (window) => print(window) },
  {
    name: "printing: the dialog for 260 pages",
    limit: 15_000,
    rounds: 3,
    prepare: long,
    run: (window) => print(window),
  },
  {
    name: "printing 260 pages: the editor's longest pause",
    limit: 50,
    rounds: 3,
    prepare: long,
    run: longestPause,
  },
  { name: "printing ten times: the memory that stays", limit: 30, unit: "MB", rounds: 1, prepare: short, run: growth },
] satisfies Benchmark<DrivenWindow>[];
