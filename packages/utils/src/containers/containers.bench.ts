/*
 * Fills a new, empty `SkipMap` with 50,000 distinct string keys in scrambled order, as an entry
 * for the benchmark runner.
 */
import type { Benchmark } from "../../../../scripts/build/benchmark.ts";
import { SkipMap } from "./SkipMap.ts";

/** Unsorted keys, like the names in a file. */
const keys = Array.from({ length: 50_000 }, (_, i) => `key${(i * 7919) % 50_000}`);

export default [
  {
    name: "50,000 sorted insertions",
    limit: 500,
    run() {
      const map = new SkipMap<string, number>();
      for (const key of keys) map.set(key, 1);
    },
  },
] satisfies Benchmark[];
