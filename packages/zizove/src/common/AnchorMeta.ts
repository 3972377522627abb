import { LazyAtom } from "@zorvy/signals";
import type { AnchorNode } from "./AnchorNode.ts";
import { recordChange } from "./modelClock.ts";
import { compareNodes } from "./order.ts";

/** The start markers of the ranges that cover a node, in document order. */
export class AnchorMeta {
  #anchors: AnchorNode[] = [];
  readonly #atom = new LazyAtom("AnchorMeta");

  register(anchor: AnchorNode): void {
    if (this.#anchors.includes(anchor)) return;
    this.#anchors.push(anchor);
    recordChange();
    this.#atom.reportChanged();
  }

  unleash(anchor: AnchorNode): void {
    if (!this.#anchors.includes(anchor)) return;
    this.#anchors = this.#anchors.filter((other) => other !== anchor);
    recordChange();
    this.#atom.reportChanged();
  }

  /** Whether a range that passes the test covers the node. */
  has(test: (anchor: AnchorNode) => boolean): boolean {
    this.#atom.reportObserved();
    return this.#anchors.some(test);
  }

  /** Returns the innermost range that passes the test: the one that starts last. */
  findRef<T extends AnchorNode>(test: (anchor: AnchorNode) => anchor is T): T | undefined;
  findRef(test: (anchor: AnchorNode) => boolean): AnchorNode | undefined;
  findRef(test: (anchor: AnchorNode) => boolean): AnchorNode | undefined {
    return this.findRefs(test)[0];
  }

  /** Returns the ranges that pass the test, innermost first. */
  findRefs(test: (anchor: AnchorNode) => boolean): AnchorNode[] {
    return this.allRefs().filter(test);
  }

  allRefs(): AnchorNode[] {
    this.#atom.reportObserved();
    return this.#anchors.length < 2 ? [...this.#anchors] : [...this.#anchors].sort((a, b) => compareNodes(b, a, true));
  }
}
