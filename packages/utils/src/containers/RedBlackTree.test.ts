/*
 * Tests the tree against independent models: a `Set` sorted afresh, and subtree counts taken by
 * walking the links. Long, repeatable runs mix insertions with removals and check the structure
 * along the way, not just the contents. Smaller cases cover lookups of absent values, iteration
 * and the choice of comparison.
 */
import { describe, expect, it } from "vitest";
import { CompareSymbol } from "./defaultCompare.ts";
import { type RedBlackNode, RedBlackTree } from "./RedBlackTree.ts";

const numeric = (a: number, b: number) => a - b;

/** Returns the number of black nodes on every path; throws if the tree is out of balance. */
function blackHeight<T>(node: RedBlackNode<T> | undefined): number {
  // An empty subtree counts as one black node, so a black root with two red leaves gets 1 from
  // each leaf and returns 2.
  if (!node) return 1;
  const heights = [node.left, node.right].map((child) => {
    if (child && (child.parent !== node || (node.red && child.red))) throw new Error(`Bad link at ${node.value}`);
    return blackHeight(child);
  });
  if (heights[0] !== heights[1]) throw new Error(`Unbalanced at ${node.value}`);
  return heights[0]! + (node.red ? 0 : 1);
}

describe("RedBlackTree", () => {
  it("stays sorted, linked and balanced while values are added and removed", () => {
    const tree = new RedBlackTree<number>(numeric);
    const model = new Set<number>();
    let seed = 1;
    for (let i = 0; i < 3000; i++) {
      // The product stays below 2^53, so the sequence is exact and the same on every run. The
      // first seed is 48271: its value is 71, and its remainder 271 is below 1500, so 71 is added.
      seed = (seed * 48271) % 0x7fffffff;
      const value = seed % 200;
      if (seed % 3000 < 1500) {
        tree.push(value);
        model.add(value);
      } else {
        expect(tree.delete(value)).toBe(model.delete(value));
      }
      if (i % 7) continue;
      const sorted = [...model].sort(numeric);
      expect([...tree]).toEqual(sorted);
      // `reverse` changes `sorted` in place, so the ascending check has to come first.
      expect([...tree.reversed()]).toEqual(sorted.reverse());
      expect(tree.size()).toBe(model.size);
      const root = (tree as unknown as { root?: RedBlackNode<number> }).root;
      expect(root?.red).not.toBe(true);
      blackHeight(root);
    }
  });

  it("finds neighbours of values that it does not contain", () => {
    const tree = RedBlackTree.from([10, 20, 30], numeric);
    expect([tree.findGteNode(11)?.value, tree.findGteNode(20)?.value, tree.findGteNode(31)?.value]).toEqual([
      20,
      20,
      undefined,
    ]);
    // The search starts from the upper neighbour: for 9 that is 10, which has no predecessor; for
    // 31 there is none, so the last node is returned.
    expect([tree.findLteNode(9)?.value, tree.findLteNode(20)?.value, tree.findLteNode(31)?.value]).toEqual([
      undefined,
      20,
      30,
    ]);
    expect([...tree.iterateNext(15)]).toEqual([20, 30]);
    expect([...tree.iteratePrev(25)]).toEqual([20, 10]);
  });

  it("keeps a summary of each subtree up to date", () => {
    class Counting extends RedBlackTree<number> {
      readonly sizes = new Map<RedBlackNode<number>, number>();
      override updateNode(node: RedBlackNode<number>): void {
        // Reads the stored sizes of the children, so they must be updated first; a rotation
        // therefore updates the lowered node before the one that rises.
        this.sizes.set(node, 1 + this.sizeOf(node.left) + this.sizeOf(node.right));
      }
      sizeOf(node: RedBlackNode<number> | undefined): number {
        return node ? this.sizes.get(node)! : 0;
      }
    }
    const tree = new Counting(numeric);
    const count = (node: RedBlackNode<number> | undefined): number =>
      node ? 1 + count(node.left) + count(node.right) : 0;
    for (let i = 0; i < 600; i++) {
      // Values repeat after 97 steps, so deletions find nothing until `i` is 98, which removes the
      // 62 added when `i` was 1.
      const value = (i * 48271) % 97;
      if (i % 3 === 2) tree.delete(value);
      else tree.add(value);
      for (const { value: each } of [...tree].map((one) => tree.findNode(one)!)) {
        const node = tree.findNode(each);
        expect(tree.sizeOf(node)).toBe(count(node));
      }
    }
  });

  it("offers iterator helpers", () => {
    const tree = RedBlackTree.from([3, 1, 2, 4], numeric);
    const odd = tree.reversed().filter((value) => value % 2 === 1);
    expect(odd.map((value) => value * 10).toArray()).toEqual([30, 10]);
    expect(tree.values().reduce((sum, value) => sum + value, 0)).toBe(10);
  });

  it("compares numbers as strings, and objects by their own comparison", () => {
    expect([...RedBlackTree.from([9, 100, 10])]).toEqual([10, 100, 9]);
    const version = (number: number) => ({
      number,
      [CompareSymbol]: (other: { number: number }) => number - other.number,
    });
    const tree = RedBlackTree.from([9, 100, 10].map(version));
    const replacement = version(9);
    // This compares as equal to the 9 in the tree, so its node stays and only the value becomes
    // the new object.
    tree.push(replacement);
    expect(tree.first()).toBe(replacement);
    expect([...RedBlackTree.clone(tree)].map(({ number }) => number)).toEqual([9, 10, 100]);
  });

  it("allows removing the current value during iteration", () => {
    const tree = RedBlackTree.from([1, 2, 3, 4]);
    // Removal moves the successor node itself instead of copying its value, so the nodes still to
    // be visited keep their identity.
    for (const value of tree) tree.delete(value);
    expect(tree.size()).toBe(0);
    expect([tree.shift(), tree.pop(), tree.first()]).toEqual([undefined, undefined, undefined]);
  });
});
