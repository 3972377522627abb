import { VError } from "@zorvy/utils";

/**
 * Creates functions that return consecutive ids, such as "node.1" and "node.2". Each has its own counter. A function as
 * `prefix` is called for each id.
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
