/**
 * Runs the benchmarks (`*.bench.ts` beside their sources) and holds each against its limit.
 * Words given on the command line choose those whose name contains one of them.
 */
import type { Benchmark } from "./build/benchmark.ts";

const wanted = process.argv.slice(2);
const modules = import.meta.glob<{ default: Benchmark[] }>("/{packages,src,ui,editor}/**/*.bench.ts");
let slow = 0;
for (const load of Object.values(modules)) {
  for (const { name, limit, unit = "ms", rounds = 5, prepare, run } of (await load()).default) {
    if (wanted.length && !wanted.some((word) => name.includes(word))) continue;
    const times: number[] = [];
    for (let round = 0; round < rounds; round++) {
      const input = await prepare?.();
      globalThis.gc?.();
      const start = performance.now();
      const measured = await run(input);
      times.push(typeof measured === "number" ? measured : performance.now() - start);
    }
    const median = times.sort((a, b) => a - b)[rounds >> 1]!;
    if (median > limit) slow++;
    console.log(
      `${median > limit ? "SLOW" : "  ok"} ${median.toFixed(1).padStart(9)} ${unit} of ${limit} ${unit}  ${name}`,
    );
  }
}
// An application that a benchmark has started would run on.
process.exit(slow ? 1 : 0);
