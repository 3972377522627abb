/*
 * Measures how a report of ten large logs is packed: one benchmark covers the whole run, the other
 * how long the event loop is held up meanwhile. Both use the same preparation and the same call,
 * so their results describe the same work.
 */
import { randomUUID } from "node:crypto";
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { monitorEventLoopDelay } from "node:perf_hooks";
import { temporaryFolder } from "@zorvy/desktop-shell/testing";
import type { Benchmark } from "../../../../scripts/build/benchmark.ts";
import { writeDiagnosticZip } from "./writeDiagnosticZip.ts";

/** Creates a log and nine archives, of 5 MB each. */
function makeLogs(): string {
  const folder = temporaryFolder();
  let text = "";
  while (text.length < 5 * 1024 * 1024) {
    // Random values keep the lines from being identical, which would compress far too well for a
    // realistic measurement.
    const additional = { time: Math.random() * 1000, id: randomUUID() };
    text += `${JSON.stringify({ message: "[desktop] Document saved", date: new Date(), levelInfo: "info", additional })}\n`;
  }
  mkdirSync(join(folder, "logs"));
  writeFileSync(join(folder, "main.log"), text);
  for (let day = 1; day < 10; day++) writeFileSync(join(folder, `logs/main_2025-03-0${day}.log`), text);
  return folder;
}

const report = (folder: string) => writeDiagnosticZip(join(folder, "report.zip"), join(folder, "main.log"), [], []);

export default [
  { name: "a support report of 50 MB of logs", limit: 5000, rounds: 3, prepare: makeLogs, run: report },
  {
    name: "a support report of 50 MB of logs: the longest pause of the main process",
    limit: 50,
    rounds: 3,
    prepare: makeLogs,
    async run(folder) {
      const delays = monitorEventLoopDelay({ resolution: 1 });
      delays.enable();
      await report(folder);
      delays.disable();
      // The histogram counts in nanoseconds, so a pause of 12,000,000 becomes 12 milliseconds.
      return delays.max / 1e6;
    },
  },
] satisfies Benchmark<string>[];
