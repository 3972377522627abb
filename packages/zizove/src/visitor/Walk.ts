import type { ModelTreeNode } from "../common/ModelTreeNode.ts";

/** Information about the visit for tests and handlers. */
export interface VisitMeta {
  /** The node where the visit starts. */
  readonly parent?: ModelTreeNode;
}

/** Whether a handler is called for a node. `VisitorKind` has the usual tests. */
export type VisitTest<Node extends ModelTreeNode = ModelTreeNode> =
  ((node: any, meta: VisitMeta) => node is Node) | ((node: any, meta: VisitMeta) => boolean);

/** Lets a handler control the visit. */
export interface VisitControls extends VisitMeta {
  /** Stops calling this handler. */
  stop(): void;
  /** Ends the visit. */
  stopAll(): void;
  /** Skips the descendants of the node for this handler. */
  stopPropagation(): void;
  /** Adds a handler for the node and its descendants. */
  attach<Node extends ModelTreeNode>(test: VisitTest<Node>, handler: VisitHandler<Node>): () => void;
}

/** Called after the children of a node. */
export type VisitExit = (node: ModelTreeNode) => void;

/** Called for a node. If it returns a function, this is called after the node's children. */
export type VisitHandler<Node extends ModelTreeNode = ModelTreeNode> = (node: Node, controls: VisitControls) => unknown;

/** The part of a tree to visit: the paths from `top` to the first and to the last node. */
export interface VisitRange {
  top: ModelTreeNode;
  start: readonly ModelTreeNode[];
  end: readonly ModelTreeNode[];
}

/** A handler with its controls. Created once per visit instead of for each node. */
class Participant implements VisitControls {
  constructor(
    readonly parent: ModelTreeNode,
    readonly test: VisitTest,
    readonly handler: VisitHandler<any>,
    readonly stop: () => void,
    readonly stopAll: () => void,
    readonly stopPropagation: () => void,
    readonly attach: VisitControls["attach"],
  ) {}
}

/** A single visit. */
export class Walk {
  readonly #meta: { readonly parent: ModelTreeNode };
  readonly #isBackwards: boolean;
  /** The nodes visited so far. Only needed if ranges can overlap. */
  readonly #met: Set<ModelTreeNode> | undefined;
  /** A set can change during iteration: added handlers are still called, and removed ones aren't. */
  readonly #participants = new Set<Participant>();
  #isEnded = false;
  /** Functions to call after the children of the node that is being entered. */
  #exits: VisitExit[] | undefined;

  constructor(
    handlers: Iterable<[VisitTest, VisitHandler<any>]>,
    parent: ModelTreeNode,
    isBackwards = false,
    met?: Set<ModelTreeNode>,
  ) {
    this.#meta = { parent };
    this.#isBackwards = isBackwards;
    this.#met = met;
    for (const [test, handler] of handlers) this.#add(test, handler);
  }

  get isRunning(): boolean {
    return !this.#isEnded && this.#participants.size > 0;
  }

  isNew(node: ModelTreeNode): boolean {
    if (!this.#met) return true;
    if (this.#met.has(node)) return false;
    this.#met.add(node);
    return true;
  }

  visit({ top, start, end }: VisitRange): void {
    this.#visitNode(top, start, end, 0);
  }

  visitChildren({ top, start, end }: VisitRange): void {
    this.#visitChildren(top, start, end, 0);
  }

  /** Calls the handlers for a node. Returns the functions to call after its children. */
  enter(node: ModelTreeNode): VisitExit[] | undefined {
    const outer = this.#exits;
    this.#exits = undefined;
    for (const participant of this.#participants) {
      if (this.#isEnded) break;
      if (!participant.test(node, this.#meta)) continue;
      const exit = participant.handler(node, participant);
      if (typeof exit === "function") this.#onExit(exit as VisitExit);
    }
    const exits = this.#exits;
    this.#exits = outer;
    return exits;
  }

  exit(node: ModelTreeNode, exits: VisitExit[] | undefined): void {
    if (exits) for (const exit of exits) exit(node);
  }

  /**
   * `start` and `end` are the paths to the first and last node to visit, or `undefined` if they don't lead through this
   * node.
   */
  #visitNode(
    node: ModelTreeNode,
    start: readonly ModelTreeNode[] | undefined,
    end: readonly ModelTreeNode[] | undefined,
    depth: number,
  ): void {
    const exits = this.isNew(node) ? this.enter(node) : undefined;
    if (node.head && this.isRunning) this.#visitChildren(node, start, end, depth);
    this.exit(node, exits);
  }

  #visitChildren(
    node: ModelTreeNode,
    start: readonly ModelTreeNode[] | undefined,
    end: readonly ModelTreeNode[] | undefined,
    depth: number,
  ): void {
    const first = start?.[depth];
    const last = end?.[depth];
    const final = this.#isBackwards ? first : last;
    let child = this.#isBackwards ? (last ?? node.tail) : (first ?? node.head);
    while (child && this.isRunning) {
      // Read first, because a handler may remove the child.
      const next: ModelTreeNode | undefined = this.#isBackwards ? child.prevSibling : child.nextSibling;
      this.#visitNode(child, child === first ? start : undefined, child === last ? end : undefined, depth + 1);
      if (child === final) break;
      child = next;
    }
  }

  #add(test: VisitTest, handler: VisitHandler<any>): () => void {
    const participants = this.#participants;
    const leave = () => participants.delete(participant);
    const stopPropagation = () => {
      leave();
      this.#onExit(() => participants.add(participant));
    };
    const attach: VisitControls["attach"] = (innerTest, innerHandler) => {
      const remove = this.#add(innerTest, innerHandler);
      this.#onExit(remove);
      return remove;
    };
    const participant = new Participant(
      this.#meta.parent,
      test,
      handler,
      leave,
      () => {
        this.#isEnded = true;
      },
      stopPropagation,
      attach,
    );
    participants.add(participant);
    return leave;
  }

  #onExit(exit: VisitExit): void {
    (this.#exits ??= []).push(exit);
  }
}
