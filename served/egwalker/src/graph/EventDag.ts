/*
 * Keeps nodes in an array and describes their relations by index, both as direct edges and as bit
 * sets of everything reachable in either direction. `addEdge` extends these sets at once, so
 * `isReachable` is a single bit test, while the topological order is only marked as outdated and
 * computed when it is next needed. Removal first repairs the sets around each removed node, and
 * then renumbers the array, the edges and the sets together.
 */
import { measured } from "@zorvy/signals";
import { VError } from "@zorvy/utils";
import { BitSet } from "./BitSet.ts";
import { ReversedDagView } from "./ReversedDagView.ts";
import { sortTopologically } from "./sortTopologically.ts";

const MIN_CAPACITY = 64;
const GROW_FACTOR = 2;
const MAX_CAPACITY = 2 ** 30;
/** The number of bits of a set that are printed. */
const PRINTED_BITS = 200;

/** `id` is the index in `EventDag.nodes`, so it changes when other nodes are removed. */
export interface DagNode<Value> {
  value: Value;
  id: number;
  readonly nodeId: string;
  children: Set<number>;
  parents: Set<number>;
  /** Both include the node itself. */
  readonly reachable: BitSet;
  /**
   * The mirror image of `reachable`: if a node has the bit of another in one set, the other has
   * its bit in this one. Both must change together.
   */
  readonly reachedFrom: BitSet;
}

type Compare<Id> = (first: Id, second: Id) => number;

/**
 * A directed acyclic graph in which each node has a bit set of all nodes that it reaches. `EventGraph` does the same
 * with less memory. This simpler implementation is used to verify it in tests, and prints itself for debugging.
 */
export class EventDag<Value> {
  /**
   * Must match `nodes`: the stored number is the index of the node in that array and also its
   * `id`.
   */
  readonly localIdByNodeId = new Map<string, number>();
  nodes: DagNode<Value>[] = [];
  capacity = MIN_CAPACITY;
  /**
   * The nodes without parents. Sorting begins here, so a root missing from this set would be
   * missing from the order, along with nodes that only it leads to.
   */
  start = new Set<number>();
  /** Whether `topoOrder` and `topoOrdersMap` are outdated. */
  dirty = false;
  topoOrder: readonly number[] = [];
  /**
   * The inverse of `topoOrder`: the position of each local id.
   */
  topoOrdersMap: ReadonlyMap<number, number> = new Map();
  #reversed: ReversedDagView<Value> | undefined;

  get nextId(): number {
    return this.nodes.length;
  }

