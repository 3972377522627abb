/*
 * Measures generating and comparing order keys and generating node ids, at 300,000 operations
 * each. The comparison gets its keys from `prepare`, which builds the same list that the first
 * benchmark measures.
 */
import type { Benchmark } from "../../../../scripts/build/benchmark.ts";
import { IdGenerator } from "../ids/IdGenerator.ts";
import { compareRleKeys } from "./compareRleKeys.ts";
import { RLEIndexer } from "./RLEIndexer.ts";

const COUNT = 300_000;

/** Generates the keys of a long list, appended one by one. */
function appendKeys(): string[] {
  const indexer = new RLEIndexer();
  const keys = [indexer.generate()];
  while (keys.length < COUNT) keys.push(indexer.generate(keys.at(-1), "z"));
  return keys;
}

export default [
  { name: "300,000 order keys at the end of a list", limit: 300, run: appendKeys },
  {
    name: "300,000 order keys compared",
    limit: 300,
    prepare: appendKeys,
    run(keys: string[]) {
      // 7919 shares no factor with `COUNT`, so the second index takes every position once, mostly
      // far from `i`.
      for (let i = 0; i < COUNT; i++) compareRleKeys(keys[i]!, keys[(i * 7919) % COUNT]!);
    },
  },
  {
    name: "300,000 node ids",
    limit: 200,
    run() {
      const ids = new IdGenerator();
      for (let i = 0; i < COUNT; i++) ids.next();
    },
  },
] satisfies Benchmark[];
