import { ValueIterator } from "./ValueIterator.ts";

/** What is linked to its neighbours: the nodes of the trees and lists. */
export type ChainLink<T> = {
  value: T;
  next: ChainLink<T> | undefined;
  prev: ChainLink<T> | undefined;
};

/**
 * Walks along linked nodes. Each step returns the iterator itself, so that walking allocates nothing; read a step's
 * value before the next step is made. The value just given may be removed from its container during the walk.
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
