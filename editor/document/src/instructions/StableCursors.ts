import { service } from "@zorvy/signals";
import {
  CursorDirection,
  type CursorLike,
  findAncestor,
  MapperCursor,
  type ModelTreeNode,
  modelNodeRegistry,
} from "@zorvy/zizove";
import { followPosition } from "./followPosition.ts";
import type { Position, TreeInstruction } from "./Instruction.ts";

const { LEFT, RIGHT } = CursorDirection;

/**
 * A place that edits can't take away. It may come to lie on a node that shows nothing: `toCaret` finds the nearest one.
 */
export interface StableCursor {
  readonly cursor: MapperCursor;
}

/** A place that whoever has asked for it follows until he releases it. */
export interface FollowedPosition {
  get(): Position;
  release(): void;
}

interface Kept {
  cursor: MapperCursor;
  /** Its character was deleted after the place had begun to be followed. */
  isLost?: boolean;
  readonly onMove: (() => void) | undefined;
  readonly beforeLoss: (() => void) | undefined;
}

/** Keeps cursors with their characters while instructions cut, join and delete the nodes that these stand in. */
export class StableCursors {
  readonly #byNode = new Map<ModelTreeNode, Set<Kept>>();

  /**
   * Follows a cursor until it is released. Within a command, `commandManager.keep` sees to that. `beforeLoss` is called
   * when the character that it stands at is about to go.
   */
  keep(cursor: CursorLike, onMove?: () => void, beforeLoss?: () => void): StableCursor {
    const kept = { cursor: new MapperCursor(cursor), onMove, beforeLoss };
    this.#add(kept);
    return kept;
  }

  release(stable: StableCursor): void {
    const { node } = stable.cursor;
    const onNode = this.#byNode.get(node);
    if (onNode?.delete(stable as Kept) && !onNode.size) this.#byNode.delete(node);
  }

  /**
   * To be called before texts go that may be made anew, by whoever knows where their characters are then. What it
   * returns puts the cursors back to theirs.
   */
  keepThrough(follow: (position: Position) => FollowedPosition): () => void {
    const followed = [...this.#byNode.values()].flatMap((onNode) =>
      Array.from(onNode, (kept) => {
        const { node, index, direction } = kept.cursor;
        kept.isLost = false;
        return [kept, follow([node._id, index, direction])] as const;
      }),
    );
    return () => {
      for (const [kept, position] of followed) {
        const [id, ...place] = position.get();
        position.release();
        const node = modelNodeRegistry.get(id);
        if (!kept.isLost || !node?.hasRoot || !this.#byNode.get(kept.cursor.node)?.has(kept)) continue;
        this.release(kept);
        kept.cursor = new MapperCursor(node, ...place);
        this.#add(kept);
        kept.onMove?.();
      }
    };
  }

  /** A part of a text is about to go. `follow` moves the cursors, once it has. */
  beforeDeleting(node: ModelTreeNode, offset: number, length: number): void {
    for (const kept of this.#byNode.get(node) ?? []) {
      const { index } = kept.cursor;
      if (index >= offset && index < offset + length) lose(kept);
    }
  }

  /** An instruction has changed a text. */
  follow(node: ModelTreeNode, instruction: TreeInstruction): void {
    this.#move(node, ({ index, direction }) => {
      const [id, ...place] = followPosition([node._id, index, direction], instruction);
      return new MapperCursor(modelNodeRegistry.get(id)!, ...place);
    });
  }

  /** Another node stands where the end of a paragraph did. */
  pass(from: ModelTreeNode, to: ModelTreeNode): void {
    this.#move(from, ({ direction }) => new MapperCursor(to, 0, to.isSentinel ? direction : LEFT));
  }

  /** A node is about to go, with all that is in it. `next` is what stands there then. */
  leave(node: ModelTreeNode, next = node.nextSibling!): void {
    const inside = node.isLeaf ? [node] : [...this.#byNode.keys()].filter((inner) => isWithin(inner, node));
    for (const inner of inside) for (const kept of this.#byNode.get(inner) ?? []) lose(kept);
    const previous = node.prevSibling!;
    const before = previous.isSentinel ? undefined : new MapperCursor(previous, previous.size, RIGHT);
    const behind = new MapperCursor(next, 0, LEFT);
    if (node.isLeaf) this.#move(node, ({ direction }) => (direction === RIGHT && before ? before : behind));
    else for (const inner of inside) this.#move(inner, () => behind);
  }

  #move(node: ModelTreeNode, to: (cursor: MapperCursor) => MapperCursor): void {
    const onNode = this.#byNode.get(node);
    if (!onNode) return;
    this.#byNode.delete(node);
    for (const kept of onNode) {
      kept.cursor = to(kept.cursor);
      this.#add(kept);
      kept.onMove?.();
    }
  }

  #add(kept: Kept): void {
    const onNode = this.#byNode.get(kept.cursor.node);
    if (onNode) onNode.add(kept);
    else this.#byNode.set(kept.cursor.node, new Set([kept]));
  }
}

function lose(kept: Kept): void {
  kept.isLost = true;
  kept.beforeLoss?.();
}

function isWithin(node: ModelTreeNode, above: ModelTreeNode): boolean {
  return findAncestor(node, (ancestor) => ancestor === above) !== undefined;
}

export const stableCursors = service(StableCursors);
