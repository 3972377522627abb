import type { Benchmark } from "../../../scripts/build/benchmark.ts";

/**
 * For figures that all come from the same rounds of some work. Returns what makes the benchmark of one, which the key
 * finds in the work's result.
 */
export function figuresOf<Figures>(title: string, work: (round: number) => Promise<Figures>, rounds?: number) {
  const worked: Figures[] = [];
  return (name: string, key: keyof Figures, limit: number, unit?: string): Benchmark => {
    let round = 0;
    const run = async () => (worked[round++] ??= await work(worked.length))[key];
    return { name: `${title}: ${name}`, limit, unit, rounds, run };
  };
}
