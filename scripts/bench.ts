/**
 * Runs the benchmarks (`*.bench.ts` beside their sources) and holds each against its limit.
 * Words given on the command line choose those whose name contains one of them.
 */
import { spawnSync } from "node:child_process";
import type { Benchmark } from "./build/benchmark.ts";
import trustTestServers from "./build/testCertificate.ts";

// The table is all that is printed, whatever the measured code has to say.
const print = console.log;
console.log = console.info = () => {};

const wanted = process.argv.slice(2);
const modules = import.meta.glob<{ default: Benchmark[] }>("/{packages,src,ui,editor,served,devtools}/**/*.bench.ts");
const chosen = modules[process.env.BENCHMARK_MODULE ?? ""];
if (!chosen) await trustTestServers();
const holds = chosen ? await measureAll((await chosen()).default) : (await findWanted()).map(runAlone).every(Boolean);
// An application that a benchmark has started would run on.
process.exit(holds ? 0 : 1);

/** Returns the modules to run. To start each only to see that it has nothing to measure would take minutes. */
async function findWanted(): Promise<string[]> {
  const names = Object.keys(modules);
  if (!wanted.length) return names;
  const loaded = await Promise.all(names.map(async (name) => (await modules[name]!()).default));
  return names.filter((_, index) => loaded[index]!.some(isWanted));
}

function isWanted({ name }: Benchmark): boolean {
  return !wanted.length || wanted.some((word) => name.includes(word));
}

/** Each module has a process of its own: what one has started or left in memory would hinder the next. */
function runAlone(module: string): boolean {
  const env = { ...process.env, BENCHMARK_MODULE: module };
  const words = [...process.execArgv, ...process.argv.slice(1)];
  return spawnSync(process.execPath, words, { env, stdio: "inherit" }).status === 0;
}

async function measureAll(benchmarks: Benchmark[]): Promise<boolean> {
  let holds = true;
  for (const benchmark of benchmarks.filter(isWanted)) {
    const { name, limit, unit = "ms" } = benchmark;
    try {
      const median = await measure(benchmark);
      if (median > limit) holds = false;
      print(
        `${median > limit ? "SLOW" : "  ok"} ${median.toFixed(1).padStart(9)} ${unit} of ${limit} ${unit}  ${name}`,
      );
    } catch (error) {
      // An application that runs in this process would log it as its own, and go on.
      holds = false;
      print(`FAIL  ${name}\n`, error);
    }
  }
  return holds;
}

async function measure({ rounds = 5, prepare, run }: Benchmark): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < rounds; round++) {
    const input = await prepare?.();
    globalThis.gc?.();
    const start = performance.now();
    const measured = await run(input);
    times.push(typeof measured === "number" ? measured : performance.now() - start);
  }
  return times.sort((a, b) => a - b)[rounds >> 1]!;
}
