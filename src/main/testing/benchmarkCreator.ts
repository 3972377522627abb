import type { Benchmark } from "../../../scripts/build/benchmark.ts";

/**
 * Creates benchmarks for several figures that are measured in the same runs. The returned function creates the
 * benchmark of one figure, given by its key in the result of `work`.
 */
export function benchmarkCreator<Figures>(title: string, work: (round: number) => Promise<Figures>, rounds?: number) {
  const worked: Figures[] = [];
  return (name: string, key: keyof Figures, limit: number, unit?: string): Benchmark => {
    let round = 0;
    const run = async () => (worked[round++] ??= await work(worked.length))[key];
    return { name: `${title}: ${name}`, limit, unit, rounds, run };
  };
}
