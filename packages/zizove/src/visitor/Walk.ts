import type { ModelTreeNode } from "../common/ModelTreeNode.ts";

/** What tests and handlers know of the walk. */
export interface VisitMeta {
  /** The node at which the walk begins. */
  readonly parent?: ModelTreeNode;
}

/** Whether a handler is called for a node. The tests of `VisitorKind` are of this kind. */
export type Test<Node extends ModelTreeNode = ModelTreeNode> =
  ((node: any, meta: VisitMeta) => node is Node) | ((node: any, meta: VisitMeta) => boolean);

/** What a handler can do to the walk. */
export interface VisitControls extends VisitMeta {
  /** Ends the part of this handler. */
  stop(): void;
  /** Ends the walk. */
  stopAll(): void;
  /** Keeps this handler from what stands below the node. */
  stopPropagation(): void;
  /** Adds a handler for the node and what stands below it. */
  attach<Node extends ModelTreeNode>(test: Test<Node>, handler: Handler<Node>): () => void;
}

/** Called behind the children of a node. */
export type Exit = (node: ModelTreeNode) => void;

/** Called for a node. A function that it answers is called behind the node's children. */
export type Handler<Node extends ModelTreeNode = ModelTreeNode> = (node: Node, controls: VisitControls) => unknown;

/** The part of a tree to walk through: the way from the top down to the first and to the last node of it. */
export interface Stretch {
  top: ModelTreeNode;
  start: readonly ModelTreeNode[];
  end: readonly ModelTreeNode[];
}

/** A handler in one walk, with its controls: they are made once and not for each node. */
class Participant implements VisitControls {
  constructor(
    readonly parent: ModelTreeNode,
    readonly test: Test,
    readonly handler: Handler<any>,
    readonly stop: () => void,
    readonly stopAll: () => void,
    readonly stopPropagation: () => void,
    readonly attach: VisitControls["attach"],
  ) {}
}

/** One walk of a visitor. */
export class Walk {
  readonly #meta: { readonly parent: ModelTreeNode };
  readonly #isBackwards: boolean;
  /** The nodes met so far, where ranges may overlap. */
  readonly #met: Set<ModelTreeNode> | undefined;
  /** Sets can be changed while they are walked: added handlers get their turn, and removed ones don't. */
  readonly #participants = new Set<Participant>();
  #isEnded = false;
  /** What to do behind the children of the node that is being entered. */
  #exits: Exit[] | undefined;

  constructor(
    handlers: Iterable<[Test, Handler<any>]>,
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

  visit({ top, start, end }: Stretch): void {
    this.#visitNode(top, start, end, 0);
  }

  visitChildren({ top, start, end }: Stretch): void {
    this.#visitChildren(top, start, end, 0);
  }

  /** Calls the handlers for a node. Answers what is left to do behind its children. */
  enter(node: ModelTreeNode): Exit[] | undefined {
    const outer = this.#exits;
    this.#exits = undefined;
    for (const participant of this.#participants) {
      if (this.#isEnded) break;
      if (!participant.test(node, this.#meta)) continue;
      const exit = participant.handler(node, participant);
      if (typeof exit === "function") this.#onExit(exit as Exit);
    }
    const exits = this.#exits;
    this.#exits = outer;
    return exits;
  }

  exit(node: ModelTreeNode, exits: Exit[] | undefined): void {
    if (exits) for (const exit of exits) exit(node);
  }

  /** `start` and `end` are the ways down to the ends of the stretch, as far as they lead through this node. */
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
      // The handlers may take the child away from here.
      const next: ModelTreeNode | undefined = this.#isBackwards ? child.prevSibling : child.nextSibling;
      this.#visitNode(child, child === first ? start : undefined, child === last ? end : undefined, depth + 1);
      if (child === final) break;
      child = next;
    }
  }

  #add(test: Test, handler: Handler<any>): () => void {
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

  #onExit(exit: Exit): void {
    (this.#exits ??= []).push(exit);
  }
}
