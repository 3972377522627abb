import { runInAction } from "@zorvy/signals";
import type { ModelTreeNode } from "../common/ModelTreeNode.ts";
import { findCommonParent } from "../common/order.ts";
import { MapperCursor } from "../ranges/MapperCursor.ts";
import { NodeRange } from "../ranges/NodeRange.ts";
import { Range } from "../ranges/Range.ts";
import { RangeSet } from "../ranges/RangeSet.ts";
import { type VisitExit, type VisitHandler, type VisitRange, type VisitTest, Walk } from "./Walk.ts";

/** What can be visited: a node with its descendants, the node of a cursor, or one or more ranges. */
export type VisitTarget = ModelTreeNode | MapperCursor | NodeRange | Range | RangeSet<Range | NodeRange>;

export interface VisitOptions {
  /** Whether the ancestors are visited first, from the root down, or only the nearest common ancestor of the range. */
  from?: "root" | "commonParent";
  direction?: "ltr" | "rtl";
  /** Whether a running observer ignores what the visit reads. True by default. */
  isUntracked?: boolean;
}

/**
 * Visits the nodes of a document, and calls handlers for those that pass their tests, each node before its children:
 *
 *     Visitor.new()
 *       .compose(VisitorKind.TextNode, (text) => length += text.length)
 *       .visit(range);
 *
 * A handler may return a function, which is called after the node's children. The controls that it receives let it skip
 * the children or stop. It may move or remove the current node.
 */
export class Visitor {
  readonly #handlers = new Map<symbol, [VisitTest, VisitHandler<any>]>();

  static new(): Visitor {
    return new Visitor();
  }

  get visitorsCount(): number {
    return this.#handlers.size;
  }

  /** Adds a handler, and returns a function that removes it. */
  add<Node extends ModelTreeNode>(test: VisitTest<Node>, handler: VisitHandler<Node>): () => void {
    const key = Symbol();
    this.#handlers.set(key, [test, handler]);
    return () => this.#handlers.delete(key);
  }

  compose<Node extends ModelTreeNode>(test: VisitTest<Node>, handler: VisitHandler<Node>): this {
    this.add(test, handler);
    return this;
  }

  clear(): this {
    this.#handlers.clear();
    return this;
  }

  visit(target: VisitTarget, { isUntracked = true, ...options }: VisitOptions = {}): this {
    if (isUntracked) runInAction(() => this.#visit(target, options));
    else this.#visit(target, options);
    return this;
  }

  /** Visits the node and then its ancestors. */
  visitUp(node: ModelTreeNode): this {
    runInAction(() => {
      const walk = new Walk(this.#handlers.values(), node);
      for (let next: ModelTreeNode | undefined = node; next && walk.isRunning; next = next.parent) {
        walk.exit(next, walk.enter(next));
      }
    });
    return this;
  }

  #visit(target: VisitTarget, { from = "root", direction = "ltr" }: VisitOptions): void {
    if (target instanceof MapperCursor) target = target.node;
    if (target instanceof RangeSet) {
      if (target.size !== 1) {
        this.#visitRanges(target);
        return;
      }
      target = target.first!;
    }
    const stretch = visitRangeOf(target, from === "root");
    new Walk(this.#handlers.values(), stretch.top, direction === "rtl").visit(stretch);
  }

  /**
   * Visits each node only once, even if several ranges contain it. A handler that has stopped isn't called for the
   * following ranges either.
   */
  #visitRanges(ranges: RangeSet<Range | NodeRange>): void {
    const exits: [ModelTreeNode, VisitExit[] | undefined][] = [];
    let walk: Walk | undefined;
    for (const range of ranges) {
      const stretch = visitRangeOf(range, true);
      walk ??= new Walk(this.#handlers.values(), stretch.top, false, new Set());
      if (!walk.isRunning) break;
      // The root is left after the last range.
      if (walk.isNew(stretch.top)) exits.push([stretch.top, walk.enter(stretch.top)]);
      walk.visitChildren(stretch);
    }
    for (const [root, exit] of exits) walk!.exit(root, exit);
  }
}

function visitRangeOf(target: ModelTreeNode | NodeRange | Range, fromRoot: boolean): VisitRange {
  const { from, to } =
    target instanceof Range
      ? target.toNodeRange()
      : target instanceof NodeRange
        ? target
        : { from: target, to: target };
  const { parent, chainFrom: start, chainTo: end } = findCommonParent(from, to);
  if (!fromRoot || !parent.parent) return { top: parent, start, end };
  const above = [parent];
  while (above[0]!.parent) above.unshift(above[0]!.parent);
  const top = above.shift()!;
  return { top, start: [...above, ...start], end: [...above, ...end] };
}
