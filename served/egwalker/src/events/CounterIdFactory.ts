import { VError } from "@zorvy/utils";

/**
 * Makes functions that each count for themselves: "node.1", "node.2" and so on. The prefix may be another one at each
 * use.
 */
export class CounterIdFactory {
  factory(prefix: string | (() => string) = ""): () => string {
    let next = 1;
    return () => {
      if (next === Number.MAX_SAFE_INTEGER) throw new VError("Counter overflow");
      return `${typeof prefix === "string" ? prefix : prefix()}.${next++}`;
    };
  }
}