  get reversed(): ReversedDagView<Value> {
    return (this.#reversed ??= new ReversedDagView(this));
  }

  /** Adds a node, or replaces the value of an existing one. */
  set(nodeId: string, value: Value): this {
    const known = this.#find(nodeId);
    // A new value leaves edges and order as they are, so nothing becomes outdated.
    if (known) {
      known.value = value;
      return this;
    }
    const id = this.nextId;
    if (id >= this.capacity) this.#grow();
    const [reachable, reachedFrom] = [new BitSet(this.capacity), new BitSet(this.capacity)];
    // The own bit is what lets `addEdge` treat the two ends of an edge like the other nodes before
    // and behind it.
    for (const bits of [reachable, reachedFrom]) bits.set(id);
    this.nodes.push({ value, id, nodeId, children: new Set(), parents: new Set(), reachable, reachedFrom });
    this.localIdByNodeId.set(nodeId, id);
    this.start.add(id);
    this.dirty = true;
    return this;
  }

  addEdge(from: string, to: string): this {
    const [first, second] = [this.#find(from), this.#find(to)];
    if (!first || !second) throw new VError("addEdge: node not found", { additional: { from, to } });
    if (first.children.has(second.id)) return this;
    // As a node reaches itself, this also refuses an edge from a node to itself. Both checks come
    // before the first change, so a refused edge leaves the graph intact.
    if (second.reachable.get(first.id)) throw new VError("addEdge: will create a cycle", { additional: { from, to } });
    this.start.delete(second.id);
    first.children.add(second.id);
    second.parents.add(first.id);
    // Connects everything before the edge with everything behind it. If a>b and c>d exist, adding
    // b>c gives both a and b the bits of c and d, and gives both c and d the bits of a and b. The
    // two sets that are read don't change in the loop, because `second` doesn't reach `first`.
    for (const node of this.nodes) {
      if (node.reachable.get(first.id)) node.reachable.or(second.reachable);
      if (second.reachable.get(node.id)) node.reachedFrom.or(first.reachedFrom);
    }
    this.dirty = true;
    return this;
  }

  get(nodeId: string): Value | undefined {
    return this.#find(nodeId)?.value;
  }

  has(nodeId: string): boolean {
    return this.localIdByNodeId.has(nodeId);
  }

  size(): number {
    return this.nodes.length;
  }

  isReachable(from: string, to: string): boolean {
    const [first, second] = [this.#find(from), this.#find(to)];
    return !!first && !!second && first.reachable.get(second.id);
  }

  /**
   * Tells an unknown node, which gives `undefined`, from one without parents, which gives an empty
   * list. `getParents` returns an empty list for both.
   */
  getParentsOf(nodeId: string): string[] | undefined {
    return this.has(nodeId) ? this.getParents(nodeId).map(([id]) => id) : undefined;
  }

  getParents(nodeId: string): [id: string, value: Value][] {
    return this.#entriesOf(this.#find(nodeId)?.parents ?? []);
  }

  getChildren(nodeId: string): [id: string, value: Value][] {
    return this.#entriesOf(this.#find(nodeId)?.children ?? []);
  }

  /** The ids in topological order: each after all nodes from which it can be reached. */
  getTopologicalOrder(): string[] {
    this.#sort();
    return this.topoOrder.map((id) => this.nodes[id]!.nodeId);
  }

  keys(): Iterable<string> {
    return this.getTopologicalOrder();
  }

  *values(): Generator<Value, undefined> {
    for (const [, value] of this) yield value;
  }

  entries(): Generator<[id: string, value: Value], undefined> {
    return this[Symbol.iterator]();
  }

  *[Symbol.iterator](): Generator<[id: string, value: Value], undefined> {
    // The ids are fixed when the iteration starts, so nodes added during it aren't visited.
    for (const id of this.keys()) yield [id, this.get(id)!];
  }

  /** Compares by the last computed order, which may be outdated. Ids that aren't in it come last. */
  topoCompareIds = (first: string, second: string): number => {
    const [a, b] = [first, second].map((id) => this.topoOrdersMap.get(this.localIdByNodeId.get(id) ?? -1));
    // A single unknown id gives 1 or -1, and two unknown ids count as equal.
    if (a === undefined || b === undefined) return Number(a === undefined) - Number(b === undefined);
    return a - b;
  };

  toOrdered(ids: Iterable<string>): string[] {
    this.#sort();
    return [...ids].sort(this.topoCompareIds);
  }

  toReversedOrdered(ids: Iterable<string>): string[] {
    this.#sort();
    return [...ids].sort((first, second) => -this.topoCompareIds(first, second));
  }

  /** Returns the index of each id in a topological order that prefers the order of `compare`. */
  getOrdering(compare: Compare<string>): Map<string, number> {
    const [order] = this.dfsIterativeTopoSort((a, b) => compare(this.nodes[a]!.nodeId, this.nodes[b]!.nodeId));
    return new Map(order.map((id, at) => [this.nodes[id]!.nodeId, at]));
  }

  /**
   * Removes nodes, or all nodes if `ids` is empty. Nodes that were only reachable through them aren't reachable any
   * more.
   */
  clear(...ids: readonly string[]): void {
    if (!ids.length) {
      this.localIdByNodeId.clear();
      this.nodes = [];
      this.start.clear();
      [this.topoOrder, this.topoOrdersMap] = [[], new Map()];
      this.capacity = MIN_CAPACITY;
      this.dirty = false;
      return;
    }
    // Computed once for all removals. Taking nodes out adds no new constraint, so the order stays
    // valid for those that remain.
    const [, places] = this.dfsIterativeTopoSort((first, second) => first - second);
    const mask = new BitSet(this.nodes.length);
    for (const nodeId of ids) {
      const node = this.#find(nodeId);
      if (!node) continue;
      // Must run before the edges are cut, because it starts from the children of the node. Local
      // ids stay unchanged until `#keepOnly`, so the places and bits can still be used for the
      // next node.
      this.#reachAround(node, places);
      for (const child of node.children) this.nodes[child]!.parents.delete(node.id);
      for (const parent of node.parents) this.nodes[parent]!.children.delete(node.id);
      this.localIdByNodeId.delete(nodeId);
      mask.set(node.id);
    }
    // The mask has collected the removed nodes and now becomes the set of those to keep.
    mask.not();
    this.#keepOnly(mask);
  }

  @measured("iterative-toposort")
  dfsIterativeTopoSort(compare: Compare<number>): [order: number[], places: Map<number, number>] {
    return withPlaces(sortTopologically(this.start, (id) => this.nodes[id]!.children, compare));
  }

  /** Visits children in the order of `compare`, and reverses the result: the first child comes last. */
  @measured("recursive-toposort")
  dfsRecursiveTopoSort(compare: Compare<number>): [order: number[], places: Map<number, number>] {
    const visited = new Set<number>();
    const order: number[] = [];
    const visit = (ids: Iterable<number>) => {
      for (const id of [...ids].sort(compare)) {
        if (visited.has(id)) continue;
        visited.add(id);
        visit(this.nodes[id]!.children);
        // A node is added after everything behind it, so the reversed list has it in front. With
        // a>b, b>c and a>d, visiting b before d gives c, b, d, a, and reversed a, d, b, c.
        order.push(id);
      }
    };
    visit(this.start);
    return withPlaces(order.reverse());
  }

  debugPrintNode(nodeId: string): void {
    const node = this.#find(nodeId);
    if (!node) {
      console.log(`[DEBUG] Node ${nodeId} not found in graph`);
      return;
    }
    const { id, parents, children, reachable, reachedFrom } = node;
    const namesOf = (ids: Iterable<number>) => Array.from(ids, (other) => this.debugGetNodeId(other)).join(", ");
    console.log(`[DEBUG] Node ${nodeId} (localId=${id}):`);
    console.log(`  parents: [${namesOf(parents)}]`);
    console.log(`  children: [${namesOf(children)}]`);
    console.log(`  reachable bits: ${this.debugBitSetToString(reachable)}`);
    console.log(`  reachedFrom bits: ${this.debugBitSetToString(reachedFrom)}`);
    console.log(`  reachable nodes: [${this.debugBitSetToNodes(reachable).join(", ")}]`);
    console.log(`  reachedFrom nodes: [${this.debugBitSetToNodes(reachedFrom).join(", ")}]`);
  }

  debugBitSetToString(bits: BitSet): string {
    return Array.from({ length: Math.min(bits.size, PRINTED_BITS) }, (_, at) => Number(bits.get(at))).join("");
  }

  debugBitSetToNodes(bits: BitSet): string[] {
    return this.nodes.filter(({ id }) => bits.get(id)).map(({ nodeId }) => nodeId);
  }

  debugPrintGraph(): void {
    console.log("[DEBUG] === GRAPH STATE ===");
    console.log(`[DEBUG] Total nodes: ${this.size()}`);
    console.log("[DEBUG] Node list:");
    for (const { nodeId, id } of this.nodes) console.log(`  ${nodeId} (localId=${id})`);
    console.log("[DEBUG] ==================");
  }

  /**
   * Returns all cases in which a node is reachable through another one but missing in the bit set. For debugging.
   */
  debugCheckTransitivity(): { broken: { from: string; via: string; to: string }[] } {
    const broken: { from: string; via: string; to: string }[] = [];
    for (const from of this.nodes)
      for (const via of this.nodes)
        for (const to of this.nodes) {
          // Only paths over three different nodes count, and a bit that is set needs no check. The
          // time grows with the cube of the number of nodes.
          if (from === via || via === to || from === to || from.reachable.get(to.id)) continue;
          if (from.reachable.get(via.id) && via.reachable.get(to.id))
            broken.push({ from: from.nodeId, via: via.nodeId, to: to.nodeId });
        }
    return { broken };
  }

  debugGetLocalId(nodeId: string): number | undefined {
    return this.localIdByNodeId.get(nodeId);
  }

  debugGetNodeId(localId: number): string | undefined {
    return this.nodes[localId]?.nodeId;
  }

  debugGetCapacity(): number {
    return this.capacity;
  }

  debugGetBitSetSize(nodeId: string): { reachableSize: number; reachedFromSize: number } | null {
    const node = this.#find(nodeId);
    return node ? { reachableSize: node.reachable.size, reachedFromSize: node.reachedFrom.size } : null;
  }

  #find(nodeId: string): DagNode<Value> | undefined {
    const id = this.localIdByNodeId.get(nodeId);
    // Compared with `undefined`, because 0 is the local id of the first node.
    return id === undefined ? undefined : this.nodes[id];
  }

  #entriesOf(ids: Iterable<number>): [id: string, value: Value][] {
    return Array.from(ids, (id) => [this.nodes[id]!.nodeId, this.nodes[id]!.value]);
  }

  /**
   * Doubles the capacity, for example from 64 to 128 when the 65th node is added, and extends the
   * existing sets to match. At the maximum it throws before anything has changed.
   */
  #grow(): void {
    if (this.capacity >= MAX_CAPACITY) throw new VError("DAG capacity overflow");
    this.capacity = Math.min(this.capacity * GROW_FACTOR, MAX_CAPACITY);
    for (const { reachable, reachedFrom } of this.nodes)
      for (const bits of [reachable, reachedFrom]) bits.ensureCapacity(this.capacity);
  }

