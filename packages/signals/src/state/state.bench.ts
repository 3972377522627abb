/*
 * Times decorated members on 200,000 objects at once: creating and destroying them, reading and
 * writing them, and running reactions over them. `makeNodes` is either the timed work itself or
 * the `prepare` step whose nodes are passed to `run`. Calling it with `reactive: false` gives the
 * same objects without signals, so the costs of plain and reactive objects can be compared.
 */
import type { Benchmark } from "../../../../scripts/build/benchmark.ts";
import { Initable } from "../lifetimes/Initable.ts";
import { runInReactivity } from "../scopes/reactivity.ts";
import { UnsubscriberScope } from "../scopes/UnsubscriberScope.ts";
import { action } from "./action.ts";
import { computed } from "./computed.ts";
import { observable } from "./observable.ts";
import { autorun } from "./reactions.ts";

class Node extends Initable {
  @observable.ref accessor id = "";
  @observable.ref accessor parent: Node | undefined;
  @observable.ref accessor size = 0;
  @observable.group accessor bold: boolean | undefined;
  @observable.group accessor colour: string | undefined;

  @computed get area(): number {
    return this.size * this.size;
  }

  @action resize(size: number): void {
    this.size = size;
  }
}

const COUNT = 200_000;

function makeNodes(): Node[] {
  const nodes: Node[] = [];
  for (let i = 0; i < COUNT; i++) {
    const node = new Node();
    node.size = i;
    // Halving the index picks a node that is already in the list: node 5 gets node 2. Node 0 finds
    // the list empty and gets `undefined`.
    node.parent = nodes[i >> 1];
    nodes.push(node);
  }
  return nodes;
}

export default [
  {
    name: "200,000 plain objects with five observable fields",
    limit: 1000,
    run: () => runInReactivity({ reactive: false }, makeNodes),
  },
  { name: "200,000 reactive objects with five observable fields", limit: 1000, run: makeNodes },
  {
    name: "a million unobserved reads of observable and computed members",
    limit: 500,
    prepare: makeNodes,
    run(nodes: Node[]) {
      let sum = 0;
      // Nothing tracks these reads, so no cache is created and `area` runs its getter each time,
      // reading `size` twice.
      for (let round = 0; round < 5; round++) for (const node of nodes) sum += node.area;
      return { sum };
    },
  },
  {
    name: "200,000 action calls",
    limit: 500,
    prepare: makeNodes,
    run: (nodes: Node[]) => nodes.forEach((node) => node.resize(1)),
  },
  {
    name: "destroying 200,000 plain objects",
    limit: 200,
    prepare: () => runInReactivity({ reactive: false }, makeNodes),
    run: (nodes: Node[]) => nodes.forEach((node) => node.destroy()),
  },
  {
    name: "2,000 reactions over 20,000 objects, made and run again",
    limit: 400,
    prepare: makeNodes,
    run(nodes: Node[]) {
      const scope = new UnsubscriberScope();
      scope.run(() => {
        for (let first = 0; first < COUNT / 10; first += 10) {
          autorun(() => {
            for (let i = first; i < first + 10; i++) nodes[i]!.area;
          });
        }
      });
      // Changes one node in each block of ten, so every reaction runs once more. The area differs
      // each time, as from 0 to 1 for node 0.
      for (let i = 0; i < COUNT / 10; i += 10) nodes[i]!.size++;
      scope.unsubscribeAll();
    },
  },
] satisfies Benchmark[];
