import { ChainIterator } from "./ChainIterator.ts";
import { type Compare, defaultCompare } from "./defaultCompare.ts";
import type { ValueIterator } from "./ValueIterator.ts";

export class RedBlackNode<T> {
  red = true;
  left: RedBlackNode<T> | undefined;
  right: RedBlackNode<T> | undefined;
  /** The neighbours in sort order. */
  next: RedBlackNode<T> | undefined;
  prev: RedBlackNode<T> | undefined;

  constructor(
    public value: T,
    public parent: RedBlackNode<T> | undefined,
  ) {}
}

/** A sorted set with linked neighbours. A value replaces an earlier one that compares as equal. */
export class RedBlackTree<T> {
  private root: RedBlackNode<T> | undefined;
  private firstNode: RedBlackNode<T> | undefined;
  private lastNode: RedBlackNode<T> | undefined;
  private count = 0;

  constructor(readonly compare: Compare<T> = defaultCompare) {}

  /**
   * For trees that keep a summary of each subtree, such as its size. Called for every node whose subtree has changed,
   * children first.
   */
  updateNode?(node: RedBlackNode<T>): void;

  static from<T>(values: Iterable<T>, compare?: Compare<T>): RedBlackTree<T> {
    const tree = new RedBlackTree(compare);
    for (const value of values) tree.add(value);
    return tree;
  }

  static clone<T>(tree: RedBlackTree<T>): RedBlackTree<T> {
    return RedBlackTree.from(tree, tree.compare);
  }

  size(): number {
    return this.count;
  }

  /** Adds a value, or replaces the one that compares as equal. */
  add(value: T): RedBlackNode<T> {
    const node = this.ensureNode(value);
    node.value = value;
    this.updateUpwards(node);
    return node;
  }

  push(...values: T[]): void {
    for (const value of values) this.add(value);
  }

  /** Returns the node that compares as equal, with its old value, or else a new node for `value`. */
  ensureNode(value: T): RedBlackNode<T> {
    let parent: RedBlackNode<T> | undefined;
    let order = 0;
    let node = this.root;
    while (node) {
      order = this.compare(value, node.value);
      if (order === 0) return node;
      parent = node;
      node = order < 0 ? node.left : node.right;
    }
    const added = new RedBlackNode(value, parent);
    if (!parent) {
      this.root = added;
    } else if (order < 0) {
      parent.left = added;
      added.next = parent;
      added.prev = parent.prev;
    } else {
      parent.right = added;
      added.prev = parent;
      added.next = parent.next;
    }
    if (added.prev) added.prev.next = added;
    else this.firstNode = added;
    if (added.next) added.next.prev = added;
    else this.lastNode = added;
    this.count++;
    this.updateUpwards(added);
    this.balanceAdded(added);
    return added;
  }

  has(value: T): boolean {
    return this.findNode(value) !== undefined;
  }

  findNode(value: T): RedBlackNode<T> | undefined {
    let node = this.root;
    while (node) {
      const order = this.compare(value, node.value);
      if (order === 0) return node;
      node = order < 0 ? node.left : node.right;
    }
    return undefined;
  }

  /** Returns the node with the smallest value that is greater than or equal to `value`. */
  findGteNode(value: T): RedBlackNode<T> | undefined {
    let found: RedBlackNode<T> | undefined;
    let node = this.root;
    while (node) {
      const order = this.compare(value, node.value);
      if (order === 0) return node;
      if (order < 0) found = node;
      node = order < 0 ? node.left : node.right;
    }
    return found;
  }

  /** Returns the node with the largest value that is less than or equal to `value`. */
  findLteNode(value: T): RedBlackNode<T> | undefined {
    const node = this.findGteNode(value);
    if (!node) return this.lastNode;
    return this.compare(value, node.value) === 0 ? node : node.prev;
  }

  /** Removes the value that compares as equal. Returns whether there was one. */
  delete(value: T): boolean {
    const node = this.findNode(value);
    if (node) this.deleteNode(node);
    return node !== undefined;
  }

  deleteNode(node: RedBlackNode<T>): void {
    const { left, right, next, prev } = node;
    if (prev) prev.next = next;
    else this.firstNode = next;
    if (next) next.prev = prev;
    else this.lastNode = prev;
    this.count--;

    let { parent, red } = node;
    let child: RedBlackNode<T> | undefined;
    if (left && right) {
      // The successor has no left child, so it can replace the removed node.
      const heir = next!;
      child = heir.right;
      red = heir.red;
      parent = heir;
      if (heir !== right) {
        parent = heir.parent!;
        this.replace(heir, child);
        heir.right = right;
        right.parent = heir;
      }
      this.replace(node, heir);
      heir.left = left;
      left.parent = heir;
      heir.red = node.red;
    } else {
      child = left ?? right;
      this.replace(node, child);
    }
    this.updateUpwards(parent);
    if (!red) this.balanceRemoved(child, parent);
  }

