/*
 * Measures making 200,000 events and then firing each once without listeners, which covers
 * creation and the shortest path through `fire`.
 */
import type { Benchmark } from "../../../../scripts/build/benchmark.ts";
import { event, type ListenableEvent } from "./event.ts";

export default [
  {
    name: "200,000 events, made and fired",
    limit: 200,
    run() {
      const events: ListenableEvent<number>[] = [];
      for (let i = 0; i < 200_000; i++) events.push(event<number>());
      for (const each of events) each.fire(1);
    },
  },
] satisfies Benchmark[];
