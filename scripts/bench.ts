/**
 * Runs the benchmarks (`*.bench.ts` next to their sources) and compares each with its limit. Arguments select the
 * benchmarks whose names contain one of them.
 */
import { spawnSync } from "node:child_process";
import type { Benchmark } from "./build/benchmark.ts";
import trustTestServers from "./build/testCertificate.ts";

// Only the table is printed, without the output of the measured code.
const print = console.log;
console.log = console.info = () => {};

const wanted = process.argv.slice(2);
const modules = import.meta.glob<{ default: Benchmark[] }>("/{packages,src,ui,editor,served,devtools}/**/*.bench.ts");
const chosen = modules[process.env.BENCHMARK_MODULE ?? ""];
if (!chosen) await trustTestServers();
const holds = chosen ? await measureAll((await chosen()).default) : (await findWanted()).map(runAlone).every(Boolean);
// Also ends applications that a benchmark has started.
process.exit(holds ? 0 : 1);

/**
 * Returns the modules to run. Loads them all here if there are arguments, because starting a process for each would
 * take minutes.
 */
async function findWanted(): Promise<string[]> {
  const names = Object.keys(modules);
  if (!wanted.length) return names;
  const loaded = await Promise.all(names.map(async (name) => (await modules[name]!()).default));
  return names.filter((_, index) => loaded[index]!.some(isWanted));
}

function isWanted({ name }: Benchmark): boolean {
  return !wanted.length || wanted.some((word) => name.includes(word));
}

/**
 * Runs a module in a separate process, so that it isn't slowed down by what earlier ones have started or left in
 * memory.
 */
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
      // Caught here, because an application in this process would otherwise log the error and continue.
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