  clear(): void {
    this.root = this.firstNode = this.lastNode = undefined;
    this.count = 0;
  }

  first(): T | undefined {
    return this.firstNode?.value;
  }

  last(): T | undefined {
    return this.lastNode?.value;
  }

  /** Removes and returns the smallest value. */
  shift(): T | undefined {
    const node = this.firstNode;
    if (node) this.deleteNode(node);
    return node?.value;
  }

  /** Removes and returns the largest value. */
  pop(): T | undefined {
    const node = this.lastNode;
    if (node) this.deleteNode(node);
    return node?.value;
  }

  [Symbol.iterator](): ValueIterator<T> {
    return this.values();
  }

  values(): ValueIterator<T> {
    return new ChainIterator<T>(this.firstNode, "next");
  }

  reversed(): ValueIterator<T> {
    return new ChainIterator<T>(this.lastNode, "prev");
  }

  forEach(callback: (value: T) => void): void {
    for (const value of this) callback(value);
  }

  toArray(): T[] {
    return [...this];
  }

  /** Iterates upwards from the smallest value that is greater than or equal to `value`. */
  iterateNext(value: T): ValueIterator<T> {
    return new ChainIterator<T>(this.findGteNode(value), "next");
  }

  /** Iterates downwards from the largest value that is less than or equal to `value`. */
  iteratePrev(value: T): ValueIterator<T> {
    return new ChainIterator<T>(this.findLteNode(value), "prev");
  }

  /** Replaces a node and its subtree by another subtree, which may be empty. */
  private replace(node: RedBlackNode<T>, by: RedBlackNode<T> | undefined): void {
    const { parent } = node;
    if (!parent) this.root = by;
    else if (parent.left === node) parent.left = by;
    else parent.right = by;
    if (by) by.parent = parent;
  }

  /** Rotates a node down to one side; its child of the other side takes its position. */
  private rotate(node: RedBlackNode<T>, toLeft: boolean): void {
    const child = toLeft ? node.right! : node.left!;
    const inner = toLeft ? child.left : child.right;
    this.replace(node, child);
    if (toLeft) {
      node.right = inner;
      child.left = node;
    } else {
      node.left = inner;
      child.right = node;
    }
    if (inner) inner.parent = node;
    node.parent = child;
    this.updateNode?.(node);
    this.updateNode?.(child);
  }

  private updateUpwards(from: RedBlackNode<T> | undefined): void {
    if (!this.updateNode) return;
    for (let node = from; node; node = node.parent) this.updateNode(node);
  }

  private balanceAdded(node: RedBlackNode<T>): void {
    while (node.parent?.red) {
      const { parent } = node;
      const grandparent = parent.parent!;
      const isLeft = grandparent.left === parent;
      const uncle = isLeft ? grandparent.right : grandparent.left;
      grandparent.red = true;
      if (uncle?.red) {
        parent.red = uncle.red = false;
        node = grandparent;
        continue;
      }
      const isInner = node === (isLeft ? parent.right : parent.left);
      if (isInner) this.rotate(parent, isLeft);
      (isInner ? node : parent).red = false;
      this.rotate(grandparent, !isLeft);
      break;
    }
    this.root!.red = false;
  }

  /**
   * Restores the balance after a black node above `node` was removed. `node` may be `undefined`, so its parent is
   * given, too.
   */
  private balanceRemoved(node: RedBlackNode<T> | undefined, parent: RedBlackNode<T> | undefined): void {
    while (parent && !node?.red) {
      const isLeft = parent.left === node;
      let sibling = (isLeft ? parent.right : parent.left)!;
      if (sibling.red) {
        sibling.red = false;
        parent.red = true;
        this.rotate(parent, isLeft);
        sibling = (isLeft ? parent.right : parent.left)!;
      }
      const inner = isLeft ? sibling.left : sibling.right;
      let outer = isLeft ? sibling.right : sibling.left;
      if (!inner?.red && !outer?.red) {
        sibling.red = true;
        node = parent;
        parent = node.parent;
        continue;
      }
      if (!outer?.red) {
        this.rotate(sibling, !isLeft);
        outer = sibling;
        sibling = inner!;
      }
      sibling.red = parent.red;
      parent.red = outer!.red = false;
      this.rotate(parent, isLeft);
      return;
    }
    if (node) node.red = false;
  }
}
