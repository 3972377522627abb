/*
 * Measures field reads and method calls through a service's proxy, on an instance that the first
 * read creates.
 */
import { assert } from "@zorvy/utils";
import type { Benchmark } from "../../../../scripts/build/benchmark.ts";
import { Initable } from "../lifetimes/Initable.ts";
import { service } from "./service.ts";

class Registry extends Initable {
  private readonly nodes = new Map<number, number>([[0, 1]]);
  size = 1;

  find(id: number): number | undefined {
    return this.nodes.get(id);
  }
}

const registry = service(Registry);

export default [
  {
    name: "a million service reads",
    limit: 500,
    run() {
      let sum = 0;
      // Each pass makes two reads that add 1 each, so 500,000 passes give 1,000,000.
      for (let i = 0; i < 500_000; i++) sum += registry.size + registry.find(0)!;
      assert(sum === 1_000_000);
    },
  },
] satisfies Benchmark[];