  /** Sorts shorter branches first. */
  #sort(): void {
    if (!this.dirty) return;
    // Among sets of equal size, more zeros mean fewer nodes behind. With a>b, b>c and a>d in sets
    // of 64 bits, d has 63 zeros and b has 62, so d comes first. Ties go to the node with more
    // parents, then to the one with more children.
    const zeros = this.nodes.map(({ reachable }) => reachable.countZeros());
    [this.topoOrder, this.topoOrdersMap] = this.dfsIterativeTopoSort((first, second) => {
      const [a, b] = [this.nodes[first]!, this.nodes[second]!];
      return zeros[second]! - zeros[first]! || b.parents.size - a.parents.size || b.children.size - a.children.size;
    });
    this.dirty = false;
  }

  /** Recalculates which nodes reach each other without the given one. */
  #reachAround({ id, children, reachable, reachedFrom }: DagNode<Value>, places: ReadonlyMap<number, number>): void {
    // Nothing is reached through a node without children, and its own bit disappears when the sets
    // are sieved.
    if (!children.size) return;
    const behind = this.nodes.filter((node) => node.id !== id && reachable.get(node.id));
    const before = this.nodes.filter((node) => node.id !== id && reachedFrom.get(node.id));
    // Forgets every connection across the node, even those that also exist on another path, since
    // the bits don't tell which path they came from. The loop below restores the latter. With a>b,
    // b>c and a>c, removing b first clears c from the set of a, and then the edge a>c sets it
    // again.
    for (const node of before) {
      node.reachable.reset(id);
      for (const other of behind) {
        node.reachable.reset(other.id);
        other.reachedFrom.reset(node.id);
      }
    }
    for (const node of behind) node.reachedFrom.reset(id);
    const placeOf = (node: DagNode<Value>) => places.get(node.id) ?? Number.MAX_SAFE_INTEGER;
    // Parents must come first, so that the sets of a parent are complete when its children build
    // on them.
    for (const node of behind.toSorted((first, second) => placeOf(first) - placeOf(second))) {
      for (const parent of node.parents) {
        if (parent === id) continue;
        // The nodes behind keep their own `reachable` sets, so the whole set can be passed on to
        // whatever reaches the parent.
        for (const other of before) if (other.reachable.get(parent)) other.reachable.or(node.reachable);
        node.reachedFrom.or(this.nodes[parent]!.reachedFrom);
      }
      for (const child of node.children) this.nodes[child]!.reachedFrom.or(node.reachedFrom);
    }
  }

  /** Removes the nodes that aren't in `mask`, and renumbers the others without gaps. */
  #keepOnly(mask: BitSet): void {
    const kept = this.nodes.filter(({ id }) => mask.get(id));
    const ids = new Map(kept.map(({ id }, at) => [id, at]));
    // Finds a new id for each neighbour, because `clear` has already cut the edges to removed
    // nodes. If 1 is removed from 0, 1 and 2, then 2 becomes 1.
    const renumber = (old: ReadonlySet<number>) => new Set(Array.from(old, (id) => ids.get(id)!));
    for (const [at, node] of kept.entries()) {
      node.id = at;
      node.parents = renumber(node.parents);
      node.children = renumber(node.children);
      // Sieving with the same mask moves the bits to the same new numbers as the ids.
      node.reachable.sieve(mask);
      node.reachedFrom.sieve(mask);
      this.localIdByNodeId.set(node.nodeId, at);
    }
    this.nodes = kept;
    // Rebuilt completely, because ids have changed and children of removed nodes may have become
    // roots.
    this.start = new Set(kept.filter(({ parents }) => !parents.size).map(({ id }) => id));
    this.dirty = true;
  }
}

/**
 * Adds the inverse of an order: for [0, 2, 1], the place of 2 is 1.
 */
function withPlaces(order: number[]): [order: number[], places: Map<number, number>] {
  return [order, new Map(order.map((id, at) => [id, at]))];
}
