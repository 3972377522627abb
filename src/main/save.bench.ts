/*
 * Measures saving a long document in two ways: how long a save takes after a small edit, and how
 * long the first save blocks its own window, another window and the main process. The pauses are
 * measured around one save, and a benchmark picks its numbers from the result. The duration needs
 * a document that was saved before, which is prepared outside the timed part.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { monitorEventLoopDelay } from "node:perf_hooks";
import { unwrap } from "@zorvy/utils";
import type { Benchmark } from "../../scripts/build/benchmark.ts";
import { DrivenApplication, makeLongDocument, measureLongestPause, waitFor } from "./testing/index.ts";

/** The longest pauses during the first save of a document, which takes the longest. */
async function save(): Promise<Record<"own" | "other" | "main", number>> {
  const application = await DrivenApplication.start();
  const path = join(application.folder, "saved.docx");
  writeFileSync(path, makeLongDocument());
  const fail = (reason: string) => new Error(reason);
  const own = unwrap(await application.open(path), fail);
  // This window doesn't take part in the save, so its pauses show whether saving one document
  // disturbs another.
  const other = await application.create();
  // Layout work would otherwise be counted as a pause of the save.
  await waitFor("the layout", () => own.evaluate(`performance.getEntriesByName("document-laid-out").length`));
  // Both measurements must run before the save begins. Each gives a function that ends it and
  // returns the pause, called after the save.
  const [ownPause, otherPause] = [await measureLongestPause(own), await measureLongestPause(other)];
  const main = monitorEventLoopDelay({ resolution: 1 });
  main.enable();
  unwrap(await application.saveAs(own, path), fail);
  main.disable();
  const pauses = { own: await ownPause(), other: await otherPause() };
  for (const window of [own, other]) await window.close();
  // The histogram is in nanoseconds, so dividing by 1e6 gives milliseconds.
  return { ...pauses, main: main.max / 1e6 };
}

/** A long document that was saved and has one more letter since then. */
async function openChanged() {
  const application = await DrivenApplication.start();
  const window = await application.openFile(`${Date.now()}.docx`, makeLongDocument());
  await window.waitFor(`performance.getEntriesByName("document-laid-out").length`);
  const path = join(application.folder, `saved${Date.now()}.docx`);
  const save = async () => unwrap(await application.saveAs(window, path), (reason) => new Error(reason));
  await window.type("x");
  // The slower first save happens here, so that the benchmark times a later one.
  await save();
  await window.type("x");
  // The title ends with a parenthesis once the change is known. Saving before that could miss the
  // letter.
  await waitFor("the change", () => window.window.title().endsWith(")"));
  return { save, window };
}

export default [
  {
    name: "saving 260 pages after one letter",
    limit: 400,
    prepare: openChanged,
    async run({ save, window }) {
      const start = performance.now();
      await save();
      const time = performance.now() - start;
      // Closed after the time is taken, so that closing isn't part of it.
      await window.close();
      return time;
    },
  },
  { name: "saving 260 pages: the longest pause of their window", limit: 50, run: async () => (await save()).own },
  {
    name: "saving 260 pages: the longest pause of another window or the main process",
    limit: 50,
    async run() {
      const { other, main } = await save();
      return Math.max(other, main);
    },
  },
] satisfies Benchmark<any>[];
