import { ValueIterator } from "./ValueIterator.ts";

/** A node of a tree or list, linked to its neighbours. */
export type ChainLink<T> = {
  value: T;
  next: ChainLink<T> | undefined;
  prev: ChainLink<T> | undefined;
};

/**
 * Iterates over linked nodes. Each step returns the iterator itself, which avoids allocations, so read its `value`
 * before the next step. The current value may be removed from its container during the iteration.
 */
export class ChainIterator<T> extends ValueIterator<T> {
  value: T = undefined as T;
  done = false;

  constructor(
    private node: ChainLink<T> | undefined,
    private readonly direction: "next" | "prev",
  ) {
    super();
  }

  override next(): IteratorResult<T, undefined> {
    const { node } = this;
    if (node) {
      this.value = node.value;
      this.node = this.direction === "next" ? node.next : node.prev;
    } else {
      this.value = undefined as T;
      this.done = true;
    }
    return this as IteratorResult<T, undefined>;
  }
}
