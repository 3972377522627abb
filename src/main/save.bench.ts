import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { monitorEventLoopDelay } from "node:perf_hooks";
import { unwrap } from "@zorvy/utils";
import type { Benchmark } from "../../scripts/build/benchmark.ts";
import { DrivenApplication, makeLongDocument, waitFor, watchPauses } from "./testing/index.ts";

/** The longest pauses during the first save of a document, which has the most to do. */
async function save(): Promise<Record<"own" | "other" | "main", number>> {
  const application = await DrivenApplication.start();
  const path = join(application.folder, "saved.docx");
  writeFileSync(path, makeLongDocument());
  const fail = (reason: string) => new Error(reason);
  const own = unwrap(await application.open(path), fail);
  const other = await application.create();
  await waitFor("the layout", () => own.evaluate(`performance.getEntriesByName("document-laid-out").length`));
  const [ownPause, otherPause] = [await watchPauses(own), await watchPauses(other)];
  const main = monitorEventLoopDelay({ resolution: 1 });
  main.enable();
  unwrap(await application.saveAs(own, path), fail);
  main.disable();
  const pauses = { own: await ownPause(), other: await otherPause() };
  for (const window of [own, other]) await window.close();
  return { ...pauses, main: main.max / 1e6 };
}

export default [
  { name: "saving 260 pages: the longest pause of their window", limit: 50, run: async () => (await save()).own },
  {
    name: "saving 260 pages: the longest pause of another window or the main process",
    limit: 50,
    async run() {
      const { other, main } = await save();
      return Math.max(other, main);
    },
  },
] satisfies Benchmark[];
