import type { Compare } from "./defaultCompare.ts";
import { RedBlackTree } from "./RedBlackTree.ts";

/** A map that is iterated in the order of its keys. By default, they are compared as strings. */
export class SkipMap<K, V> {
  private readonly order: RedBlackTree<K>;

  /** `data` may be a map of another kind, such as an observable one. */
  constructor(
    compare?: Compare<K>,
    protected readonly data: Pick<Map<K, V>, "get" | "has" | "set" | "delete" | "clear"> = new Map<K, V>(),
  ) {
    this.order = new RedBlackTree(compare);
  }

  get size(): number {
    return this.order.size();
  }

  has(key: K): boolean {
    return this.data.has(key);
  }

  get(key: K): V | undefined {
    return this.data.get(key);
  }

  set(key: K, value: V): this {
    const node = this.order.ensureNode(key);
    if (node.value !== key) {
      // An equal key of another type, such as the number 1 for the string "1", is replaced by the new one.
      this.data.delete(node.value);
      node.value = key;
    }
    this.data.set(key, value);
    return this;
  }

  delete(key: K): boolean {
    const node = this.order.findNode(key);
    if (!node) return false;
    this.order.deleteNode(node);
    return this.data.delete(node.value);
  }

  clear(): void {
    this.order.clear();
    this.data.clear();
  }

  keys(): IterableIterator<K> {
    return this.order.values();
  }

  *values(): IterableIterator<V> {
    for (const key of this.order) yield this.data.get(key)!;
  }

  *entries(): IterableIterator<[K, V]> {
    for (const key of this.order) yield [key, this.data.get(key)!];
  }

  [Symbol.iterator](): IterableIterator<[K, V]> {
    return this.entries();
  }

  forEach(callback: (value: V, key: K, map: this) => void): void {
    for (const [key, value] of this) callback(value, key, this);
  }
}
