/*
 * Loads a long document in a window, scrolls through it and turns what the page and the system
 * recorded into five figures. Loading times come from marks in the page, the longest frame from a
 * scrolling loop, and the memory from the process of the page. The order matters, because the peak
 * of memory is to include both the loading and the scrolling.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { app } from "@zorvy/desktop-shell";
import { unwrap } from "@zorvy/utils";
import type { Benchmark } from "../../scripts/build/benchmark.ts";
import { benchmarkCreator } from "./testing/benchmarkCreator.ts";
import { DrivenApplication, makeLongDocument, waitFor } from "./testing/index.ts";

interface Figures {
  editable: number;
  laidOut: number;
  /**
   * Browsers report only tasks of more than 50 ms as long ones, so this is 0 if there was none.
   */
  longestTask: number;
  longestFrame: number;
  megabytes: number;
}

/** The times are measured from the moment when the model has arrived. */
const readLoading = `new Promise((resolve) => {
  const at = (name) => performance.getEntriesByName(name)[0]?.startTime;
  const arrived = at("zorvy:snapshotReceived");
  const tasks = new PerformanceObserver(() => {});
  tasks.observe({ type: "longtask", buffered: true });
  const durations = tasks.takeRecords().filter((task) => task.startTime >= arrived).map((task) => task.duration);
  resolve(at("document-laid-out") && at("zorvy:editorReady") && {
    editable: at("zorvy:editorReady") - arrived,
    laidOut: at("document-laid-out") - arrived,
    longestTask: Math.max(0, ...durations),
  });
})`;

/** Scrolls from the first page to the last, by most of the window's height in each frame. */
const scrollThrough = `(async () => {
  const pane = document.querySelector("article");
  let longest = 0;
  for (let last = await new Promise(requestAnimationFrame); pane.scrollTop + pane.clientHeight < pane.scrollHeight - 1; ) {
    pane.scrollTop += 600;
    const now = await new Promise(requestAnimationFrame);
    longest = Math.max(longest, now - last);
    last = now;
  }
  return longest;
})()`;

/** The environment variable DOCUMENT selects another file. */
async function measure(): Promise<Figures> {
  const application = await DrivenApplication.start();
  const path = join(application.folder, "long.docx");
  writeFileSync(path, makeLongDocument());
  const window = unwrap(await application.open(process.env.DOCUMENT ?? path), (reason) => new Error(reason));
  // The script gives nothing until both the layout and the editor have left their marks, so it is
  // evaluated again until then. The two figures that are still absent are added at the end.
  const loading = await waitFor("the layout", () => window.evaluate<Figures | undefined>(readLoading));
  // Each frame moves the page by 600 pixels, and the result is the longest time between two
  // frames.
  const longestFrame = await window.evaluate<number>(scrollThrough);
  // Other processes of the application are left out, and of several renderers the largest counts.
  // This has to happen before the window closes, since the status of a process disappears with it.
  const pages = (await app.processMetrics()).filter(({ type }) => type === "renderer");
  const megabytes = Math.max(...pages.map(({ pid }) => peakMegabytes(pid)));
  await window.close();
  return { ...loading, longestFrame, megabytes };
}

function peakMegabytes(pid: number): number {
  // The system gives the highest resident memory so far in kilobytes, so 614,400 becomes 600.
  return Number(/VmHWM:\s*(\d+)/.exec(readFileSync(`/proc/${pid}/status`, "utf8"))![1]) / 1024;
}

const figure = benchmarkCreator("260 pages in a window", measure);

/**
 * The second argument picks the field of the measured figures, so it must be one of their names.
 */
export default [
  figure("they can be edited", "editable", 1000),
  figure("all are laid out", "laidOut", 5000),
  figure("the longest task meanwhile, if any is over the limit", "longestTask", 50),
  figure("the longest frame while scrolling through them", "longestFrame", 50),
  figure("the most memory of the page", "megabytes", 600, "MB"),
] satisfies Benchmark[];
