import { checkHistories } from "@zorvy/egwalker/testing";
import { runInProcesses } from "./common/runInProcesses.ts";

/**
 * Simulates several users who edit one document, thousands of times with each kind of sequence: histories [COUNT]
 * [STEPS] [SEED]
 */
export default async function simulateHistories(words: string[]): Promise<void> {
  const [total = 10_000, steps = 40, seed] = words.map(Number);
  await runInProcesses(total, (first, count) => {
    for (const type of ["fugue-tree", "fugue-array", "yata"] as const) {
      const start = performance.now();
      checkHistories(type, { count, steps, seed: seed === undefined ? undefined : seed + first });
      console.log(`${count} histories agree with ${type}, in ${((performance.now() - start) / 1000).toFixed(0)} s`);
    }
  });
}
